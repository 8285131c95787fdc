/*
 * Clears the way for an export with up to two questions: whether a small selection is meant, and
 * whether edits should be saved first. The caller's next step comes last and is dropped when the
 * user cancels or the saving fails. One setting, shared by all tables, decides here whether the
 * selection or all rows count.
 */
#include "commands/ExportSteps.h"

#include "commands/Files.h"
#include "commands/SelectionPrompt.h"
#include "files/Settings.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char settings[] = "VQTagLibTableExportSetting", selectionOnly[] = "VQTagLibTableIsSelectionOnly";

void saveWhatIsExported(Table& table, const ExportQuestions& questions, const std::function<void()>& next) {
    static bool savesWithoutQuestion = false; // until the program ends
    const Records records = recordsToExport(table);
    if (!haveEdits(records)) return next();
    if (savesWithoutQuestion) return saveBefore(table, records, next);
    VQMessageBoxContinueCancel(
        table.page(), questions.title,
        u"Do you want to save the changes before exporting to "_s + questions.target + u'?',
        VQMessageBoxFlagSuppressionButton, &table, [next, &table](int answer, bool isSuppressed) {
            if (answer != VQMessageBoxAnswerContinue) return;
            // Comes after the check of the answer, so a cancelled box doesn't switch the question
            // off, even with its checkbox ticked.
            savesWithoutQuestion |= isSuppressed;
            saveBefore(table, recordsToExport(table), next);
        });
}

} // namespace

bool isExportSelectionOnly() {
    return VQSettingGetBool(settings, selectionOnly, true);
}

void toggleExportSelectionOnly() {
    // A setting that was never stored counts as true, so the first toggle stores false.
    VQSettingSetBool(settings, selectionOnly, !isExportSelectionOnly());
}

Records recordsToExport(const Table& table) {
    const auto selected = isExportSelectionOnly() ? table.cells().records : Records();
    return selected.isEmpty() ? table.rows() : selected;
}

void prepareExport(Table& table, const ExportQuestions& questions, const std::function<void()>& next) {
    unsigned flags = NoColumns;
    if (questions.isAboutRows) flags |= RowMode;
    // When all rows go out anyway, a small selection needs no confirmation.
    if (!isExportSelectionOnly()) flags |= NoPrompt;
    runWithSelectionPrompt(table, questions.title, flags, [=, &table](const Columns&, int, int) {
        saveWhatIsExported(table, questions, next);
    });
}

} // namespace lorimel
