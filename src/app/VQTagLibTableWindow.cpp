/*
 * Lays out the table above its status bar and keeps the caption in step with the records. The
 * record controller's signal leads to updateCaption, while closing and activation are passed to
 * the window's controller, which decides what happens.
 */
#include "app/VQTagLibTableWindow.h"

#include <QCloseEvent>
#include <QVBoxLayout>

#include "app/VQTagLibTableWindowController.h"
#include "app/VQTagLibTableWindowDropZoneView.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "platform/AppInfo.h"
#include "text/Phrases.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// Runs while the controller is itself still being constructed, so the reference may be stored here
// but the controller must not be used yet.
VQTagLibTableWindow::VQTagLibTableWindow(VQTagLibTableWindowController& controller)
    : m_controller(controller),
      m_tableView(new VQTagLibTableView),
      m_statusbar(new VQTagLibTableWindowStatusbar(m_tableView->table(), nullptr)) {
    // Closing deletes the window and with it the controller, which makes itself a child of the
    // window.
    setAttribute(Qt::WA_DeleteOnClose);
    setContextMenuPolicy(Qt::NoContextMenu); // Qt's own one, over the menu bar, can only hide the toolbar
    auto* content = new QWidget;
    auto* layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_tableView, 1);
    layout->addWidget(m_statusbar);
    setCentralWidget(content);
    setFocusProxy(m_tableView);
    m_tableView->setDropZone(new VQTagLibTableWindowDropZoneView);
    connect(m_tableView->recordController(), &VQTagLibRecordArrayController::changed, this,
            &VQTagLibTableWindow::updateCaption);
    // The signal reports later changes only, so the first caption is set here.
    updateCaption();
}

// "Folder (3 files)"; songs from nowhere in particular are just "3 files".
void VQTagLibTableWindow::updateCaption() {
    const VQTagLibRecordArrayController& records = *m_tableView->recordController();
    const auto [summary, folder] = records.folderSummary();
    QString title = summary.isEmpty() ? QString::fromStdString(VQBaseAppInfoGetAppName()) : summary;
    if (!folder.empty()) title += " ("_L1 + countPhrase(records.unarrangedCount(), u"file"_s) + u')';
    setWindowTitle(WindowFrame::titleOf(title));
    // Like the count above, this takes in records that a filter hides.
    setWindowModified(records.isModifiedUnarranged());
}

void VQTagLibTableWindow::closeEvent(QCloseEvent* event) {
    // windowWillClose may run only after a yes, since it takes the controller out of the list of
    // open windows and can end the program.
    event->setAccepted(m_controller.windowShouldClose());
    if (event->isAccepted()) m_controller.windowWillClose();
}

bool VQTagLibTableWindow::event(QEvent* event) {
    if (event->type() == QEvent::WindowActivate) m_controller.showIntroductoryToolTips();
    return QMainWindow::event(event);
}

} // namespace lorimel
