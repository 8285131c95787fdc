/*
 * Brings files into the table from an open panel, from a drop zone laid over the table, and from
 * drops on the table itself. Both kinds of drop end in loadFiles, while the panel hands its paths
 * to the caller's completion. The zone's usual state follows the count of unarranged records, so a
 * table whose records are all filtered out does not count as empty.
 */
#include <QDragEnterEvent>
#include <QDropEvent>

#include "appkit/MediaPasteboard.h"
#include "appkit/Panels.h"
#include "core/UsageEvents.h"
#include "platform/MainQueue.h"
#include "platform/window/SheetRegistry.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- Choosing files
// -------------------------------------------------------------------------------------------

namespace {

// Files with tags, and what leads to them.
constexpr const char* openableExtensions[] = {
    "aif", "aiff", "aifc", "flac", "fla", "mp3",    "m4a",     "m4b",     "m4r", "m4v",
    "mp4", "mov",  "3gp",  "3g2",  "m4p", "wav",    "m3u",     "m3u8",    "pls", "xspf",
    "asx", "wpl",  "smil", "cue",  "url", "webloc", "fileloc", "desktop",
};

} // namespace

void VQTagLibTableView::browseForFilesWithWindow(QWidget* window, PathsBlock completion) {
    VQNSOpenPanel* panel = VQNSOpenPanelCreate(VQNSOpenPanel::FilesAndFolders);
    panel->setAttribute(Qt::WA_DeleteOnClose);
    panel->setAllowsMultipleSelection(true);
    QStringList extensions;
    for (const char* extension : openableExtensions) extensions.append(QString::fromLatin1(extension));
    panel->setAllowedExtensions(u"Media files and playlists"_s, extensions);
    panel->setPrompt(u"Open Files"_s);
    panel->setMessage(u"Select media files or folders to add them to the table."_s);
    SheetRegistry::attach(window, panel, [panel, completion](int code) {
        if (code != QDialog::Accepted) return;
        // Copied out here because the panel deletes itself on closing and cannot be asked once the
        // posted call runs.
        const std::vector<std::string> paths = panel->paths();
        // After the panel is gone, so that the progress of opening has the window for itself.
        if (!paths.empty()) MainQueue::post([=] { completion(paths); });
    });
}

// ---- The drop zone
// --------------------------------------------------------------------------------------------

namespace {
// Good for one table: setDropZone reads and clears it in one step, so the table after that starts
// in the usual way.
bool hideDropZoneOfNextTable = false;
}

void VQTagLibTableView::dragDropViewHideAtNextLaunch() {
    hideDropZoneOfNextTable = true;
}

void VQTagLibTableView::setDropZone(VQTagLibTableWindowDropZoneInterface* dropZone) {
    d->dropZone = dropZone;
    // Qt hides a widget when its parent is set, so the zone stays unseen until the choice at the
    // end of this method. Raising it puts it above the content view.
    dropZone->widget()->setParent(this);
    dropZone->widget()->setGeometry(rect());
    dropZone->widget()->raise();
    dropZone->setButtonAction([this] { load(this); });
    dropZone->setDropAction([this](const std::vector<std::string>& paths) {
        VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
        loadFiles(paths);
    });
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
    // Also false while the window itself is hidden, since Qt calls a widget visible only together
    // with its parents.
    return d->dropZone && d->dropZone->widget()->isVisible();
}

// ---- Dropping on the table
// ------------------------------------------------------------------------------------

void VQTagLibTableView::dragEnterEvent(QDragEnterEvent* event) {
    if (!SheetRegistry::groupHasSheet(pageWindow()) && VQTagLibPasteboardMediaPathHas(event->mimeData()))
        event->acceptProposedAction();
}

void VQTagLibTableView::dropEvent(QDropEvent* event) {
    const std::vector<std::string> paths = VQTagLibPasteboardMediaPathGet(event->mimeData());
    // The sheet is looked for again, as one may have opened between the entering of the drag and
    // the drop. Returning before the event is accepted leaves the proposed action untaken.
    if (paths.empty() || SheetRegistry::groupHasSheet(pageWindow())) return;
    event->acceptProposedAction();
    VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
    // The folders are walked after the other program's drag has ended.
    MainQueue::after(this, u"drop"_s, 0, [this, paths] { loadFiles(paths); });
}
