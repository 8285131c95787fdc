#include <QCoreApplication>
#include <QTemporaryDir>

#include "Ratio.h"
#include "Songs.h"
#include "appkit/SearchField.h"
#include "columns/ColumnTable.h"
#include "commands/Files.h"
#include "commands/TableFinder.h"
#include "find/SongSearch.h"
#include "platform/SettingsStore.h"
#include "table/VQTagLibTableView.h"

using namespace Qt::StringLiterals;
using lorimel::SearchedTexts;
using lorimel::SongSearch;
using lorimel::TextMatcher;

namespace {

constexpr int rows = 200'000;
const QStringList typed = {u"s"_s, u"sy"_s, u"symp"_s, u"symphony"_s};

QStringList searchedColumns() {
    QStringList columns;
    for (const VQTagLibTableColumnRow& column : VQTagLibTableColumnRows())
        if (column.flags & VQTagLibTableColumnRow::Searchable)
            columns.append(QString::fromLatin1(column.identifier));
    return columns;
}

SongSearch searchFor(const QString& query, const SongSearch::Records& records) {
    const QStringList columns = searchedColumns();
    return {.matcher = TextMatcher(query, {}),
            .columns = columns,
            .records = records,
            .rows = records,
            .counted = {columns, 0, int(records.size()) - 1},
            .editableColumns = columns,
            .news = {},
            .wantsRecords = false};
}

int firstCount(SearchedTexts& texts, const SongSearch::Records& records) {
    VQProcessInterfaceStd job;
    SongSearch search = searchFor(typed.first(), records);
    for (const VQTagLibRecordPtr& record : records) search.news.emplace_back(record.get(), record->song());
    return texts.find(search, job).count;
}

const QList<QString>& allTexts() {
    static const QList<QString> texts = [] {
        QList<QString> all;
        const QStringList columns = searchedColumns();
        for (const VQTagLibRecordPtr& record : songs(rows))
            for (const QString& column : columns) {
                const QString text = record->textForKey(column);
                if (!text.isEmpty()) all.append(QString(text.constData(), text.size()));
            }
        return all;
    }();
    return texts;
}

void findInTexts(benchmark::State& state) {
    allTexts();
    int word = 0;
    for (auto _ : state) {
        const QString query = typed[word++ % typed.size()];
        qsizetype found = 0;
        for (const QString& text : allTexts()) found += text.indexOf(query) >= 0;
        benchmark::DoNotOptimize(found);
    }
}

const Ratio first(
    "count the first letter in 200000 songs, all columns", 0,
    [](benchmark::State& state) {
        const SongSearch::Records records = songs(rows);
        for (auto _ : state) {
            SearchedTexts texts;
            benchmark::DoNotOptimize(firstCount(texts, records));
        }
    },
    "QString::indexOf over the same texts", findInTexts);

const Ratio next(
    "count the matches while a word is typed", 1,
    [](benchmark::State& state) {
        const SongSearch::Records records = songs(rows);
        SearchedTexts texts;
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

// The longest time in which the window answered nothing.
const Ratio answers(
    "type into the find bar above 200000 rows, all columns", 1,
    [](benchmark::State& state) {
        static QTemporaryDir settings;
        SettingsStore::replaceShared(std::make_shared<SettingsStore>(settings.filePath(u"settings.ini"_s)));
        VQTagLibTableView table;
        table.showColumnsWithIdentifiers(searchedColumns());
        table.resize(1920, 1080);
        table.show();
        lorimel::addRecords(table.table(), songs(rows));
        lorimel::TableFinder& finder = *table.table().finder;
        QLineEdit* const field = finder.bar.findBarView()->searchField();
        int word = 0;
        for (auto _ : state) {
            finder.bar.findBarView()->setRightLabelText({});
            field->setText(typed[word++ % typed.size()]);
            Q_EMIT field->textEdited(field->text());
            std::chrono::duration<double> longest{};
            while (finder.bar.findBarView()->rightLabelText().isEmpty()) {
                const auto begin = std::chrono::steady_clock::now();
                QCoreApplication::processEvents(QEventLoop::AllEvents);
                longest = std::max<std::chrono::duration<double>>(longest,
                                                                  std::chrono::steady_clock::now() - begin);
            }
            state.SetIterationTime(longest.count());
        }
    },
    "50 ms",
    [](benchmark::State& state) {
        for (auto _ : state) state.SetIterationTime(0.05);
    },
    Ratio::ToldSeconds);

} // namespace
