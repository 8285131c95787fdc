#include "commands/ExportSteps.h"

#include <QPointer>
#include <algorithm>

#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "table/VQTagLibTableView.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char settings[] = "VQTagLibTableExportSetting", selectionOnly[] = "VQTagLibTableIsSelectionOnly";

using View = QPointer<VQTagLibTableView>;

void save(const View& view, const std::function<void()>& next) {
    view->saveObjectsModified(recordsToExport(view->table()), true, [view, next](bool isSaved) {
        if (view && isSaved) next();
    });
}

void offerToSave(const View& view, const ExportQuestions& questions, const std::function<void()>& next) {
    static bool savesWithoutQuestion = false; // until the program ends
    const auto records = recordsToExport(view->table());
    if (std::ranges::none_of(records, [](const auto& record) { return record->isModified(); })) return next();
    if (savesWithoutQuestion) return save(view, next);
    VQMessageBoxContinueCancel(
        view->table().page(), questions.title,
        u"Do you want to save the changes before exporting to "_s + questions.target + u'?',
        VQMessageBoxFlagSuppressionButton, [=](int answer, bool isSuppressed) {
            if (!view || answer != VQMessageBoxAnswerContinue) return;
            savesWithoutQuestion |= isSuppressed;
            save(view, next);
        });
}

} // namespace

bool isExportSelectionOnly() {
    return VQSettingGetBool(settings, selectionOnly, true);
}

void toggleExportSelectionOnly() {
    VQSettingSetBool(settings, selectionOnly, !isExportSelectionOnly());
}

QList<VQTagLibRecordPtr> recordsToExport(const Table& table) {
    const auto selected = isExportSelectionOnly() ? table.cells().records : QList<VQTagLibRecordPtr>();
    return selected.isEmpty() ? table.records.arrangedObjects() : selected;
}

void prepareExport(Table& table, const ExportQuestions& questions, const std::function<void()>& next) {
    const View view = qobject_cast<VQTagLibTableView*>(table.parent());
    using Flags = VQTagLibTableView::PromptFlags;
    unsigned flags = Flags::NoReport | Flags::NoColumns;
    if (questions.isAboutRows) flags |= Flags::RowMode;
    if (!isExportSelectionOnly()) flags |= Flags::NoPrompt;
    view->performWithSelectionPrompt(questions.title, flags, [=](const QStringList&, int, int, const auto&) {
        if (view) offerToSave(view, questions, next);
    });
}

} // namespace lorimel
