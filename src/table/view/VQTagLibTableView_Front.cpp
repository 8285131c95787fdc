#include "commands/Cells.h"
#include "commands/Columns.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/TableFinder.h"
#include "text/Phrases.h"
#include "view/VQTagLibTableView_Private.h"

namespace lorimel {

// What other parts of the program ask the view for. All of it is done elsewhere.

using Column = VQTagLibTableColumn;

void VQTagLibTableView::postMessageWithTitle(const QString& title, const QString& shortMessage,
                                             const QString& message, int priority, unsigned flags) {
    const QString summary = flags & KeepShortMessageCase ? shortMessage : lowered(shortMessage);
    Q_EMIT d->table->report(
        {.title = title, .summary = summary, .message = message, .priority = priority, .isAnswer = false});
}

void VQTagLibTableView::browseForFilesWithWindow(QWidget* window, const PathsBlock& completion) {
    chooseFiles(window, completion);
}

void VQTagLibTableView::browseForFileWithPrompt(QWidget* window, const PanelTexts& texts,
                                                const PathsBlock& completion) {
    chooseFile(window, texts, completion);
}

void VQTagLibTableView::browseForFolderWithPrompt(QWidget* window, const PanelTexts& texts,
                                                  const std::function<void(const std::string&)>& completion) {
    chooseFolder(window, texts, completion);
}

void VQTagLibTableView::loadFiles(const std::vector<std::string>& paths) {
    openFiles(*d->table, paths);
}

void VQTagLibTableView::saveObjects(const Records& records, bool notify, const SaveCompletion& completion) {
    Q_EMIT d->table->commandBegins(); // what is being typed is an edit, too
    saveEdits(*d->table, records, notify ? Tell::Always : Tell::Failures, completion);
}

void VQTagLibTableView::saveObjectsModified(const Records& records, bool notify,
                                            const SaveCompletion& completion) {
    saveObjects(records, notify, completion);
}

Records VQTagLibTableView::selectedObjects() const {
    return d->table->cells().records;
}

VQTagLibRecordPtr VQTagLibTableView::lastSelectedObject() const {
    return d->table->records.objectAtIndexSafe(d->table->selection().current().row);
}

void VQTagLibTableView::commitToSelection(const QString& identifier, const QString& commitType,
                                          const QVariant& object) {
    changeEach(*d->table, identifier, commitType, object);
}

void VQTagLibTableView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                            unsigned flags) {
    d->tableView->performOperationAndRestoreSelection(operation, flags);
}

void VQTagLibTableView::performWithSelectionPrompt(const QString& title, unsigned flags,
                                                   const PromptedOperation& operation) {
    runWithSelectionPrompt(*d->table, title, flags, operation);
}

// ---- Columns

QStringList VQTagLibTableView::identifiersOfVisibleColumns() const {
    return identifiersOf(d->table->columns.shown());
}

QStringList VQTagLibTableView::identifiersOfVisibleSearchableColumns() const {
    return identifiersOf(d->table->columns.shown(&Column::isSearchable));
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableColumns() const {
    return identifiersOf(d->table->columns.shown(&Column::isEditable));
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableSearchableColumns() const {
    return identifiersOf(d->table->columns.shown(&Column::isEditableText));
}

QStringList VQTagLibTableView::selectionIdentifiersAmong(const QStringList& identifiers, int& startRow,
                                                         int& endRow, bool allIfSingleSelection) const {
    return identifiersOf(
        selectedAmong(*d->table, columnsNamed(identifiers), startRow, endRow, allIfSingleSelection));
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByComma(const QStringList& identifiers) const {
    return listed(titlesOf(columnsNamed(identifiers)));
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const {
    return listed(titlesOf(columnsPassing(&Column::completes)));
}

void VQTagLibTableView::showColumnsWithIdentifiers(const QStringList& identifiers, int toIndex) {
    d->table->columns.show(columnsNamed(identifiers), toIndex);
}

void VQTagLibTableView::autoSizeColumn(const QString& identifier) {
    fitColumns(*d->table, columnsNamed({identifier}), WidestValue);
}

void VQTagLibTableView::setTextFinderFilter(bool on) {
    d->table->finder->setFilter(on);
}

} // namespace lorimel
