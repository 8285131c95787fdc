#include "agreed/Toolbar.h"

#include <gtest/gtest.h>

#include <QMainWindow>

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
        single->setObjectName(u"TIExport"_s);
    }

    QMainWindow window;
    QToolBar* toolbar;
    QList<QAction*> subitems;
    ToolbarItemGroup* group;
    QAction* single;
};

TEST_F(ToolbarTest, ItemsAreFoundByTheirNames) {
    EXPECT_EQ(VQNSToolbarFindItemWithIdentifier(u"tiexport"_s, toolbar), single);
    EXPECT_EQ(VQNSToolbarFindItemWithIdentifier(u"TIHelp"_s, toolbar), nullptr);
}

TEST_F(ToolbarTest, AGroupIsEnabledWhileAnyOfItsCommandsIs) {
    EXPECT_FALSE(VQNSToolbarEnableItem(group, false));
    EXPECT_TRUE(VQNSToolbarEnableItem(group, true, 2));
    EXPECT_FALSE(subitems[0]->isEnabled());
    EXPECT_TRUE(VQNSToolbarItemIsEnabled(group));
    EXPECT_FALSE(VQNSToolbarEnableItem(group, false, 2));
    EXPECT_TRUE(VQNSToolbarEnableItem(group, true, 99)); // all of them
    EXPECT_TRUE(subitems[0]->isEnabled());
    EXPECT_FALSE(VQNSToolbarEnableItem(single, false));
    EXPECT_FALSE(VQNSToolbarItemIsEnabled(nullptr));
}
