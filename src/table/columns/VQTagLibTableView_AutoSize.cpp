#include <QFontMetricsF>
#include <QSet>
#include <algorithm>
#include <cmath>

#include "table/core/VQTagLibTableView_Private.h"

namespace {

enum Type { WidestValue = 0, AverageValue = 1 };

constexpr double margin = 20, accessoryButtonRoom = 15;

// The widths of a column's values. Each distinct text is measured once, and an upper bound from its length
// spares the measuring of texts that cannot be the widest.
double widthOfValues(const VQTagLibRecordArrayController::Records& records, const VQTagLibTableColumn& column,
                     const QFont& font, int type) {
    const QFontMetricsF metrics(font);
    const double widestLetter = metrics.maxWidth();
    QHash<QString, double> widths;
    double widest = 0, sum = 0;
    int count = 0;
    for (const VQTagLibRecordPtr& record : records) {
        QString text = record->textForKey(column.identifier());
        text.truncate(text.indexOf(u'\n') < 0 ? text.size() : text.indexOf(u'\n'));
        if (text.isEmpty()) continue;
        if (type == WidestValue && double(text.size()) * widestLetter <= widest) continue;
        double& width = widths[text];
        if (width == 0) width = metrics.horizontalAdvance(text);
        if (width >= column.minWidth) {
            sum += width;
            ++count;
        }
        widest = std::max(widest, width);
        if (type == WidestValue && widest > column.maxWidth) return column.maxWidth;
    }
    if (type == AverageValue) return count ? sum / count : column.minWidth;
    return widest + margin;
}

} // namespace

// 0: the column cannot be measured.
int VQTagLibTableView::widthOfColumnContent(const VQTagLibTableColumn& column, int type) const {
    if (!column.isText()) return type == AverageValue ? column.minWidth : column.maxWidth;
    if (column.minWidth <= 0 || column.maxWidth - column.minWidth <= 1) return 0;
    double width = widthOfValues(d->recordController->arrangedObjects(), column, d->tableView->font(), type);
    if (static_cast<const VQTagLibTableColumnText&>(column).accessoryButtonEnabled)
        width += accessoryButtonRoom;
    return int(std::floor(std::min(std::max(width, double(column.minWidth)), double(column.maxWidth))));
}

bool VQTagLibTableView::autoSizeColumnToContent(VQTagLibTableColumn& column, int type) {
    const int width = widthOfColumnContent(column, type);
    if (width > 0) column.setWidth(width);
    return width > 0;
}

void VQTagLibTableView::autoSizeColumnFromIndex(int fromIndex, int toIndex, bool showMessage, int type) {
    bool hasChanged = false;
    int failed = 0;
    for (int index = fromIndex; index <= toIndex; ++index) {
        VQTagLibTableColumn* column = d->tableView->tableColumnAtIndexSafe(index);
        if (!column) continue;
        if (autoSizeColumnToContent(*column, type))
            hasChanged = true;
        else
            failed = index;
    }
    if (!showMessage) return;
    if (hasChanged)
        showMessageAboutColumnWidthChanged(fromIndex, toIndex, type);
    else if (failed)
        showMessageAboutColumnWidthNotChanged(failed, type);
}

void VQTagLibTableView::autoSizeColumnWithIdentifier(const QString& identifier, int type) {
    const int index = d->tableView->columnWithIdentifier(identifier);
    if (index > 0) autoSizeColumnFromIndex(index, index, true, type);
}

void VQTagLibTableView::autoSizeAll(bool showMessage, int type) {
    bool hasChanged = false;
    for (int index = 1; index < d->tableView->numberOfColumns(); ++index)
        hasChanged |= autoSizeColumnToContent(*d->tableView->tableColumns()[index], type);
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
        if (VQTagLibTableColumn* column = d->tableView->tableColumnAtIndexSafe(index))
            column->setWidth(width);
    saveAndSyncColumnsConfiguration();
}
