#pragma once

#include <QObject>
#include <QTextLayout>
#include <functional>
#include <memory>
#include <optional>

#include "find/SongSearch.h"

namespace lorimel {

// Finds and replaces a text in the records of a table, and hides the rows without it. Main thread only; all
// matches are counted behind it, where a table is large.
class VQTagLibRecordTextFinder : public QObject {
    Q_OBJECT

  public:
    using Cell = SearchedCell;
    using Cells = SearchedCells;
    using Range = TextRange;

    explicit VQTagLibRecordTextFinder(VQTagLibRecordArrayController& records);
    ~VQTagLibRecordTextFinder() override;

    // With all columns that are searched.
    void setQuery(const QString& query, const VQTextFinderOptions& options, const Columns& columns);
    const QString& query() const { return m_query; }
    const TextMatcher& matcher() const { return m_matcher; }

    void setReplaceText(const QString& text) { m_replaceText = text; }
    const QString& replaceText() const { return m_replaceText; }

    // The current match, in the first line of its cell. It is searched for from a cell, which comes last
    // again.
    bool findNext(const Cell& start, const Cells& cells);
    bool findPrevious(const Cell& start, const Cells& cells);
    bool replaceNext(const Cell& start, const Cells& cells); // what is not found yet is only found
    const std::optional<Cell>& foundCell() const { return m_foundCell; }
    const Range& foundRange() const { return m_foundRange; }
    const QString& foundString() const { return m_foundString; }
    void forgetFoundCell() { m_foundCell.reset(); }

    // The colours behind the matches in what a cell shows.
    QList<QTextLayout::FormatRange> highlights(const QString& text, const Cell& cell) const;

    // Reads the texts of a large table, so that the first letter is found as fast as the next one.
    void prepare(const Columns& columns);
    // Counts the matches of the query in some of the searched cells, and then tells it.
    void count(const Columns& columns, const Cells& cells);
    // Calls back when rows and count are those of the query, which may be now.
    void whenSettled(std::function<void()> call);

  Q_SIGNALS:
    void counted(int matches, bool areEditable);
    void resultHasChanged(); // by query, options or records: what was counted is old

  private:
    struct Job;

    void forgetMatch();
    bool isMatchStillThere() const;
    void takeNews(const RecordsChange& change);
    void recordsHaveChanged(const RecordsChange& change);
    void changeFilter(const std::function<void()>& change);
    void search();
    void takeMatches(SongMatches matches);
    bool isAllFiltered(const Cells& cells) const;
    void settle();

    bool find(const Cell& start, const Cells& cells, bool forwards);
    template <typename Visit>
    void walk(const Cell& start, const Cells& cells, bool forwards, Visit visit) const;
    bool mayHaveMatch(int row) const;

    VQTagLibRecordArrayController& m_records;
    TextMatcher m_matcher;
    QString m_query, m_replaceText;

    std::optional<Cell> m_foundCell;
    Range m_foundRange;
    QString m_foundString;

    // The search of all records.
    std::shared_ptr<SearchedTexts> m_texts = std::make_shared<SearchedTexts>();
    std::shared_ptr<Job> m_job; // that is running
    Columns m_columns;
    Cells m_countedCells;
    std::optional<SongMatches> m_filtered; // all matches in the rows that the filter has left
    bool m_wantsSearch = false, m_wantsFilter = false, m_isFiltering = false;
    bool m_isAllNew = true;
    Records m_news; // or these, since the last search
    int m_knownRecords = 0;
    Records m_searched; // and which of them have a match
    std::vector<char> m_isFound;
    std::vector<std::function<void()>> m_waitingCalls;
};

} // namespace lorimel
