/*
 * Adjusts file dialogs by reaching into the widgets that Qt builds for them, measured in digits
 * and lines of the dialog's font.
 */
#include "appkit/PanelLook.h"

#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QPushButton>
#include <QScreen>
#include <QSplitter>
#include <QStandardPaths>
#include <QTreeView>

using namespace Qt::StringLiterals;

namespace lorimel {

void tidy(QFileDialog& panel) {
    const int digit = panel.fontMetrics().horizontalAdvance(u'0'), line = panel.fontMetrics().height();
    // At 8 pixels a digit this is 864 wide, but at most 90% of the screen. The splitter's 21 and
    // 87 digits add up to the same 108, and the columns take 81 of the 87.
    panel.resize(QSize(108 * digit, 34 * line).boundedTo(panel.screen()->availableSize() * 0.9));
    if (auto* splitter = panel.findChild<QSplitter*>()) splitter->setSizes({21 * digit, 87 * digit});
    if (auto* list = panel.findChild<QTreeView*>(u"treeView"_s))
        for (int column = 0; const int digits : {38, 10, 13, 20}) // name, size, type and date
            list->header()->resizeSection(column++, digits * digit);
    // As in every other question of the program.
    for (auto* button : panel.findChildren<QPushButton*>()) button->setIcon({});
}

void addMusicFolder(QFileDialog& panel) {
    const QString music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    QList<QUrl> places = panel.sidebarUrls();
    const QUrl url = QUrl::fromLocalFile(music);
    // A missing folder or one already listed adds nothing.
    if (QFileInfo(music).isDir() && !places.contains(url)) panel.setSidebarUrls(places << url);
}

void showMessage(QFileDialog& panel, const QString& message) {
    auto* label = new QLabel(message);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setContentsMargins(11, 11, 11, 4);
    // A layout puts its menu bar above its content. The panel must have a layout, which a
    // desktop's own dialog lacks.
    panel.layout()->setMenuBar(label);
}

} // namespace lorimel
