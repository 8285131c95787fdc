/*
 * Runs an operation on the selected columns and rows, first asking whether a very small selection
 * should grow to the whole table. The question depends on the flags, the selection and a setting
 * that its suppression button turns off. Each path except Cancel ends in runOperation, which picks
 * the columns and calls the operation.
 */
#include "commands/SelectionPrompt.h"

#include <QKeySequence>

#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/TableSettings.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

void runOperation(Table& table, const QString& title, unsigned flags, const PromptedOperation& operation,
                  bool takesAll) {
    const auto test =
        flags & AllEditableColumns ? &VQTagLibTableColumn::isEditable : &VQTagLibTableColumn::isEditableText;
    int firstRow, lastRow;
    const Columns columns = selectedAmong(table, table.columns.shown(test), firstRow, lastRow, takesAll);
    // Without a suitable column the operation is not called and a change of zero tags is reported,
    // unless a flag lets it run with an empty list.
    if (columns.isEmpty() && !(flags & (NoColumns | EmptyIsNoError)))
        return Q_EMIT table.report(aboutChangedTags(title, 0, true));
    operation(columns, firstRow, lastRow);
}

} // namespace

void runWithSelectionPrompt(Table& table, const QString& title, unsigned flags,
                            const PromptedOperation& operation) {
    const CellSelection selection = table.selection();
    const bool hasOneRow =
        selection.range().firstRow == selection.range().lastRow && table.records.arrangedCount() > 1;
    const bool mayExtend = flags & RowMode ? hasOneRow : selection.isSingle();
    // Only NoPrompt lets a single cell stand for the whole table without a question. If the
    // setting is off, the operation keeps to what is selected.
    if (flags & NoPrompt || !mayExtend || !VQTableSettingShowConfirmationAboutExtendingSelection())
        return runOperation(table, title, flags, operation, flags & NoPrompt);
    const QString message =
        u"This action could be applied to several selected %1. %2 can be selected by mouse or by pressing "
        "Shift and Arrows.\n\nWould you like to select all (%3) %1 and apply this action?"_s.arg(
            flags & RowMode ? u"rows"_s : u"cells"_s, flags & RowMode ? u"Rows"_s : u"Cells"_s,
            QKeySequence(QKeySequence::SelectAll).toString(QKeySequence::NativeText));
    VQMessageBoxYesNoCancel(table.page(), title, message, VQMessageBoxFlagSuppressionButton, &table,
                            [=, &table](int answer, bool isSuppressed) {
                                if (isSuppressed)
                                    VQTableSettingShowConfirmationAboutExtendingSelection(false);
                                if (answer == VQMessageBoxAnswerCancel) return;
                                // This has to come before runOperation, which reads the selection
                                // anew; that is why takesAll can be false below. After No, the
                                // selection is used as it stands.
                                if (answer == VQMessageBoxAnswerYes)
                                    table.select(allCells, table.selection().current());
                                runOperation(table, title, flags, operation, false);
                            });
}

} // namespace lorimel
