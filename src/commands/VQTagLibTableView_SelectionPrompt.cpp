/*
 * Runs an operation on the selected cells or rows, after asking, where it makes sense, whether all
 * of them should be taken instead. performWithSelectionPrompt() decides if the question is needed,
 * and runPromptedOperation() works out columns and rows, starts the operation and reports the
 * number of changes it calls back with. Both the answer and that number may arrive after the
 * caller has returned.
 */
#include "commands/Reports.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

void VQTagLibTableView::performWithSelectionPrompt(const QString& title, unsigned flags,
                                                   PromptedOperation operation) {
    d->tableView->endEditing();
    // Rows 4 to 4 in a table of 10 count as one row, rows 4 to 6 do not. A table with a single row
    // has nothing to extend to, so no question is asked.
    const bool hasOneRow = d->tableView->selectedStartRow() >= d->tableView->selectedEndRow() &&
                           d->tableView->numberOfRows() > 1;
    const bool mayExtend = flags & RowMode ? hasOneRow : d->tableView->isSingleSelection();
    // The last argument makes NoPrompt mean "extend without asking". In the other cases that need
    // no question the selection is used as it is.
    if (flags & NoPrompt || !mayExtend || !VQTableSettingShowConfirmationAboutExtendingSelection()) {
        runPromptedOperation(title, flags, operation, flags & NoPrompt);
        return;
    }
    const QString message =
        u"This action could be applied to several selected %1. %2 can be selected by mouse or by pressing "
        "Shift and Arrows.\n\nWould you like to select all (%3) %1 and apply this action?"_s.arg(
            flags & RowMode ? u"rows"_s : u"cells"_s, flags & RowMode ? u"Rows"_s : u"Cells"_s,
            QKeySequence(QKeySequence::SelectAll).toString(QKeySequence::NativeText));
    // The callback keeps copies, and a guarded pointer because the view may be gone by the time of
    // the answer. The wish not to be asked again is stored first, so it counts even with Cancel.
    VQMessageBoxYesNoCancel(pageWindow(), title, message, VQMessageBoxFlagSuppressionButton,
                            [=, self = QPointer(this)](int answer, bool suppressed) {
                                if (suppressed) VQTableSettingShowConfirmationAboutExtendingSelection(false);
                                if (!self || answer == VQMessageBoxAnswerCancel) return;
                                const bool extend = answer == VQMessageBoxAnswerYes;
                                if (extend) self->d->tableView->selectAllCells();
                                self->runPromptedOperation(title, flags, operation, extend);
                            });
}

void VQTagLibTableView::runPromptedOperation(const QString& title, unsigned flags,
                                             const PromptedOperation& operation, bool extend) {
    QStringList identifiers;
    int startRow = 0, endRow = 0;
    if (!(flags & NoColumns)) {
        identifiers = selectionIdentifiersAmong(flags & AllEditableColumns
                                                    ? identifiersOfVisibleEditableColumns()
                                                    : identifiersOfVisibleEditableSearchableColumns(),
                                                startRow, endRow, extend);
        // Without a column to work on, the operation is not started and 0 changes are reported,
        // unless the caller passed EmptyIsNoError.
        if (identifiers.isEmpty() && !(flags & EmptyIsNoError)) {
            report(lorimel::aboutChangedTags(title, 0, true));
            return;
        }
    }
    operation(identifiers, startRow, endRow, [=, self = QPointer(this)](int changed) {
        if (self && !(flags & NoReport)) self->report(lorimel::aboutChangedTags(title, changed, true));
    });
}
