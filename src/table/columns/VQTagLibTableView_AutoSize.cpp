/*
 * Sets column widths from the texts that the arranged records hold, either to the widest value or
 * to the average. The commands at the end settle which columns are meant and whether a message
 * follows, and they all end in autoSizeColumns. That one sorts the columns into tags, which share
 * one walk over the records, and facts, which take a walk each. Widths are set only after
 * everything has been measured.
 */
#include <algorithm>
#include <cmath>

#include "table/columns/LetterWidths.h"
#include "table/core/VQTagLibTableView_Private.h"

namespace {

enum Type { WidestValue = 0, AverageValue = 1 };

constexpr double margin = 20, accessoryButtonRoom = 15;

// What the values of one column take.
class ValueWidths {
  public:
    explicit ValueWidths(VQTagLibTableColumn* column) : m_column(column) {}

    VQTagLibTableColumn* column() const { return m_column; }
    // A text column whose limits lie at most 1 apart has a fixed width, so reading its values
    // would be wasted.
    bool canBeMeasured() const { return m_column->isText() && m_column->maxWidth - m_column->minWidth > 1; }

    // The widest value counts all texts, the average only those that reach the minimum width.
    // Otherwise many empty or short cells would pull the average down.
    void add(double width) {
        m_widest = std::max(m_widest, width);
        if (width < m_column->minWidth) return;
        m_sum += width;
        ++m_count;
    }
    // With a minimum of 50, a maximum of 300 and values 30, 80 and 120 wide, the widest gives 120
    // + 20 = 140 and the average (80 + 120) / 2 = 100. A button adds 15 to either. A picture
    // column has no texts and takes one of its limits.
    int result(int type) const {
        const int minimum = m_column->minWidth, maximum = m_column->maxWidth;
        if (!m_column->isText()) return type == AverageValue ? minimum : maximum;
        double width = m_widest + margin;
        if (type == AverageValue) width = m_count ? m_sum / m_count : minimum;
        if (static_cast<const VQTagLibTableColumnText*>(m_column)->accessoryButtonEnabled)
            width += accessoryButtonRoom;
        return int(std::floor(std::clamp<double>(width, minimum, maximum)));
    }

  private:
    VQTagLibTableColumn* m_column;
    double m_widest = 0, m_sum = 0;
    int m_count = 0;
};

using Records = VQTagLibRecordArrayController::Records;

// One walk over the records serves all columns. Each record tells the texts it has, which are few.
void measureTags(const Records& records, const std::vector<ValueWidths*>& byKey, VQLetterWidths& letters) {
    for (const VQTagLibRecordPtr& record : records)
        record->visitTexts([&](int key, const QString& text) {
            // Null for tags whose column was not asked for or has a fixed width.
            if (byKey[key]) byKey[key]->add(letters.widthOfFirstLine(text));
        });
}

void measureFacts(const Records& records, ValueWidths& widths, VQLetterWidths& letters) {
    for (const VQTagLibRecordPtr& record : records)
        widths.add(letters.widthOfFirstLine(record->textForKey(widths.column()->identifier())));
}

} // namespace

// Answers the columns that have a width of their content.
QList<VQTagLibTableColumn*> VQTagLibTableView::autoSizeColumns(const QList<VQTagLibTableColumn*>& columns,
                                                               int type) {
    // Must not grow from here on, since byKey points to its elements.
    std::vector<ValueWidths> all(columns.begin(), columns.end());
    std::vector<ValueWidths*> byKey(VQTagLibRecord::tagKeys().size());
    VQLetterWidths letters(d->tableView->font());
    const Records& records = d->recordController->arrangedObjects();
    bool hasTags = false;
    for (ValueWidths& widths : all) {
        if (!widths.canBeMeasured()) continue;
        // An identifier that is no tag key gives -1 and is measured as a fact.
        const qsizetype key = VQTagLibRecord::tagKeys().indexOf(widths.column()->identifier());
        if (key < 0)
            measureFacts(records, widths, letters);
        else
            byKey[key] = &widths;
        hasTags |= key >= 0;
    }
    if (hasTags) measureTags(records, byKey, letters);

    QList<VQTagLibTableColumn*> sized;
    for (const ValueWidths& widths : all) {
        // Fixed text columns are left out of the answer, so callers can tell from an empty list
        // that nothing was sized. Picture columns stay in, as they do get a width.
        if (widths.column()->isText() && !widths.canBeMeasured()) continue;
        widths.column()->setWidth(widths.result(type));
        sized.append(widths.column());
    }
    return sized;
}

void VQTagLibTableView::autoSizeColumnFromIndex(int fromIndex, int toIndex, bool showMessage, int type) {
    // Both ends are included: 2 to 4 takes three columns.
    const auto columns = d->tableView->tableColumns().mid(fromIndex, toIndex - fromIndex + 1);
    const bool hasChanged = !autoSizeColumns(columns, type).isEmpty();
    if (!showMessage) return;
    if (hasChanged)
        showMessageAboutColumnWidthChanged(fromIndex, toIndex, type);
    else
        showMessageAboutColumnWidthNotChanged(toIndex, type);
}

void VQTagLibTableView::autoSizeColumnWithIdentifier(const QString& identifier, int type) {
    const int index = d->tableView->columnWithIdentifier(identifier);
    // Leaves out -1, for a column that is not shown, and 0, the column of row numbers.
    if (index > 0) autoSizeColumnFromIndex(index, index, true, type);
}

void VQTagLibTableView::autoSizeAll(bool showMessage, int type) {
    // Starts behind the row numbers. Unlike the command for single columns, this one stays silent
    // when nothing was sized.
    const bool hasChanged = !autoSizeColumns(d->tableView->tableColumns().mid(1), type).isEmpty();
    if (hasChanged && showMessage) showMessageAboutAllColumnWidthsAdjusted(type);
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
    if (columnIndexFromSender(sender, from, to)) autoSizeColumnFromIndex(from, to, true, WidestValue);
}

void VQTagLibTableView::autoFitActiveColumn(QObject* sender) {
    int from, to;
    if (columnIndexFromSender(sender, from, to)) autoSizeColumnFromIndex(from, to, true, AverageValue);
}

void VQTagLibTableView::applyWidthToSelectedColumns(int width) {
    for (int index = d->tableView->selectedStartColumn(); index <= d->tableView->selectedEndColumn(); ++index)
        d->tableView->tableColumns()[index]->setWidth(width);
}
