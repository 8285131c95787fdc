/*
 * Takes an export through the questions that come before it: first the selection prompt, then the
 * offer to save edits, then the saving itself. The export is passed along as next and runs only at
 * the end of that path; a cancel or an unfinished save drops it. Which records are meant depends
 * on a stored setting that is read anew at each step.
 */
#include "commands/ExportSteps.h"

#include <QPointer>
#include <algorithm>

#include "commands/Files.h"
#include "commands/SelectionPrompt.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The music export reads the same setting through its own copies of these two strings, so they
// have to change together.
constexpr char settings[] = "VQTagLibTableExportSetting", selectionOnly[] = "VQTagLibTableIsSelectionOnly";

void save(Table& table, const std::function<void()>& next) {
    saveEdits(table, recordsToExport(table), Tell::Always, [next](bool isDone) {
        if (isDone) next();
    });
}

void offerToSave(Table& table, const ExportQuestions& questions, const std::function<void()>& next) {
    static bool savesWithoutQuestion = false; // until the program ends
    const auto records = recordsToExport(table);
    // Nothing to save means nothing to ask; an empty list of records passes here as well.
    if (std::ranges::none_of(records, [](const auto& record) { return record->isModified(); })) return next();
    if (savesWithoutQuestion) return save(table, next);
    VQMessageBoxContinueCancel(
        table.page(), questions.title,
        u"Do you want to save the changes before exporting to "_s + questions.target + u'?',
        VQMessageBoxFlagSuppressionButton, [next, table = QPointer(&table)](int answer, bool isSuppressed) {
            // The table may be gone by the time the box is answered, hence the guarded pointer.
            if (!table || answer != VQMessageBoxAnswerContinue) return;
            // Reached only after Continue, so ticking the box and then cancelling does not switch
            // the question off.
            savesWithoutQuestion |= isSuppressed;
            save(*table, next);
        });
}

} // namespace

bool isExportSelectionOnly() {
    return VQSettingGetBool(settings, selectionOnly, true);
}

void toggleExportSelectionOnly() {
    VQSettingSetBool(settings, selectionOnly, !isExportSelectionOnly());
}

// An empty selection falls back to all rows in their shown order, even when only the selection is
// wanted.
Records recordsToExport(const Table& table) {
    const auto selected = isExportSelectionOnly() ? table.cells().records : Records();
    return selected.isEmpty() ? table.records.arrangedObjects() : selected;
}

void prepareExport(Table& table, const ExportQuestions& questions, const std::function<void()>& next) {
    unsigned flags = NoReport | NoColumns;
    if (questions.isAboutRows) flags |= RowMode;
    // When all rows are exported the selection does not matter, so there is nothing to prompt for.
    if (!isExportSelectionOnly()) flags |= NoPrompt;
    runWithSelectionPrompt(
        table, questions.title, flags,
        [=, &table](const QStringList&, int, int, const auto&) { offerToSave(table, questions, next); });
}

} // namespace lorimel
