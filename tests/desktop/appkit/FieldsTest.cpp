/*
 * Drives the text, link and search fields and the panel container with synthetic input and checks
 * what a user would notice: text, cursor shape, underline, margins and size. Each test builds its
 * own widgets. Click timing runs on a FakeClock, and results that may arrive through the event
 * loop are read after runPendingEvents.
 */
#include <gtest/gtest.h>

#include <QLabel>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>
#include <thread>

#include "appkit/PanelContainerView.h"
#include "appkit/SearchField.h"
#include "appkit/TextFields.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(MultilineField, PastesNothingFromAnEmptyClipboard) {
    // Qt declares this handler protected, so a local subclass republishes it and the test can
    // paste without the system clipboard.
    struct Field : MultilineField {
        using MultilineField::insertFromMimeData;
    } field;
    const QMimeData nothing;
    field.insertFromMimeData(&nothing);
    EXPECT_EQ(field.toPlainText(), QString());
}

TEST(MultilineField, ShiftReturnBeginsALineLikeReturn) {
    MultilineField field;
    QTest::keyClick(&field, Qt::Key_Return, Qt::ShiftModifier);
    QTest::keyClick(&field, Qt::Key_Enter, Qt::ShiftModifier | Qt::KeypadModifier);
    // Qt's own text editors answer Shift+Return with QChar::LineSeparator; two paragraph
    // separators show that both keys began a real new block.
    EXPECT_EQ(field.document()->toRawText(), QString(2, QChar::ParagraphSeparator));
}

TEST(LinkField, SendsOneClickAMomentLater) {
    FakeClock clock;
    VQNSTextFieldLink link;
    link.setStringValue(u"Import from <b>Music</b>"_s);
    const QSignalSpy clicks(&link, &VQNSTextFieldLink::clicked);
    const auto clickAfter = [&](int ms) {
        clock.pass(ms);
        QTest::mouseClick(&link, Qt::LeftButton);
    };
    // The clicks fall at 0, 500, 1300 and 2300 ms. The third comes 1300 ms after the first but
    // only 800 ms after the ignored second, so an ignored click starts the wait again. The fourth
    // has 1000 ms of quiet before it and counts.
    clickAfter(0);
    EXPECT_EQ(clicks.count(), 0);
    clickAfter(500); // too soon, and so is the next
    clickAfter(800);
    EXPECT_EQ(clicks.count(), 1);
    clickAfter(1000);
    clock.pass(200);
    EXPECT_EQ(clicks.count(), 2);

    // Each switch is tried while the other one is on. The last 200 ms give a delayed signal time
    // to show up, or the unchanged count would prove little.
    link.setHyperLinkEnabled(false);
    clickAfter(2000);
    link.setHyperLinkEnabled(true);
    link.setEnabled(false);
    clickAfter(2000);
    clock.pass(200);
    EXPECT_EQ(clicks.count(), 2);
}

TEST(LinkField, LooksLikeOneWhileItWorks) {
    VQNSTextFieldLink link;
    const auto looksLikeLink = [&] { return link.font().underline(); };
    const auto pointer = [&] { return link.cursor().shape(); };
    EXPECT_EQ(pointer(), Qt::ArrowCursor); // nothing to click on
    std::thread([&] { link.setStringValue(u"Hints"_s); }).join();
    runPendingEvents();
    EXPECT_EQ(link.stringValue(), u"Hints"_s);
    EXPECT_EQ(pointer(), Qt::PointingHandCursor);
    EXPECT_TRUE(looksLikeLink());
    link.setEnabled(false);
    EXPECT_EQ(pointer(), Qt::ArrowCursor);
    EXPECT_FALSE(looksLikeLink());
    link.setEnabled(true);
    EXPECT_TRUE(looksLikeLink());

    link.setHyperLinkEnabledOnMouseOverOnly(true);
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&link, &leave);
    EXPECT_FALSE(looksLikeLink());
    QEnterEvent enter({1, 1}, {1, 1}, {1, 1});
    QApplication::sendEvent(&link, &enter);
    EXPECT_TRUE(looksLikeLink());
}

TEST(SearchField, TheLastEventShowsOrHidesTheLabel) {
    VQNSSearchFieldWithLabel field;
    field.resize(200, 26);
    auto* label = field.findChild<QLabel*>();
    field.setRightLabelText(u"12"_s);
    EXPECT_FALSE(label->isHidden());
    EXPECT_GE(field.textMargins().right(), label->width()); // typed text ends before it
    EXPECT_LT(label->geometry().right(), 190);
    // The field still holds "12" as label text while clear() hides the label, and new text brings
    // it back. An empty label text hides it even though "b" is still typed.
    field.setText(u"a"_s);
    field.clear();
    EXPECT_TRUE(label->isHidden());
    EXPECT_EQ(field.textMargins().right(), 0);
    field.setText(u"b"_s);
    EXPECT_FALSE(label->isHidden());
    field.setRightLabelText({});
    EXPECT_TRUE(label->isHidden());
}

TEST(PanelContainer, IsAsHighAsItsPanel) {
    QWidget window;
    window.resize(900, 300);
    auto* layout = new QVBoxLayout(&window);
    layout->setContentsMargins(0, 0, 0, 0);
    auto* container = new VQNSPanelContainerView;
    layout->addWidget(container);
    // The stretching neighbour takes the spare height; without it the layout could give the
    // container more than its panel needs.
    layout->addWidget(new QWidget, 1);
    window.show();
    const auto makePanel = [](int height) {
        auto* panel = new QWidget;
        panel->setFixedHeight(height);
        return panel;
    };
    const auto height = [&] {
        runPendingEvents();
        return container->height();
    };
    EXPECT_EQ(height(), 0);
    QWidget* find = makePanel(26);
    container->setCurrentPanel(find);
    EXPECT_EQ(height(), 26);
    EXPECT_EQ(find->geometry(), QRect(0, 0, 900, 26));
    container->setCurrentPanel(makePanel(52));
    EXPECT_EQ(height(), 52);
    EXPECT_FALSE(find->isVisible());
    window.resize(700, 300);
    // The replaced panel was hidden and not deleted, so it can return. The window shrank
    // meanwhile, and the panel must take the new width of 700.
    container->setCurrentPanel(find);
    EXPECT_EQ(height(), 26);
    EXPECT_EQ(find->width(), 700);
    container->setCurrentPanel(nullptr);
    EXPECT_EQ(height(), 0);
}
