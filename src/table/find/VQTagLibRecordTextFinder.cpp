/*
 * Runs the search over all records and steps from match to match within given cells. A search
 * works on a snapshot taken here; its result comes back through takeMatches, which filters the
 * rows or announces the count and then lets waiting calls go. While m_job is set a search is
 * running, and m_news gathers the records whose songs the next one has to read. Stepping reads the
 * cells itself and uses the last result merely to skip rows without a match.
 */
#include "find/VQTagLibRecordTextFinder.h"

#include <algorithm>
#include <atomic>

#include "jobs/Job.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

// Up to this many records are searched within the call itself, more of them behind it.
constexpr int mostAtOnce = 2'000;

} // namespace

struct VQTagLibRecordTextFinder::Job final : VQProcessInterfaceStd {
    // Atomic because it is set here while the search may ask for it on another thread.
    std::atomic<bool> isOutdated = false;
    bool isStopRequested() override { return isOutdated; }
};

VQTagLibRecordTextFinder::VQTagLibRecordTextFinder(VQTagLibRecordArrayController& records)
    : m_records(records) {
    connect(&records, &VQTagLibRecordArrayController::changed, this,
            &VQTagLibRecordTextFinder::recordsHaveChanged);
}

VQTagLibRecordTextFinder::~VQTagLibRecordTextFinder() {
    // Does not wait: the running search shares ownership of its texts, job and snapshot and does
    // not touch this object.
    if (m_job) m_job->isOutdated = true;
}

void VQTagLibRecordTextFinder::forgetMatch() {
    m_foundCell.reset();
    m_foundRange = {};
    m_foundString.clear();
}

// All records

void VQTagLibRecordTextFinder::setQuery(const QString& query, const VQTextFinderOptions& options,
                                        const Columns& columns) {
    m_query = query;
    m_matcher = {query, options};
    m_columns = columns;
    forgetMatch();
    m_isFound.clear();
    m_filtered.reset();
    // Needed even if no new search begins, or the result for the old query would still be taken.
    if (m_job) m_job->isOutdated = true;
    m_wantsFilter = !query.isEmpty() && options.filterEnabled;
    if (m_wantsFilter)
        search();
    else
        changeFilter([this] { m_records.clearFilter(); });
}

void VQTagLibRecordTextFinder::count(const Columns& columns, const Cells& cells) {
    // Worked out before the members below are overwritten, as it compares with their old values.
    const bool isKnown = m_filtered && columns == m_columns && isAllFiltered(cells);
    m_columns = columns;
    m_countedCells = cells;
    if (isKnown && !m_job)
        Q_EMIT counted(m_filtered->count, m_filtered->areEditable);
    else
        search();
}

bool VQTagLibRecordTextFinder::isAllFiltered(const Cells& cells) const {
    // The filtering search counted all records. Those it left out have no match, so its count also
    // holds for all rows now shown, but not for a part of them.
    return m_records.isEmpty() || (cells.columns == m_columns && cells.firstRow == 0 &&
                                   cells.lastRow == m_records.arrangedCount() - 1);
}

void VQTagLibRecordTextFinder::prepare(const Columns& columns) {
    // The query is empty, so nothing is found or announced, but the songs get read and joined. The
    // first real query then finds them ready.
    if (m_isAllNew && !m_job && m_query.isEmpty()) count(columns, {});
}

void VQTagLibRecordTextFinder::takeNews(const RecordsChange& change) {
    if (!m_isAllNew) m_news += change.records;
    if (!m_isAllNew && change.rows == RecordsChange::Added)
        m_news += m_records.unarrangedObjects().mid(m_knownRecords);
    m_knownRecords = m_records.unarrangedCount();
    // A record can be listed again with each change. Once the list is longer than the table,
    // reading all songs costs no more, and the list stops growing.
    m_isAllNew = m_isAllNew || m_news.size() > m_knownRecords;
    if (m_isAllNew) m_news.clear();
}

void VQTagLibRecordTextFinder::recordsHaveChanged(const RecordsChange& change) {
    takeNews(change);
    m_filtered.reset();
    // Results are kept by row number and mean nothing once rows have moved.
    if (change.rows != RecordsChange::Stay) {
        m_searched.clear();
        m_isFound.clear();
    }
    // The change is our own, and changeFilter sends the signal itself when it is done.
    if (m_isFiltering) return;
    // Nobody is searching: songs that have gone need not be kept for it.
    if (m_query.isEmpty() && change.rows == RecordsChange::Changed) {
        // A search still running keeps the old texts alive through its own pointer. The new ones
        // are empty, so all songs have to be handed over again.
        m_texts = std::make_shared<SearchedTexts>();
        m_isAllNew = true;
        m_news.clear();
    }
    Q_EMIT resultHasChanged();
}

// One search runs at a time: what is wanted meanwhile ends it, and begins then.
void VQTagLibRecordTextFinder::search() {
    // Set before the test, so that takeMatches sees the wish when the running search ends.
    m_wantsSearch = true;
    if (m_job) {
        m_job->isOutdated = true;
        return;
    }
    m_wantsSearch = false;

    const Records& all = m_records.unarrangedObjects();
    const auto search = std::make_shared<SongSearch>(SongSearch{.matcher = m_matcher,
                                                                .columns = m_columns,
                                                                .records = all,
                                                                .rows = m_records.arrangedObjects(),
                                                                .counted = m_countedCells,
                                                                .news = {},
                                                                .wantsRecords = m_wantsFilter});
    if (m_wantsFilter) {
        // Which rows will be shown is not known yet, so all records stand in for them and all are
        // counted. Without records the last row is -1, an empty range.
        search->rows = all;
        search->counted = {m_columns, 0, int(all.size()) - 1};
    }
    const Records news = m_isAllNew ? search->records : m_news;
    search->news.reserve(news.size());
    // The songs are fetched here, before the search starts, so that it need not ask the records
    // for them.
    for (const VQTagLibRecordPtr& record : news) search->news.emplace_back(record.get(), record->song());
    // From here on changes gather for the next search. Even a search that is stopped has taken its
    // news first, so they are not handed over twice.
    m_isAllNew = false;
    m_news.clear();
    m_searched = search->records;
    m_job = std::make_shared<Job>();
    const auto run = [texts = m_texts, job = m_job, search] { return texts->find(*search, *job); };
    if (search->records.size() <= mostAtOnce) return takeMatches(run());
    runBehind(this, run, [this](Outcome<SongMatches> outcome) {
        // Without a result it is unclear how much of the news was taken, so all songs are read
        // again next time, and the empty matches are ignored as outdated.
        if (!outcome.value) m_isAllNew = m_job->isOutdated = true;
        takeMatches(std::move(outcome.value).value_or(SongMatches()));
    });
}

void VQTagLibRecordTextFinder::takeMatches(SongMatches matches) {
    const bool isOutdated = m_job->isOutdated;
    // Must be gone before search is called, which would otherwise just mark it as outdated and
    // return. Waiting calls stay put until that next search has ended.
    m_job.reset();
    if (m_wantsSearch) return search();
    if (!isOutdated) {
        m_isFound = std::move(matches.isFound);
        // The wish is used up here; a later count must not filter again.
        if (std::exchange(m_wantsFilter, false))
            changeFilter([&] {
                // Has to come before m_filtered is set, as the notice of this change resets it.
                m_records.filterWithObjects(std::exchange(matches.records, {}));
                m_filtered = std::move(matches);
            });
        else if (!m_query.isEmpty())
            Q_EMIT counted(matches.count, matches.areEditable);
    }
    settle();
}

// Its notice is of rows alone: what else has changed is announced before.
void VQTagLibRecordTextFinder::changeFilter(const std::function<void()>& change) {
    // Done before m_isFiltering is set, or recordsHaveChanged would swallow the signal for these
    // changes.
    m_records.announceNow();
    m_isFiltering = true;
    change();
    m_isFiltering = false;
    Q_EMIT resultHasChanged();
}

void VQTagLibRecordTextFinder::whenSettled(std::function<void()> call) {
    m_waitingCalls.push_back(std::move(call));
    settle();
}

void VQTagLibRecordTextFinder::settle() {
    while (!m_job && !m_waitingCalls.empty()) {
        // Taken off the list before it runs, since it may add calls or settle again. It may also
        // begin a search; the loop then stops and leaves the rest for later.
        const std::function<void()> call = std::move(m_waitingCalls.front());
        m_waitingCalls.erase(m_waitingCalls.begin());
        call();
    }
}

QList<QTextLayout::FormatRange> VQTagLibRecordTextFinder::highlights(const QString& text,
                                                                     const Cell& cell) const {
    QList<QTextLayout::FormatRange> highlights;
    const auto add = [&](const Range& range, const QColor& color) {
        highlights.append({int(range.location), int(range.length), {}});
        highlights.last().format.setBackground(color);
    };
    constexpr qsizetype mostShown = 10'000; // of a long text on each side
    for (const Range& match : m_matcher.matches(text))
        if (match.location < mostShown || match.end() > text.size() - mostShown)
            add(match, QColor::fromRgbF(0.9F, 0.9F, 0.0F, 0.5F));
    // The text is compared too, so that after an edit no unrelated characters are marked.
    if (m_foundCell == cell &&
        QStringView(text).mid(m_foundRange.location, m_foundRange.length) == m_foundString)
        add(m_foundRange, QColor::fromRgbF(1.0F, 0.58F, 0.19F));
    return highlights;
}

// From match to match

bool VQTagLibRecordTextFinder::mayHaveMatch(int row) const {
    // A row is ruled out only if nothing has changed since and the same record stands there. After
    // filtering, row 0 may show the sixth record; the comparison then fails and the row is read.
    const bool isKnown = !m_isAllNew && m_news.isEmpty() && row < int(m_isFound.size()) &&
                         row < m_searched.size() && m_searched[row] == m_records.objectAtIndexSafe(row);
    return !isKnown || m_isFound[row];
}

// Every cell once, and the start cell last. `visit(row, column)` answers whether to go on.
template <typename Visit>
void VQTagLibRecordTextFinder::walk(const Cell& start, const Cells& cells, bool forwards, Visit visit) const {
    if (cells.columns.isEmpty() || cells.lastRow >= m_records.arrangedCount()) return;
    Columns columns = cells.columns;
    if (!forwards) std::reverse(columns.begin(), columns.end());
    const int step = forwards ? 1 : -1;
    const qsizetype startColumn = columns.indexOf(start.column);

    const auto visitRow = [&](int row, qsizetype from, qsizetype to) {
        if (!mayHaveMatch(row)) return true;
        return std::all_of(columns.begin() + from, columns.begin() + to,
                           [&](const VQTagLibTableColumn* column) { return visit(row, column); });
    };
    const auto visitRows = [&](int from, int to) {
        // The product with the step lets one condition serve both directions; a range that is
        // already passed is simply empty.
        for (int row = from; (to - row) * step >= 0; row += step)
            if (!visitRow(row, 0, columns.size())) return false;
        return true;
    };
    const int first = forwards ? cells.firstRow : cells.lastRow,
              last = forwards ? cells.lastRow : cells.firstRow;
    // From row 1, column b, in rows 0 to 2 and columns a, b, c, forwards: 1c, then row 2, then row
    // 0, then 1a and 1b. If the start column is not among them, the start row comes last as a
    // whole.
    if ((startColumn < 0 || visitRow(start.row, startColumn + 1, columns.size())) &&
        visitRows(start.row + step, last) && visitRows(first, start.row - step))
        visitRow(start.row, 0, startColumn < 0 ? columns.size() : startColumn + 1);
}

bool VQTagLibRecordTextFinder::find(const Cell& start, const Cells& cells, bool forwards) {
    if (start.row < 0) {
        forgetMatch();
        return false;
    }
    // Asked before the found cell is reset, and the range is copied because findIn overwrites it.
    const bool goesOn = m_foundCell == start && isMatchStillThere();
    const Range before = m_foundRange;
    m_foundCell.reset();
    m_foundString.clear();

    const auto findIn = [&](const Cell& cell, const auto& isWanted) {
        const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(cell.row);
        const QString text = record ? VQTextFirstLine(cell.column->textOf(record->song())) : QString();
        QList<Range> matches = m_matcher.matches(text);
        if (!forwards) std::reverse(matches.begin(), matches.end());
        const auto match = std::find_if(matches.begin(), matches.end(), isWanted);
        if (match == matches.end()) return false;
        m_foundCell = cell;
        m_foundRange = *match;
        m_foundString = text.mid(match->location, match->length);
        return true;
    };
    const bool isInStart = findIn(start, [&](const Range& range) {
        // In "ana ana" with "ana" found at 0 to 3, the next match must begin at 3 or later, which
        // gives 4. Backwards from there it must end by 4, which leads to the first again.
        return !goesOn || (forwards ? range.location >= before.end() : range.end() <= before.location);
    });
    if (!isInStart)
        walk(start, cells, forwards, [&](int row, const VQTagLibTableColumn* column) {
            // The walk ends in the start cell, where now any match will do, so a single match in
            // the cells is found again.
            return !findIn({row, column}, [](const Range&) { return true; });
        });
    if (!m_foundCell) m_foundRange = {};
    return m_foundCell.has_value();
}

bool VQTagLibRecordTextFinder::findNext(const Cell& start, const Cells& cells) {
    return find(start, cells, true);
}
bool VQTagLibRecordTextFinder::findPrevious(const Cell& start, const Cells& cells) {
    return find(start, cells, false);
}

// The cell may have been edited since, or be that of another record.
bool VQTagLibRecordTextFinder::isMatchStillThere() const {
    // Needs a found cell; the callers compare it with their start cell first.
    const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(m_foundCell->row);
    const QString text = record ? m_foundCell->column->textOf(record->song()) : QString();
    return QStringView(text).mid(m_foundRange.location, m_foundRange.length) == m_foundString;
}

bool VQTagLibRecordTextFinder::replaceNext(const Cell& start, const Cells& cells) {
    const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(start.row);
    bool isReplaced = false;
    // Replaces only the match found last, and only in the start cell. Otherwise the call just
    // moves on to the next match.
    if (record && !record->isReadOnly() && m_foundCell == start && isMatchStillThere()) {
        QString text = start.column->textOf(record->song());
        text.replace(m_foundRange.location, m_foundRange.length, m_replaceText);
        isReplaced = record->setValueAndCheck(text, start.column->identifier());
        if (isReplaced) {
            // An empty match behind the new text, from which findNext goes on. When "a" at 0
            // becomes "aa", the search continues at 2 and does not find its own replacement.
            m_foundRange = {m_foundRange.location + m_replaceText.size(), 0};
            m_foundString.clear();
        }
    }
    findNext(start, cells);
    return isReplaced;
}

} // namespace lorimel
