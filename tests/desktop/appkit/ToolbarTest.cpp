#include "appkit/Toolbar.h"

#include <gtest/gtest.h>

#include <QMainWindow>
#include <QTest>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace lorimel;

class ToolbarTest : public testing::Test {
  protected:
    ToolbarTest() {
        toolbar = window.addToolBar(u"Main"_s);
        for (const QString& label : {u"Add"_s, u""_s, u"Remove"_s}) subitems += new QAction(label, &window);
        group = new ToolbarItemGroup(u"TIAddRemoveGroup"_s, subitems, &window);
        toolbar->addAction(group);
        single = toolbar->addAction(u"Export && Save"_s);
    }

    QMainWindow window;
    QToolBar* toolbar;
    QList<QAction*> subitems;
    ToolbarItemGroup* group;
    QAction* single;
};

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
    toolbar->setToolButtonStyle(Qt::ToolButtonTextOnly);
    EXPECT_EQ(buttons[2]->toolButtonStyle(), Qt::ToolButtonTextOnly);
}
