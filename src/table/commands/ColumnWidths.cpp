/*
 * Sizes columns to fit their contents. The entry points choose the records to measure, the
 * columns, the kind of fit and how a width is set, and fitWidths does the work. It gives columns
 * without text a limit as their width and collects a ValueWidths for each of the others. These are
 * filled by walking through the songs, on a worker if there are many, and their results are then
 * set in the table.
 */
#include <QGuiApplication>
#include <algorithm>
#include <cmath>

#include "columns/LetterWidths.h"
#include "commands/Columns.h"
#include "commands/TableSettings.h"
#include "platform/MainQueue.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr double margin = 20, buttonRoom = 15;
constexpr int sortArrowRoom = 18; // with the margins of a title

// What the values of one column take. A worker may fill it.
class ValueWidths {
  public:
    // The title with its arrow is the least width, within the limits: a title of 60 gives 78, but
    // 100 if the column's least is 100. The column is kept by reference and has to outlive this
    // object.
    ValueWidths(const VQTagLibTableColumn& column, ColumnSet::Limits limits, ColumnFit fit, int titleWidth)
        : column(column),
          looksAlike(column.textAlignment() == Qt::AlignRight),
          m_fit(fit),
          m_minimum(std::clamp(titleWidth + sortArrowRoom, limits.least, limits.most)),
          m_maximum(limits.most),
          m_extraRoom(column.hasButton() ? buttonRoom : 0) {}

    const VQTagLibTableColumn& column;
    bool looksAlike; // numbers and dates: some tell for all

    // Skipping short texts works for the widest value alone. The average cannot leave out a text
    // just because a wider one has been seen.
    void add(const QString& text, LetterWidths& letters) {
        // Most texts are too short to matter and need not even be read.
        if (m_fit == WidestValue && letters.atMost(text.size()) <= m_widest) return;
        const double width = letters.widthOfFirstLine(text);
        m_widest = std::max(m_widest, width);
        // Texts narrower than the minimum do not pull the average down: with a minimum of 78,
        // widths of 50, 90 and 110 average 100.
        if (width < m_minimum) return;
        m_sum += width;
        ++m_count;
    }
    // The margin goes to the widest value only: 120 gives 140, and 155 with a button, while an
    // average of 120 gives 120 or 135. Without any values the minimum remains.
    int result() const {
        const double average = m_count ? m_sum / m_count : m_minimum;
        const double width = (m_fit == AverageValue ? average : m_widest + margin) + m_extraRoom;
        return int(std::floor(std::clamp(width, m_minimum, m_maximum)));
    }

  private:
    ColumnFit m_fit;
    double m_minimum, m_maximum, m_extraRoom;
    double m_widest = 0, m_sum = 0;
    int m_count = 0;
};

using Widths = std::vector<ValueWidths>;

// Each song tells the texts it has, which are few: one walk serves all columns.
void measureTexts(const QList<Song>& songs, Widths& columns, LetterWidths& letters) {
    // Points into the caller's vector, which must not grow during the walk. Fields without a
    // column here stay null and are passed over.
    std::vector<ValueWidths*> byField(Field::count);
    for (ValueWidths& column : columns)
        if (column.column.field) byField[column.column.field->index()] = &column;
    for (const Song& song : songs)
        song.visitTexts([&](Field field, const QString& text) {
            if (byField[field.index()]) byField[field.index()]->add(text, letters);
        });
}

void measureFacts(const QList<Song>& songs, ValueWidths& widths, LetterWidths& letters) {
    // Columns that look alike are sampled once there are 2,000 songs: 5,000 songs give a step of 5
    // and 1,000 texts. Below that, 1,999 / 1,000 is 1 and each song is read.
    const qsizetype step = widths.looksAlike ? std::max<qsizetype>(songs.size() / 1'000, 1) : 1;
    for (qsizetype row = 0; row < songs.size(); row += step)
        widths.add(widths.column.textOf(songs[row]), letters);
}

// Works on its own copy of the columns and its own letter widths, so that a worker shares neither
// with the caller.
Widths measure(const QList<Song>& songs, Widths columns, const QFont& font) {
    LetterWidths letters(font);
    measureTexts(songs, columns, letters);
    for (ValueWidths& column : columns)
        if (!column.column.field) measureFacts(songs, column, letters);
    return columns;
}

// With `dragTo` the width is the user's wish, which later fits respect; `setWidth` is for those that nobody
// asked for.
using SetWidth = void (ColumnSet::*)(const VQTagLibTableColumn&, int);

// Answers whether there is anything to size.
bool fitWidths(Table& table, const Records& measured, const Columns& columns, ColumnFit fit,
               SetWidth setWidth) {
    const QFont font = table.columns.font();
    const QFontMetrics metrics(font);
    Widths texts;
    bool hasOthers = false;
    for (const VQTagLibTableColumn* column : columns) {
        const ColumnSet::Limits limits = table.columns.limits(*column);
        // Columns without text need no measuring and get their least or most width at once. Text
        // columns whose limits are at most 1 apart fall through both branches, so a list of
        // nothing else answers false.
        if (!column->isText()) {
            (table.columns.*setWidth)(*column, fit == AverageValue ? limits.least : limits.most);
            hasOthers = true;
        } else if (column->row.maxWidth - column->row.minWidth > 1) {
            texts.emplace_back(*column, limits, fit, metrics.horizontalAdvance(column->title));
        }
    }
    if (texts.empty()) return hasOthers;

    const auto apply = [&table, setWidth](const Widths& measured) {
        for (const ValueWidths& widths : measured) (table.columns.*setWidth)(widths.column, widths.result());
    };
    constexpr int songsAtOnce = 2'000;
    const QList<Song> songs = songsOf(measured);
    // Up to 2,000 songs are measured before the return. Beyond that the widths arrive later, and
    // the true below comes before they are set.
    if (songs.size() <= songsAtOnce)
        apply(measure(songs, texts, font));
    else
        runBehind(
            &table, [=] { return measure(songs, texts, font); },
            [apply](const Outcome<Widths>& outcome) { apply(outcome.value.value_or(Widths())); });
    return true;
}

} // namespace

// Measures all records, also those that are not arranged in rows, and reports nothing.
void fitColumnsQuietly(Table& table, const Columns& columns) {
    fitWidths(table, table.records.unarrangedObjects(), columns, WidestValue, &ColumnSet::setWidth);
}

namespace {

void fitAndReport(Table& table, const Records& measured, const Columns& columns, ColumnFit fit,
                  SetWidth setWidth) {
    // Without this, titles.last() below would have no element to take.
    if (columns.isEmpty()) return;
    const bool hasChanged = fitWidths(table, measured, columns, fit, setWidth);
    const QStringList titles = titlesOf(columns);
    Q_EMIT table.report(hasChanged ? aboutColumnWidths(titles, fit)
                                   : aboutFixedColumnWidth(titles.last(), fit));
}

} // namespace

void fitColumns(Table& table, const Columns& columns, ColumnFit fit) {
    fitAndReport(table, table.rows(), columns, fit, &ColumnSet::dragTo);
}

void fitChangedColumn(Table& table, Field field) {
    fitAndReport(table, table.records.unarrangedObjects(), {&VQTagLibTableColumn::of(field)}, WidestValue,
                 &ColumnSet::setWidth);
}

// The setting is read now, but the shown columns and their dragged state only after the delay, so
// changes made in between are respected.
void fitColumnsSoon(Table& table, DraggedColumns dragged) {
    constexpr int delayMs = 100;
    if (!VQTableSettingAdjustColumnWidthsAtOpening()) return;
    MainQueue::after(&table, u"fitColumns"_s, delayMs, [&table, dragged] {
        Columns columns = table.columns.shown();
        if (dragged == DraggedColumns::Stay)
            columns.removeIf([&](const auto* column) { return table.columns.wasDragged(*column); });
        fitColumnsQuietly(table, columns);
    });
}

void fitAllColumns(Table& table, ColumnFit fit) {
    if (fitWidths(table, table.rows(), table.columns.shown(), fit, &ColumnSet::dragTo))
        Q_EMIT table.report(aboutAllColumnWidths(fit));
}

// One column with room between its limits is enough. An empty list answers false.
bool canFitColumns(const Table&, const Columns& columns) {
    return std::ranges::any_of(columns, [](const VQTagLibTableColumn* column) {
        return column->row.minWidth != column->row.maxWidth;
    });
}

} // namespace lorimel
