/*
 * Builds a main window with a toolbar that holds one group item and one plain action, and hands
 * the pieces to derived tests; the window is the parent of the subitems.
 */
#pragma once

#include <gtest/gtest.h>

#include <QMainWindow>

#include "appkit/Toolbar.h"

namespace lorimel {

// A toolbar with a group of three commands and a single one.
class ToolbarTest : public testing::Test {
  protected:
    ToolbarTest() {
        using namespace Qt::StringLiterals;
        toolbar = window.addToolBar(u"Main"_s);
        for (const QString& label : {u"Add"_s, u""_s, u"Remove"_s}) subitems += new QAction(label, &window);
        group = new ToolbarItemGroup(u"TIAddRemoveGroup"_s, subitems, &window);
        toolbar->addAction(group);
        // The doubled ampersand stands for a visible one; a single one would mark a shortcut
        // letter.
        single = toolbar->addAction(u"Export && Save"_s);
        single->setObjectName(u"TIExport"_s);
    }

    QMainWindow window;
    QToolBar* toolbar;
    QList<QAction*> subitems;
    ToolbarItemGroup* group;
    QAction* single;
};

} // namespace lorimel
