/*
 * Checks the titles of toolbar items and the buttons a group shows, using the toolbar of the
 * shared fixture.
 */
#include "appkit/Toolbar.h"

#include <QTest>
#include <QToolButton>

#include "support/ToolbarTest.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST_F(ToolbarTest, ItemsHaveTitles) {
    EXPECT_EQ(VQNSToolbarItemTitle(group, u"   "_s), u"Add   Remove"_s);
    EXPECT_EQ(VQNSToolbarItemTitle(single, u"   "_s), u"Export & Save"_s);
}

TEST_F(ToolbarTest, CommandsOfAGroupAreButtonsSideBySide) {
    window.show();
    const auto buttons = toolbar->widgetForAction(group)->findChildren<QToolButton*>();
    ASSERT_EQ(buttons.size(), 3);
    EXPECT_LT(buttons[0]->x(), buttons[2]->x());
    int removals = 0;
    QObject::connect(subitems[2], &QAction::triggered, &window, [&] { ++removals; });
    QTest::mouseClick(buttons[2], Qt::LeftButton);
    EXPECT_EQ(removals, 1);
    // The group's buttons sit inside a widget of their own, so a style set on the toolbar has to
    // be passed on to them.
    toolbar->setToolButtonStyle(Qt::ToolButtonTextOnly);
    EXPECT_EQ(buttons[2]->toolButtonStyle(), Qt::ToolButtonTextOnly);
}
