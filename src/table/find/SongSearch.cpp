/*
 * Keeps the texts of each record's song joined in one string and searches that instead of single
 * cells. A look first brings the kept texts into the order of the records, then takes over changed
 * songs, and last joins what is not joined yet and matches it, song by song. The flag areJoined
 * ties these steps together: what makes a joined string stale clears it, and the next look builds
 * it again.
 */
#include "find/SongSearch.h"

#include <QHash>
#include <algorithm>
#include <array>
#include <atomic>

#include "jobs/Job.h"

namespace lorimel {

class SearchedColumns {
  public:
    explicit SearchedColumns(const SongSearch& search) {
        m_columnOfField.fill(-1);
        for (const VQTagLibTableColumn* column : search.columns) {
            // The size of m_all before the push is the number of this column, the same as its
            // place in search.columns.
            if (column->field)
                m_columnOfField[column->field->index()] = int(m_all.size());
            else
                m_facts.push_back({int(m_all.size()), column});
            m_all.push_back({search.counted.columns.contains(column), column->isEditable()});
        }
    }

    struct Column {
        bool counts, isEditable;
    };
    const Column& operator[](int column) const { return m_all[column]; }

    template <typename Visit>
    void visitTexts(const Song& song, Visit visit) const {
        song.visitTexts([&](Field field, const QString& text) {
            if (const int column = m_columnOfField[field.index()]; column >= 0) visit(column, text);
        });
        for (const auto& [index, column] : m_facts)
            if (const QString text = column->textOf(song); !text.isEmpty()) visit(index, text);
    }

  private:
    std::vector<Column> m_all;
    std::array<int, Field::count> m_columnOfField;
    std::vector<std::pair<int, const VQTagLibTableColumn*>> m_facts;
};

namespace {

// Which of all records stand in the counted rows.
std::vector<char> countedRecords(const SongSearch& search) {
    // Walks both lists at once, which works because the rows keep the order of the records. With
    // records A B C D, rows A C D and counted rows 1 to 2, the result is 0 0 1 1: B is no row, and
    // A is row 0.
    std::vector<char> counted(search.records.size());
    int row = 0;
    for (qsizetype index = 0; index < search.records.size() && row < search.rows.size(); ++index) {
        if (search.records[index] != search.rows[row]) continue;
        counted[index] = row >= search.counted.firstRow && row <= search.counted.lastRow;
        ++row;
    }
    return counted;
}

} // namespace

SongMatches SearchedTexts::find(SongSearch& search, VQProcessInterface& job) {
    // Compared before the two members are overwritten. A new query alone keeps the joined texts;
    // other columns or another treatment of case make them useless.
    if (m_columns != search.columns || !m_matcher.joinsLike(search.matcher))
        for (Texts& texts : m_texts) texts.areJoined = false;
    m_columns = search.columns;
    m_matcher = search.matcher;
    arrangeLike(search.records);
    takeNews(search);

    const SearchedColumns columns(search);
    const std::vector<char> isCounted = countedRecords(search);
    std::vector<int> counts(m_texts.size());
    std::vector<VQTagLibRecordPtr> found(m_texts.size()); // copied by many threads, as that takes time
    std::atomic<bool> areEditable = false;
    SongMatches all;
    // Chars and not bools, as threads write neighbouring entries at once and the packed bits of a
    // vector of bool would share bytes.
    all.isFound.resize(m_texts.size());
    const auto findIn = [&](int index) {
        Texts& texts = m_texts[index];
        if (!texts.areJoined) join(texts, columns);
        std::size_t text = 0;
        auto position = texts.joined.cbegin();
        search.matcher.visitMatches(texts.joined, [&](std::size_t found) {
            all.isFound[index] = true;
            // The song is known to be found, and outside the counted rows nothing more is needed.
            if (!isCounted[index]) return false;
            const auto next = texts.joined.cbegin() + std::ptrdiff_t(found);
            // Separators since the last match tell which text this one is in. With "abba",
            // separator, "queen", separator and columns 2 and 5, a match at 5 has one separator
            // before it, so it is in text 1, column 5. Matches come in rising order, so no stretch
            // is counted twice.
            text += std::count(position, next, TextMatcher::separator);
            position = next;
            const SearchedColumns::Column& column = columns[texts.columns[text]];
            if (!column.counts) return true;
            ++counts[index];
            if (column.isEditable && !areEditable && texts.song.isEditable()) areEditable = true;
            return true;
        });
        if (search.wantsRecords && all.isFound[index]) found[index] = search.records.at(index);
    };
    const auto take = [&](int index) {
        // Changes the result without a lock, so it must not run for two songs at once.
        all.count += counts[index];
        if (found[index]) all.records.append(std::move(found[index]));
    };
    inOrder(job, int(m_texts.size()), findIn, take, Work::Quick);
    all.areEditable = areEditable;
    return all;
}

void SearchedTexts::join(Texts& texts, const SearchedColumns& columns) const {
    thread_local std::string joined; // so that what is kept has no room to grow
    thread_local std::vector<std::uint8_t> columnOfText;
    joined.clear();
    columnOfText.clear();
    columns.visitTexts(texts.song, [&](int column, const QString& text) {
        m_matcher.join(joined, text);
        // One entry for each joined text, or find would assign matches to the wrong column. A
        // column number has to fit in a byte.
        columnOfText.push_back(std::uint8_t(column));
    });
    texts.joined = joined;
    texts.columns = columnOfText;
    texts.areJoined = true;
}

// Rows are sorted, moved and removed; the texts go with them.
void SearchedTexts::arrangeLike(const Records& records) {
    // The front that still fits stays where it is. If A B C D becomes A C D, only A stays; B, C
    // and D go to the hash, C and D are fetched back, and B is dropped with it.
    const auto [texts, record] = std::mismatch(
        m_texts.begin(), m_texts.end(), records.begin(), records.end(),
        [](const Texts& own, const VQTagLibRecordPtr& other) { return own.record == other.get(); });
    const auto same = texts - m_texts.begin();
    QHash<const VQTagLibRecord*, Texts> others;
    for (auto other = texts; other != m_texts.end(); ++other) others.insert(other->record, std::move(*other));
    // Shrinking first makes the slots behind new and empty, not leftovers of the moves.
    m_texts.resize(same);
    m_texts.resize(records.size());
    for (qsizetype index = same; index < records.size(); ++index) {
        const auto known = others.find(records[index].get());
        if (known != others.end()) m_texts[index] = std::move(*known);
        m_texts[index].record = records[index].get();
    }
}

void SearchedTexts::takeNews(SongSearch& search) {
    if (search.news.empty()) return;
    QHash<const VQTagLibRecord*, Song*> news;
    news.reserve(qsizetype(search.news.size()));
    // The hash points into search.news, which therefore stays unchanged until the loop is done.
    for (auto& [record, song] : search.news) news.insert(record, &song);
    for (Texts& texts : m_texts) {
        Song* const song = news.value(texts.record);
        if (!song || texts.song.isCopyOf(*song)) continue;
        texts.song = std::move(*song);
        texts.areJoined = false;
    }
    search.news.clear();
}

} // namespace lorimel
