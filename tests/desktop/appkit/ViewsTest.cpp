/*
 * Checks that texts are shown literally and cut to a bearable length, and that a simulated right
 * click lands in the middle of the visible part of a view.
 */
#include "appkit/Views.h"

#include <gtest/gtest.h>

#include <QHeaderView>
#include <QStandardItemModel>
#include <QTableView>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Views, ShowTextsAsTheyAreAndNotMoreThanAnybodyReads) {
    EXPECT_TRUE(plainToolTip(u"<img src=x>"_s).contains("&lt;img"_L1));
    EXPECT_EQ(plainToolTip({}), QString());
    EXPECT_EQ(shownText(u"A & B\n"_s), u"A & B\n"_s);
    // One family takes 8 UTF-16 units, so the whole text has 8000. The cut must fall between two
    // families, not inside a joined one.
    const QString family = u"👨‍👩‍👧"_s, shown = shownText(family.repeated(1'000));
    EXPECT_LT(shown.size(), 2'100);
    EXPECT_TRUE(shown.endsWith(family + u'…')); // cut between characters
}

TEST(Views, ARightClickOpensTheMenuAtTheCentreOfWhatIsSeen) {
    QWidget window;
    window.resize(300, 200);
    QTableView table(&window);
    QStandardItemModel model(1, 5);
    table.setModel(&model);
    table.setGeometry(50, 40, 400, 100); // beyond the right edge of the window
    QPoint menuPosition;
    QHeaderView* header = table.horizontalHeader();
    header->setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(header, &QWidget::customContextMenuRequested, &window,
                     [&](const QPoint& position) { menuPosition = header->mapTo(&window, position); });
    EXPECT_FALSE(VQNSViewSendMouseEvent(header, MouseRightDown, MouseRightUp));
    window.show();
    EXPECT_TRUE(VQNSViewSendMouseEvent(header, MouseRightDown, MouseRightUp));
    const int left = header->mapTo(&window, QPoint()).x();
    // The table reaches from 50 to 450 but the window ends at 300, so the click belongs near 175
    // and not near 250.
    EXPECT_NEAR(menuPosition.x(), (left + window.width()) / 2, 2);
    EXPECT_NEAR(menuPosition.y(), 40 + header->height() / 2, 2);
}
