/*
 * Measures the search in a table of 200,000 songs while a word is typed, in two ways. The first
 * calls the search directly, with texts it has already gathered; the second opens a window with
 * the find bar, types into it, and notes how long the count takes and how long the window is deaf
 * to events. QString::indexOf over the same texts, collected once by allTexts, is the measure for
 * the counting, and fixed 50 ms for the deafness.
 */
#include <QDeadlineTimer>

#include "Ratio.h"
#include "Songs.h"
#include "TableWindow.h"
#include "appkit/SearchField.h"
#include "commands/Files.h"
#include "commands/TableFinder.h"
#include "find/SongSearch.h"
#include "view/VQTopBarTextFinderView.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int rows = 200'000;
// What stands in the field after some of the keys. The benchmarks that take them in turn start
// again with "s" after "symphony", so a query doesn't always narrow the one before.
const QStringList typed = {u"s"_s, u"sy"_s, u"symp"_s, u"symphony"_s};

Columns searchedColumns() {
    return columnsPassing(&VQTagLibTableColumn::isSearchable);
}

// Counts over all rows, from 0 to the last one, and asks for the number without the records. The
// news are left empty: they are for songs that the gathered texts don't know yet.
SongSearch searchFor(const QString& query, const Records& records) {
    const Columns columns = searchedColumns();
    return {.matcher = TextMatcher(query, {}),
            .columns = columns,
            .records = records,
            .rows = records,
            .counted = {columns, 0, int(records.size()) - 1},
            .news = {},
            .wantsRecords = false};
}

// Hands over every record as news, so that the texts of all songs are gathered here. Searches that
// follow with the same texts can then do without news.
int firstCount(SearchedTexts& texts, const Records& records) {
    VQProcessInterfaceStd job;
    SongSearch search = searchFor(typed.first(), records);
    for (const VQTagLibRecordPtr& record : records) search.news.emplace_back(record.get(), record->song());
    return texts.find(search, job).count;
}

const QList<QString>& allTexts() {
    static const QList<QString> texts = [] {
        QList<QString> all;
        const Columns columns = searchedColumns();
        for (const VQTagLibRecordPtr& record : songs(rows))
            for (const VQTagLibTableColumn* column : columns) {
                const QString text = column->textOf(record->song());
                // Copies the characters, so that each text has memory of its own and shares none
                // with its song. Empty texts are left out, as no query could be found in them.
                if (!text.isEmpty()) all.append(QString(text.constData(), text.size()));
            }
        return all;
    }();
    return texts;
}

double secondsToFind(const QString& query) {
    const auto begin = std::chrono::steady_clock::now();
    qsizetype found = 0;
    // Counts texts and not places: one with two matches adds one.
    for (const QString& text : allTexts()) found += text.indexOf(query) >= 0;
    benchmark::DoNotOptimize(found);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

void findInTexts(benchmark::State& state) {
    // Gathers the texts before the clock runs.
    allTexts();
    int word = 0;
    for (auto _ : state) secondsToFind(typed[word++ % typed.size()]);
}

const Ratio next(
    "count the matches while a word is typed", 1,
    [](benchmark::State& state) {
        const Records records = songs(rows);
        SearchedTexts texts;
        // Has to come before the loop; the searches there bring no news and rely on what this one
        // gathered.
        firstCount(texts, records);
        VQProcessInterfaceStd job;
        int word = 0;
        for (auto _ : state) {
            const QString& query = typed[word++ % typed.size()];
            SongSearch search = searchFor(query, records);
            benchmark::DoNotOptimize(texts.find(search, job).count);
        }
    },
    "QString::indexOf over the same texts", findInTexts);

struct Waited {
    double forAnswer = 0; // of the window
    double forCount = 0;  // since the text that was typed is looked for
};

// The most somebody waits who opens the find bar of a full table and types a word, ten letters a second.
Waited waitWhileTyping() {
    TableWindow window;
    // Shows the very columns that allTexts goes through, so that both sides search the same texts.
    window.view->table().columns.show(searchedColumns());
    addRecords(window.view->table(), songs(rows));
    window.finishWork();
    TableFinder& finder = *window.view->table().finder;
    finder.performTextFinderAction(TableFinder::ShowFind);
    VQTopBarTextFinderView* const bar = window.view->findBar();

    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;
    // Taken off each count below, as it passes before the search begins and is no work: an answer
    // after 0.35 seconds counts as 0.15.
    constexpr Seconds pauseOfTyping(0.2);
    constexpr int msBetweenKeys = 100;
    Waited most;
    for (const QString& text : typed) {
        // Lets the window work until the next key is due. These 100 ms count neither as waiting
        // nor as silence.
        for (const QDeadlineTimer nextKey(msBetweenKeys); !nextKey.hasExpired();)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        // An empty label is the sign that the count is still to come; with the old text in it, the
        // loop below would end at once.
        bar->setRightLabelText({});
        const Clock::time_point typedAt = Clock::now();
        bar->searchField()->setText(text);
        while (bar->rightLabelText().isEmpty()) {
            const Clock::time_point begin = Clock::now();
            QCoreApplication::processEvents(QEventLoop::AllEvents);
            // The window can't react to anything new during one such pass, so the longest pass is
            // the longest silence.
            most.forAnswer = std::max(most.forAnswer, Seconds(Clock::now() - begin).count());
        }
        // Stays at zero if the answer comes before the pause is over, since the difference is then
        // negative.
        most.forCount = std::max(most.forCount, Seconds(Clock::now() - typedAt - pauseOfTyping).count());
    }
    return most;
}

const Ratio counted(
    "open the find bar above 200000 rows, and type a word", 1,
    [](benchmark::State& state) {
        // Opens and fills a new window in each round, but reports only the wait for the count.
        for (auto _ : state) state.SetIterationTime(waitWhileTyping().forCount);
    },
    "QString::indexOf over the same texts",
    [](benchmark::State& state) {
        allTexts();
        for (auto _ : state) {
            double all = 0;
            for (const QString& text : typed) all += secondsToFind(text);
            // The mean of the four queries, while the other side reports the slowest of them.
            state.SetIterationTime(all / double(typed.size()));
        }
    },
    Ratio::ToldSeconds);

const Ratio answered(
    "the longest time without an answer while typing there", 1,
    [](benchmark::State& state) {
        for (auto _ : state) state.SetIterationTime(waitWhileTyping().forAnswer);
    },
    "50 ms",
    [](benchmark::State& state) {
        // Measures nothing: the limit itself is given as the time.
        for (auto _ : state) state.SetIterationTime(0.05);
    },
    Ratio::ToldSeconds);

} // namespace
