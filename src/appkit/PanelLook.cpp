/*
 * Adjusts Qt's file dialogs: a larger size, the music folder in the sidebar and a message at the
 * top. Inner widgets are looked up by type or name, and those not found are left alone.
 */
#include "appkit/PanelLook.h"

#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QScreen>
#include <QSplitter>
#include <QStandardPaths>
#include <QTreeView>

using namespace Qt::StringLiterals;

namespace lorimel {

void makeRoomy(QFileDialog& panel) {
    // On an 800 by 600 screen area the limit is 720 by 540.
    panel.resize(QSize(860, 540).boundedTo(panel.screen()->availableSize() * 0.9));
    if (auto* splitter = panel.findChild<QSplitter*>()) splitter->setSizes({170, 690});
    if (auto* list = panel.findChild<QTreeView*>(u"treeView"_s)) {
        list->header()->resizeSection(0, 360);
        list->header()->resizeSection(3, 150);
    }
}

void addMusicFolder(QFileDialog& panel) {
    const QString music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    QList<QUrl> places = panel.sidebarUrls();
    const QUrl url = QUrl::fromLocalFile(music);
    // A music folder that is missing or already listed is not added.
    if (QFileInfo(music).isDir() && !places.contains(url)) panel.setSidebarUrls(places << url);
}

void showMessage(QFileDialog& panel, const QString& message) {
    auto* label = new QLabel(message);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setContentsMargins(11, 11, 11, 4);
    // Needs a dialog built from Qt's own widgets, as others have no layout.
    panel.layout()->setMenuBar(label);
}

} // namespace lorimel
