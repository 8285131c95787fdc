/*
 * Answers calls from outside the view by handing them to the commands, the table's selection or
 * the content view. It keeps no state of its own.
 */
#include "commands/Columns.h"
#include "text/Phrases.h"
#include "view/VQTagLibTableView_Private.h"

namespace lorimel {

// What other parts of the program ask the view for. All of it is done elsewhere.

using Column = VQTagLibTableColumn;

void VQTagLibTableView::loadFiles(const std::vector<std::string>& paths) {
    openFiles(*d->table, paths);
}

// notify chooses between Tell::Always and Tell::Failures; it does not affect what is saved.
void VQTagLibTableView::saveObjects(const Records& records, bool notify, const SaveCompletion& completion) {
    saveEdits(*d->table, records, notify ? Tell::Always : Tell::Failures, completion);
}

// The records are passed on as they come: nothing here sorts out the unchanged ones.
void VQTagLibTableView::saveObjectsModified(const Records& records, bool notify,
                                            const SaveCompletion& completion) {
    saveObjects(records, notify, completion);
}

Records VQTagLibTableView::selectedObjects() const {
    return d->table->cells().records;
}

VQTagLibRecordPtr VQTagLibTableView::lastSelectedObject() const {
    // Goes by the row of the selection's current(), which may be no valid index, hence the safe
    // lookup.
    return d->table->records.objectAtIndexSafe(d->table->selection().current().row);
}

void VQTagLibTableView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                            unsigned flags) {
    d->tableView->performOperationAndRestoreSelection(operation, flags);
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const {
    return listed(titlesOf(columnsPassing(&Column::completes)));
}

} // namespace lorimel
