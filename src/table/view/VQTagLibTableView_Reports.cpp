/*
 * Shows a report either in a message box on the table's page or in a popover at the cell it
 * concerns, as its whereNow says. A report meant for neither place passes through without effect.
 */
#include "appkit/RevealFiles.h"
#include "msgbox/MessageBox.h"
#include "msgbox/PopoverMessage.h"
#include "view/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// The status bar shows every report; what needs more attention also stands in a box or at its cell.
void VQTagLibTableView::showReport(const Report& report) {
    if (report.whereNow() == Report::AtCell) showReportAtCell(report);
    if (report.whereNow() != Report::Box) return;
    MessageBoxOptions options;
    options.title = report.shownTitle();
    options.message = report.shownText();
    options.defaultButton = report.boxButton;
    options.flags = VQMessageBoxFlagOutcome;
    // wantsBox may be unset; then the box has no suppression button and the answer below leaves it
    // alone.
    if (report.wantsBox) options.flags |= VQMessageBoxFlagSuppressionButton;
    if (!report.file.empty()) options.alternateButton = u"Show in File Manager..."_s;
    // The callback holds copies, so the report need not live until the box is answered.
    // Suppression counts whichever button closes the box.
    VQMessageBoxRun(d->table->page(), options, nullptr,
                    [wantsBox = report.wantsBox, file = report.file](int button, bool isSuppressed) {
                        if (wantsBox && isSuppressed) (*wantsBox)(false);
                        if (button == VQAlertResultAlternate) VQNSWorkspaceRevealFiles({file}, {});
                    });
}

void VQTagLibTableView::showReportAtCell(const Report& report) {
    const int row = d->recordController->indexOfObject(report.record.get()),
              column = d->table->columns.placeOf(*report.column);
    // A popover needs a cell to point at; for one out of sight nothing pops up.
    if (!d->tableView->isCellVisibleAtRow(row, column)) return;
    PopoverMessageOptions options;
    options.fromView = d->tableView->viewport();
    options.fromViewRect = d->tableView->cellRect(row, column);
    options.title = report.shownTitle();
    options.message = report.shownText().replace("{{TITLE}}"_L1, report.column->title);
    VQPopoverMessageShowWithOptions(options);
}

} // namespace lorimel
