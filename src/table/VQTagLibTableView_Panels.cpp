/*
 * Gets paths from the user, through an open panel or a drop, and passes them on. The browse
 * functions each prepare a panel and share openPanel, which attaches it to the window as a sheet
 * and delivers the chosen paths. The drop zone covers the table and leads its button, import and
 * drop to commands and to loadFiles; a drop on the table itself ends in loadFiles too.
 */
#include <QDragEnterEvent>
#include <QDropEvent>
#include <QFile>

#include "appkit/MediaPasteboard.h"
#include "appkit/Panels.h"
#include "core/UsageEvents.h"
#include "platform/MainQueue.h"
#include "table/VQTagLibTableView_Private.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

// ---- Choosing files

namespace {

// Files with tags, and what leads to them.
constexpr const char* openableExtensions[] = {
    "aif", "aiff", "aifc", "flac", "fla", "mp3",    "m4a",     "m4b",     "m4r", "m4v",
    "mp4", "mov",  "3gp",  "3g2",  "m4p", "wav",    "m3u",     "m3u8",    "pls", "xspf",
    "asx", "wpl",  "smil", "cue",  "url", "webloc", "fileloc", "desktop",
};

// The paths are empty when nothing was chosen. They come when the panel is gone, so that whatever follows has
// the window for itself.
void openPanel(QWidget* window, VQNSOpenPanel* panel, const VQTagLibTableView::PanelTexts& texts,
               const VQTagLibTableView::PathsBlock& completion) {
    panel->setPrompt(texts.prompt);
    panel->setMessage(texts.message);
    // An empty directory leaves the panel to begin where it would by itself.
    if (!texts.directory.empty()) panel->setDirectory(QFile::decodeName(texts.directory.c_str()));
    SheetRegistry::attach(window, panel, [panel, completion](int code) {
        // The paths are copied out of the panel now, because the posted block runs later and must
        // not depend on the panel still being there.
        const auto paths = code == QDialog::Accepted ? panel->paths() : std::vector<std::string>();
        MainQueue::post([=] { completion(paths); });
    });
}

} // namespace

void VQTagLibTableView::browseForFilesWithWindow(QWidget* window, PathsBlock completion) {
    VQNSOpenPanel* panel = VQNSOpenPanelCreate(VQNSOpenPanel::FilesAndFolders);
    QStringList extensions;
    for (const char* extension : openableExtensions) extensions.append(QString::fromLatin1(extension));
    panel->setAllowedExtensions(u"Media files and playlists"_s, extensions);
    // Giving up ends in the block below without a call to the completion, whereas
    // browseForFileWithPrompt passes the empty list on.
    openPanel(window, panel,
              {u"Open Files"_s, u"Select media files or folders to add them to the table."_s, {}},
              [completion = std::move(completion)](const std::vector<std::string>& paths) {
                  if (!paths.empty()) completion(paths);
              });
}

void VQTagLibTableView::browseForFileWithPrompt(QWidget* window, const PanelTexts& texts,
                                                PathsBlock completion) {
    VQNSOpenPanel* panel = VQNSOpenPanelCreate(VQNSOpenPanel::Files);
    panel->setAllowsMultipleSelection(false);
    openPanel(window, panel, texts, completion);
}

void VQTagLibTableView::browseForFolderWithPrompt(QWidget* window, const PanelTexts& texts,
                                                  std::function<void(const std::string&)> completion) {
    openPanel(window, VQNSOpenPanelCreate(VQNSOpenPanel::Folders), texts,
              [completion = std::move(completion)](const std::vector<std::string>& paths) {
                  if (!paths.empty()) completion(paths.front());
              });
}

// ---- The drop zone

namespace {
// One flag for all tables of the process. It has to be set before the table gets its drop zone;
// the next setDropZone uses it up.
bool hideDropZoneOfNextTable = false;
}

void VQTagLibTableView::dragDropViewHideAtNextLaunch() {
    hideDropZoneOfNextTable = true;
}

void VQTagLibTableView::setDropZone(VQTagLibTableWindowDropZoneInterface* dropZone) {
    // Needs a drop zone that is not null. Its widget becomes a child of the table, takes the
    // table's whole rectangle and is raised above its siblings.
    d->dropZone = dropZone;
    dropZone->widget()->setParent(this);
    dropZone->widget()->setGeometry(rect());
    dropZone->widget()->raise();
    dropZone->setButtonAction([this] { load(this); });
    dropZone->setImportAction([this] {
        if (isCommandPossible(u"loadFromMusic"_s)) runCommand(u"loadFromMusic"_s, this);
    });
    dropZone->setDropAction([this](const std::vector<std::string>& paths) {
        VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
        loadFiles(paths);
    });
    // Reading the flag also clears it, so just one table starts without the drop zone. Neither
    // case is animated.
    const bool hide = std::exchange(hideDropZoneOfNextTable, false);
    if (hide)
        dragDropViewHideAnimated(false);
    else
        dragDropViewUpdateAppearanceAnimated(false);
}

void VQTagLibTableView::dragDropViewUpdateAppearanceAnimated(bool animated) {
    // Counts unarranged records, so a filter that leaves no rows does not bring the drop zone up
    // over a table that has records.
    if (d->dropZone) d->dropZone->setHidden(d->recordController->unarrangedCount() > 0, animated);
}

void VQTagLibTableView::dragDropViewHideAnimated(bool animated) {
    if (d->dropZone) d->dropZone->setHidden(true, animated);
}

bool VQTagLibTableView::dragDropViewIsVisible() const {
    // QWidget::isVisible is also false while the window is not shown, so this tells what is
    // visible, not what setHidden was last given.
    return d->dropZone && d->dropZone->widget()->isVisible();
}

// ---- Dropping on the table

void VQTagLibTableView::dragEnterEvent(QDragEnterEvent* event) {
    // Without acceptance here Qt sends no drop event for the drag, so an open sheet in the window
    // group keeps files out from the start.
    if (!SheetRegistry::groupHasSheet(pageWindow()) && VQTagLibPasteboardMediaPathHas(event->mimeData()))
        event->acceptProposedAction();
}

void VQTagLibTableView::dropEvent(QDropEvent* event) {
    // Read into plain strings at once, since the event's mime data cannot be relied on when the
    // queued load runs.
    const std::vector<std::string> paths = VQTagLibPasteboardMediaPathGet(event->mimeData());
    // The sheet is checked again because one may have opened after the drag entered.
    if (paths.empty() || SheetRegistry::groupHasSheet(pageWindow())) return;
    event->acceptProposedAction();
    VQUsageEventRecord("ae_lr_menu_file_open_drag_drop");
    // The folders are walked after the other program's drag has ended.
    MainQueue::after(this, u"drop"_s, 0, [this, paths] { loadFiles(paths); });
}
