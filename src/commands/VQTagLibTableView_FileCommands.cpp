/*
 * Carries out the file commands: open, reload, save, strip tags and show in Finder. Each records a
 * usage event first; reloading and saving then work on the arranged objects, while stripping and
 * showing work on the selected ones. Where a question or a file dialog comes first, the work
 * continues in a callback that holds the table through a QPointer and does nothing if the table is
 * gone.
 */
#include "commands/CountTexts.h"
#include "commands/RevealFiles.h"
#include "core/Path.h"
#include "core/UsageEvents.h"
#include "msgbox/MessageBox.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

void VQTagLibTableView::load(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_open");
    // The table may be destroyed while the user is still choosing files, so the callback checks
    // its QPointer before loading.
    browseForFilesWithWindow(pageWindow(), [self = QPointer(this)](const std::vector<std::string>& paths) {
        if (self) self->loadFiles(paths);
    });
}

void VQTagLibTableView::reload(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_reload");
    // Editing ends before the check for modified records, so that the check does not run with a
    // cell editor still open.
    d->tableView->endEditing();
    if (!d->recordController->isModifiedArranged()) {
        reloadArrangedObjects();
        return;
    }
    VQMessageBoxSaveDontSaveCancel(
        pageWindow(), u"Reload"_s,
        u"Do you want to save the changes?\nYour changes will be lost if you don't save them."_s,
        [self = QPointer(this)](int answer, bool) {
            if (!self) return;
            if (answer == VQMessageBoxAnswerDontSave) self->reloadArrangedObjects();
            if (answer != VQMessageBoxAnswerSave) return;
            // Reloading waits for the save and happens only if it succeeds, because it would
            // otherwise discard changes that never reached the files. The pointer is checked
            // again, as the table can vanish during the save too. A cancelled question matches
            // neither answer and changes nothing.
            self->saveObjectsModified(self->d->recordController->arrangedObjects(), true,
                                      [self](bool success) {
                                          if (self && success) self->reloadArrangedObjects();
                                      });
        });
}

void VQTagLibTableView::save(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_save");
    saveObjectsModified(d->recordController->arrangedObjects(), true, {});
}

void VQTagLibTableView::saveForce(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_save_force");
    saveObjectsForce(d->recordController->arrangedObjects(), true, {});
}

// The file name when it is about one file.
QString VQTagLibTableView::fileNameOfOnly(const Records& records) {
    // An empty result tells the callers to word their question with a count instead of a name.
    if (records.size() != 1) return {};
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(records.first()->path()));
}

void VQTagLibTableView::stripTagsOfSelectedRows(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_strip_tags");
    d->tableView->endEditing();
    const Records records = selectedObjects();
    if (records.isEmpty()) return;
    const int count = int(records.size());
    const QString name = fileNameOfOnly(records);
    const QString title =
        u"Are you sure you want to strip all tags from the selected file%1?"_s.arg(s(count));
    const QString what = name.isEmpty() ? u"%1 selected file%2"_s.arg(QString::number(count), s(count))
                                        : u"the file '%1'"_s.arg(name);
    const QString message =
        "All tags will be entirely removed from "_L1 + what + ".\n\nThis operation cannot be reverted."_L1;
    // The records themselves are kept, not their rows: the table may be sorted meanwhile.
    VQMessageBoxYesNo(pageWindow(), title, message, VQMessageBoxFlagAlternateIsDefault,
                      [self = QPointer(this), records](int answer, bool) {
                          if (self && answer == VQMessageBoxAnswerYes)
                              self->saveObjectsWithStrippingTags(self->stillInTable(records), true, {});
                      });
}

// Filters its own copy, so the caller's list stays whole and the order is kept. If three records
// were confirmed and one has since left the table, the other two are returned.
VQTagLibTableView::Records VQTagLibTableView::stillInTable(Records records) const {
    records.removeIf([this](const VQTagLibRecordPtr& record) {
        return d->recordController->indexOfObject(record.get()) < 0;
    });
    return records;
}

void VQTagLibTableView::showFileInFinder(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_show_in_finder");
    std::vector<std::string> paths;
    const Records records = selectedObjects();
    for (const VQTagLibRecordPtr& record : records) paths.push_back(record->path());
    VQNSWorkspaceRevealFiles(paths, lastSelectedObjectFilePath());
}
