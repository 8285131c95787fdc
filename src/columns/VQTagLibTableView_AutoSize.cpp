/*
 * Sizes columns to their contents, either to the widest value or to an average. autoSizeColumns()
 * sets columns without text directly, and for the others collects one ValueWidths each, which
 * measure() fills from the records and whose result() becomes the width. Up to 2,000 records are
 * measured at once; more go to a background job, which works on copies and applies the widths when
 * it is done. The other methods choose the columns and the type, and some report the outcome.
 */
#include <algorithm>
#include <cmath>

#include "columns/LetterWidths.h"
#include "commands/Reports.h"
#include "platform/BackgroundJob.h"
#include "table/VQTagLibTableView_Private.h"

using lorimel::AverageValue;
using lorimel::Field;
using lorimel::WidestValue;

namespace {

constexpr double margin = 20, accessoryButtonRoom = 15;
constexpr int sortArrowRoom = 18; // with the margins of a title

// What the values of one column take. A worker may fill it.
class ValueWidths {
  public:
    ValueWidths(const VQTagLibTableColumn& column, int type, int titleWidth)
        : identifier(column.identifier()),
          field(Field::named(identifier)),
          looksAlike(column.textAlignment() == Qt::AlignRight),
          m_type(type),
          m_minimum(std::clamp(titleWidth + sortArrowRoom, column.minWidth, column.maxWidth)),
          m_maximum(column.maxWidth),
          m_extraRoom(column.hasButton() ? accessoryButtonRoom : 0) {}

    // Has to stay declared before field, which is initialised from it.
    QString identifier;
    std::optional<Field> field; // none for a fact
    bool looksAlike;            // numbers and dates: some tell for all

    void add(const QString& text, VQLetterWidths& letters) {
        // Most texts are too short to matter and need not even be read.
        if (m_type == WidestValue && letters.atMost(text.size()) <= m_widest) return;
        const double width = letters.widthOfFirstLine(text);
        m_widest = std::max(m_widest, width);
        // Texts that fit under the title anyway would only pull the average down. With a minimum
        // of 60, the widths 20, 80 and 100 average 90.
        if (width < m_minimum) return;
        m_sum += width;
        ++m_count;
    }
    int result() const {
        const double average = m_count ? m_sum / m_count : m_minimum;
        // Only the widest value gets the margin. With a button, a widest text of 150 gives 150 +
        // 20 + 15 = 185, and an average of 90 gives 105, both before clamping.
        const double width = (m_type == AverageValue ? average : m_widest + margin) + m_extraRoom;
        return int(std::floor(std::clamp(width, m_minimum, m_maximum)));
    }

  private:
    int m_type;
    double m_minimum, m_maximum, m_extraRoom;
    double m_widest = 0, m_sum = 0;
    int m_count = 0;
};

using Records = VQTagLibRecordArrayController::Records;
using Widths = std::vector<ValueWidths>;

// Each record tells the texts it has, which are few: one walk serves all columns.
void measureTags(const Records& records, Widths& columns, VQLetterWidths& letters) {
    // Holds pointers into columns, which therefore must not grow or move during the walk. Fields
    // without a column stay null and are skipped.
    std::vector<ValueWidths*> byField(Field::count);
    for (ValueWidths& column : columns)
        if (column.field) byField[column.field->index()] = &column;
    for (const VQTagLibRecordPtr& record : records)
        record->song().visitTexts([&](Field field, const QString& text) {
            if (byField[field.index()]) byField[field.index()]->add(text, letters);
        });
}

void measureFacts(const Records& records, ValueWidths& column, VQLetterWidths& letters) {
    // Right-aligned facts are sampled: 10,500 records give a step of 10, hence 1,050 rows. Below
    // 2,000 records the step is 1.
    const qsizetype step = column.looksAlike ? std::max<qsizetype>(records.size() / 1'000, 1) : 1;
    for (qsizetype row = 0; row < records.size(); row += step)
        column.add(records[row]->textForKey(column.identifier), letters);
}

// Takes the columns by value and returns them filled, so a worker shares no widths with the table.
Widths measure(const Records& records, Widths columns, const QFont& font) {
    VQLetterWidths letters(font);
    measureTags(records, columns, letters);
    for (ValueWidths& column : columns)
        if (!column.field) measureFacts(records, column, letters);
    return columns;
}

} // namespace

// Answers whether there is anything to size. The columns of a large table follow a moment later.
bool VQTagLibTableView::autoSizeColumns(const QList<VQTagLibTableColumn*>& columns, int type) {
    const QFont font = d->tableView->font();
    const QFontMetrics metrics(font);
    Widths texts;
    bool hasOthers = false;
    for (VQTagLibTableColumn* column : columns) {
        if (!column->isText()) {
            column->setWidth(type == AverageValue ? column->minWidth : column->maxWidth);
            // Lets the caller report a change even if no text column was measured.
            hasOthers = true;
        } else if (column->maxWidth - column->minWidth > 1) {
            texts.emplace_back(*column, type, metrics.horizontalAdvance(column->title));
        }
    }
    if (texts.empty()) return hasOthers;

    const auto apply = [this](const Widths& measured) {
        for (const ValueWidths& widths : measured)
            findColumnDescriptionWithIdentifier(widths.identifier)->column()->setWidth(widths.result());
    };
    constexpr int recordsAtOnce = 2'000;
    const Records records = d->recordController->arrangedObjects();
    if (records.size() <= recordsAtOnce)
        apply(measure(records, texts, font));
    else
        BackgroundJob::run<Widths>(
            this, [=](BackgroundJob&) { return measure(records, texts, font); },
            [apply](const BackgroundJob::Outcome<Widths>& outcome) {
                // A job without a result applies an empty list, which leaves the widths as they
                // are.
                apply(outcome.value.value_or(Widths()));
            });
    return true;
}

void VQTagLibTableView::autoSizeColumnFromIndex(int fromIndex, int toIndex, bool showMessage, int type) {
    // toIndex is included: from 3 to 5 takes three columns.
    const auto columns = d->tableView->tableColumns().mid(fromIndex, toIndex - fromIndex + 1);
    const bool hasChanged = autoSizeColumns(columns, type);
    if (!showMessage) return;
    QStringList titles;
    for (const VQTagLibTableColumn* column : columns) titles.append(column->title);
    // hasChanged means that there was something to size. With a large table the new widths may
    // still be on their way when this is reported.
    report(hasChanged ? lorimel::aboutColumnWidths(titles, lorimel::ColumnFit(type))
                      : lorimel::aboutFixedColumnWidth(titles.last(), lorimel::ColumnFit(type)));
}

void VQTagLibTableView::autoSizeColumnWithIdentifier(const QString& identifier, int type) {
    const int index = d->tableView->columnWithIdentifier(identifier);
    // Leaves out an identifier that is not found as well as the first column, which autoSizeAll()
    // skips too.
    if (index > 0) autoSizeColumnFromIndex(index, index, true, type);
}

void VQTagLibTableView::autoSizeAll(bool showMessage, int type) {
    const bool hasChanged = autoSizeColumns(d->tableView->tableColumns().mid(1), type);
    if (hasChanged && showMessage) report(lorimel::aboutAllColumnWidths(lorimel::ColumnFit(type)));
}

void VQTagLibTableView::autoSizeAllColumnsNoMessage() {
    autoSizeAll(false, WidestValue);
}

void VQTagLibTableView::autoSizeAllColumns(QObject*) {
    autoSizeAll(true, WidestValue);
}

void VQTagLibTableView::autoFitAllColumns(QObject*) {
    autoSizeAll(true, AverageValue);
}

void VQTagLibTableView::autoSizeColumn(QObject* sender) {
    int from, to;
    // from and to are set only if the sender leads to columns, so they are read only then.
    if (columnIndexFromSender(sender, from, to)) autoSizeColumnFromIndex(from, to, true, WidestValue);
}

void VQTagLibTableView::autoFitActiveColumn(QObject* sender) {
    int from, to;
    if (columnIndexFromSender(sender, from, to)) autoSizeColumnFromIndex(from, to, true, AverageValue);
}

void VQTagLibTableView::applyWidthToSelectedColumns(int width) {
    // The end column is included.
    for (int index = d->tableView->selectedStartColumn(); index <= d->tableView->selectedEndColumn(); ++index)
        d->tableView->tableColumns()[index]->setWidth(width);
}
