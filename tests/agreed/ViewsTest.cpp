/*
 * Checks walking and searching a tree of widgets, and then whether a widget can be seen on the
 * screen. The first test needs no shown window, as it only follows parents and children. The
 * second one builds up a single scroll area step by step, so each check depends on the widgets
 * added before it.
 */
#include "agreed/Views.h"

#include <gtest/gtest.h>

#include <QPushButton>
#include <QScrollArea>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Views, AreVisitedBeforeTheirChildren) {
    QWidget view;
    view.setObjectName(u"view"_s);
    const auto add = [](const QString& name, QWidget* parent) {
        auto* child = new QWidget(parent);
        child->setObjectName(name);
        return child;
    };
    QWidget* a = add(u"A"_s, &view);
    QWidget* a1 = add(u"A1"_s, a);
    add(u"B"_s, &view);

    QStringList names;
    VQNSViewEnumerateSubviews(&view, [&](QWidget* visited, bool&) { names += visited->objectName(); });
    EXPECT_EQ(names.join(u' '), u"view A A1 B"_s);
    names.clear();
    // Setting stop ends the whole walk and not just this branch, so B is not reached.
    VQNSViewEnumerateSubviews(&view, [&](QWidget* visited, bool& stop) {
        names += visited->objectName();
        stop = visited == a1;
    });
    EXPECT_EQ(names.join(u' '), u"view A A1"_s);

    const auto any = [](QWidget*) { return true; };
    // A search downwards begins with the view itself, while a search upwards begins with its
    // parent.
    EXPECT_EQ(VQNSViewFindSubview(&view, any), &view);
    EXPECT_EQ(VQNSViewFindSuperview(a1, any), a);
    EXPECT_EQ(VQNSViewFindSuperview(&view, any), nullptr);
    EXPECT_EQ(VQNSViewTopSuperview(a1), &view);
    // A view without a parent has no top view and is not its own.
    EXPECT_EQ(VQNSViewTopSuperview(&view), nullptr);
    EXPECT_TRUE(VQNSViewIsSubviewOf(a1, &view));
    EXPECT_FALSE(VQNSViewIsSubviewOf(&view, a1));
    EXPECT_FALSE(VQNSViewIsSubviewOf(a, a));
}

TEST(Views, AreVisibleWhenTheirCentreIsSeen) {
    QScrollArea window;
    window.resize(300, 200);
    auto* page = new QWidget;
    page->resize(280, 1000);
    window.setWidget(page);
    auto* view = new QWidget(page);
    // The centre is at y = 20 + 20 = 40, within the 200 pixels of the window. The other view has
    // its centre at 820, far below.
    view->setGeometry(20, 20, 100, 40);
    auto* far = new QWidget(page);
    far->setGeometry(20, 800, 100, 40);
    // Nothing is visible before the window is shown.
    EXPECT_FALSE(VQNSViewIsVisible(view));
    window.show();
    EXPECT_TRUE(VQNSViewIsVisible(view));
    EXPECT_FALSE(VQNSViewIsVisible(far));
    // Given a rectangle, its centre decides and not that of the page: y = 50 is in sight, y = 750
    // is not.
    EXPECT_TRUE(VQNSViewIsVisible(page, QRect(0, 0, 280, 100)));
    EXPECT_FALSE(VQNSViewIsVisible(page, QRect(0, 700, 280, 100)));

    // A child over the centre belongs to the view and does not hide it.
    auto* child = new QPushButton(view);
    child->setGeometry(view->rect());
    child->show();
    EXPECT_TRUE(VQNSViewIsVisible(view));

    auto* cover = new QWidget(page);
    // This spans x 60 to 80 and y 30 to 50. It is small, but it lies over the view's centre at
    // (70, 40).
    cover->setGeometry(60, 30, 20, 20);
    cover->show();
    EXPECT_FALSE(VQNSViewIsVisible(view));
    EXPECT_FALSE(VQNSViewIsVisible(nullptr));
}
