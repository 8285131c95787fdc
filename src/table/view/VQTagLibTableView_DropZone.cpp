/*
 * Handles media dragged onto the table, and shows or hides the drop zone that lies over it. Drops
 * on the zone and drops on the table both end in openFiles, but a table cell may take a drop for
 * itself first. A drag over the table passes through enter, move and drop, and each step decides
 * anew whether it is welcome.
 */
#include <QDragEnterEvent>
#include <QDropEvent>

#include "appinfo/UsageEvents.h"
#include "appkit/MediaPasteboard.h"
#include "commands/Files.h"
#include "platform/MainQueue.h"
#include "view/CellDrop.h"
#include "view/VQTagLibTableView_Private.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// ---- The drop zone

namespace {
// Set before the table in question exists, and used up by the first setDropZone after that.
bool hideDropZoneOfNextTable = false;
}

void VQTagLibTableView::dragDropViewHideAtNextLaunch() {
    hideDropZoneOfNextTable = true;
}

void VQTagLibTableView::setDropZone(DropZoneOwner* dropZone) {
    d->dropZone = dropZone;
    // The zone becomes a child of the table, and raise puts it above the table's other children.
    dropZone->widget()->setParent(this);
    dropZone->widget()->setGeometry(rect());
    dropZone->widget()->raise();
    dropZone->setButtonAction([this] { runCommand("load"); });
    dropZone->setImportAction([this] { runCommand("loadFromMusic"); });
    dropZone->setDropAction([this](const std::vector<std::string>& paths) {
        VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
        openFiles(*d->table, paths);
    });
    // Reading the flag also clears it, so just one table starts with a hidden zone; the next goes
    // by its record count again.
    const bool hide = std::exchange(hideDropZoneOfNextTable, false);
    if (hide)
        dragDropViewHideAnimated(false);
    else
        dragDropViewUpdateAppearanceAnimated(false);
}

void VQTagLibTableView::dragDropViewUpdateAppearanceAnimated(bool animated) {
    if (d->dropZone) d->dropZone->setHidden(d->recordController->unarrangedCount() > 0, animated);
}

void VQTagLibTableView::dragDropViewHideAnimated(bool animated) {
    if (d->dropZone) d->dropZone->setHidden(true, animated);
}

bool VQTagLibTableView::dragDropViewIsVisible() const {
    // isVisible is also false while a parent is hidden, not just after setHidden.
    return d->dropZone && d->dropZone->widget()->isVisible();
}

// ---- Dropping on the table

namespace {

// Never as a move: the other program would delete its files.
void acceptCopy(QDropEvent& event) {
    event.setDropAction(Qt::CopyAction);
    event.accept();
}

} // namespace

void VQTagLibTableView::dragEnterEvent(QDragEnterEvent* event) {
    const QMimeData* data = event->mimeData();
    // Qt sends no move or drop events to a widget that leaves the enter event unaccepted, so this
    // check decides about the whole drag.
    if (!SheetRegistry::groupHasSheet(d->table->page()) &&
        (VQTagLibPasteboardMediaPathHas(data) || VQTagLibPasteboardImageHas(data)))
        acceptCopy(*event);
}

// A cell that has a use for it comes before the table.
void VQTagLibTableView::dragMoveEvent(QDragMoveEvent* event) {
    // The event counts from this widget's corner, the cells from that of the viewport.
    const QPoint position = d->tableView->viewport()->mapFrom(this, event->position().toPoint());
    if (d->tableView->cellDrop().moveTo(position, *event->mimeData()) ||
        VQTagLibPasteboardMediaPathHas(event->mimeData()))
        acceptCopy(*event);
    else
        event->ignore();
}

void VQTagLibTableView::dragLeaveEvent(QDragLeaveEvent*) {
    d->tableView->cellDrop().leave();
}

void VQTagLibTableView::dropEvent(QDropEvent* event) {
    // Asked again, because a sheet may have opened since the drag came in.
    if (SheetRegistry::groupHasSheet(d->table->page())) return;
    const QPoint position = d->tableView->viewport()->mapFrom(this, event->position().toPoint());
    if (d->tableView->cellDrop().drop(position, *event->mimeData())) return acceptCopy(*event);
    const std::vector<std::string> paths = VQTagLibPasteboardMediaPathGet(event->mimeData());
    // An image passes dragEnterEvent without any path; if no cell took it, the drop ends here
    // unaccepted.
    if (paths.empty()) return;
    acceptCopy(*event);
    VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
    // The folders are walked after the other program's drag has ended.
    MainQueue::after(this, u"drop"_s, 0, [this, paths] { openFiles(*d->table, paths); });
}

} // namespace lorimel
