/*
 * Words the notices that tell the user what happened to columns and to AutoComplete, and posts
 * them with a title, a short message and a full sentence. The columns themselves are not touched
 * here, so callers report after the fact. Where a notice names one column by its index, an index
 * without a title posts nothing.
 */
#include <QApplication>

#include "msgbox/MessageBox.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

// Type 0 gives "Auto Size Column" for the rest "Column"; any other type gives "Auto Fit Column".
QString sizeTitle(int type, const char* rest) {
    return QLatin1String(type == 0 ? "Auto Size " : "Auto Fit ") + QLatin1String(rest);
}

} // namespace

void VQTagLibTableView::showMessageAboutColumnWidthChanged(int fromIndex, int toIndex, int type) {
    // Both ends are included, so indexes 2 to 5 make "4 columns". The count is right only if
    // toIndex is not below fromIndex.
    if (fromIndex != toIndex) {
        const QString columns = QString::number(toIndex - fromIndex + 1) + " columns"_L1;
        postMessageWithTitle(sizeTitle(type, "Column"), columns,
                             u"The width of %1 was changed."_s.arg(columns));
        return;
    }
    // A single column is named by its title instead of being counted.
    const QString column = titleOfColumnWithIndex(fromIndex);
    if (!column.isEmpty())
        postMessageWithTitle(sizeTitle(type, "Column"), column,
                             u"The width of column '%1' was changed."_s.arg(column), 3, KeepShortMessageCase);
}

void VQTagLibTableView::showMessageAboutColumnWidthNotChanged(int index, int type) {
    const QString column = titleOfColumnWithIndex(index);
    if (!column.isEmpty())
        postMessageWithTitle(sizeTitle(type, "Column"), column,
                             u"The width of column '%1' could not be changed."_s.arg(column), 3,
                             KeepShortMessageCase);
}

void VQTagLibTableView::showMessageAboutAllColumnWidthsAdjusted(int type) {
    postMessageWithTitle(sizeTitle(type, "All Columns"), {},
                         u"The widths of all columns have been adjusted."_s);
}

// Successes and failures each add their own line, and the short message covers only what was
// hidden. With three hidden and one left, it is "3 columns", and the text says "3 columns have
// been hidden." followed by a line that names the one that stayed.
void VQTagLibTableView::showMessageAboutHideColumn(const QString& title, const QStringList& hidden,
                                                   const QStringList& notHidden) {
    QString shortMessage;
    QStringList lines;
    if (hidden.size() == 1) {
        shortMessage = hidden.first();
        lines.append(u"The column '%1' has been hidden."_s.arg(hidden.first()));
    } else if (!hidden.isEmpty()) {
        shortMessage = QString::number(hidden.size()) + " columns"_L1;
        lines.append(shortMessage + " have been hidden."_L1);
    }
    if (notHidden.size() == 1)
        lines.append(u"Could not hide column '%1'."_s.arg(notHidden.first()));
    else if (!notHidden.isEmpty())
        lines.append(u"Could not hide %1 columns."_s.arg(notHidden.size()));
    // Both lists are empty when there was nothing to hide, and the user still gets an answer.
    if (lines.isEmpty()) lines.append(u"Could not hide columns"_s);
    postMessageWithTitle(title, shortMessage, lines.join(u'\n'), 3, KeepShortMessageCase);
    // A partial failure counts as one too: a single column that stayed visible is enough for the
    // popup and the beep.
    if (!notHidden.isEmpty() || hidden.isEmpty()) {
        postMessagePopup();
        QApplication::beep();
    }
}

void VQTagLibTableView::showMessageAboutColumnVisibility(int index, bool hidden) {
    const QString column = titleOfColumnWithIndex(index);
    // Both values go into one call of arg, which fills the places in a single pass. With two calls
    // in a row, a title containing "%2" would be taken for a place to fill.
    if (!column.isEmpty())
        postMessageWithTitle(hidden ? u"Hide Column"_s : u"Show Column"_s, column,
                             u"The column '%1' is %2."_s.arg(column, hidden ? u"hidden"_s : u"visible"_s), 3,
                             KeepShortMessageCase);
}

void VQTagLibTableView::showMessageAboutShowAllColumns() {
    postMessageWithTitle(u"Show All Columns"_s, {}, u"All columns are visible."_s);
}

void VQTagLibTableView::showMessageAboutShowDefaultColumns() {
    postMessageWithTitle(u"Show Default Columns"_s, {}, u"Default columns are visible."_s);
}

void VQTagLibTableView::showMessageAboutHideEmptyColumns() {
    postMessageWithTitle(u"Hide Empty Columns"_s, {}, u"Empty columns have been hidden."_s);
}

void VQTagLibTableView::showMessageAboutShowNonEmptyColumns() {
    postMessageWithTitle(u"Show Non-Empty Columns"_s, {}, u"Non-Empty columns are visible"_s);
}

void VQTagLibTableView::showMessageAboutShowAllCategoryColumns(const QString& category) {
    // Without a category there is nothing to name, so no notice appears.
    if (!category.isEmpty())
        postMessageWithTitle("Show All: "_L1 + category, {}, u"All %1 columns are visible."_s.arg(category));
}

void VQTagLibTableView::showMessageAboutHideAllCategoryColumns(const QString& category) {
    if (!category.isEmpty())
        postMessageWithTitle("Hide All: "_L1 + category, {}, u"All %1 columns are hidden."_s.arg(category));
}

void VQTagLibTableView::showMessageAboutAutoCompleteEnabled(bool enabled) {
    // The longer explanation appears once until the program ends; later switches only post the
    // short notice.
    static bool isExplained = false;
    const QString columns = titlesOfColumnsSeparatedByCommaSupportingAutoComplete();
    // If no column supports it at the moment, the explanation is not used up but waits for a later
    // call that has columns to name.
    if (enabled && !isExplained && !columns.isEmpty()) {
        // Set before the box opens, so that another call in the meantime does not explain it
        // twice.
        isExplained = true;
        VQMessageBoxOK(
            pageWindow(), u"Enable AutoComplete"_s,
            u"AutoComplete has been enabled\nfor columns with the associated lists,\nsuch as %1."_s.arg(
                columns));
    }
    // The same words serve as the short message and, with "AutoComplete " in front, as the full
    // sentence, so they have to read well both ways.
    const QString state =
        enabled ? u"has been enabled for columns with the associated lists."_s : u"has been disabled."_s;
    postMessageWithTitle(u"AutoComplete"_s, state, "AutoComplete "_L1 + state);
}
