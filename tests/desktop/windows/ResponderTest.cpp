/*
 * Tests how Responder finds who carries out a command: the focused widget first, then the object
 * set as next after the window, then the application. The fixture sets up that chain with two
 * Commands objects, so a test sees from their counters which one was reached. The focus decides
 * the outcome, so the window must be active before a test starts.
 */
#include "windows/Responder.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QTest>

#include "support/EventLoop.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class Commands : public QObject, public CommandTarget {
    Q_OBJECT
  public:
    // No answer for an unknown name lets the search go on to the next target.
    std::optional<NamedCommand> answerCommand(const QString& name) override {
        if (name != u"copy") return std::nullopt;
        // Both functions read the object when they are called, so a later change of possible
        // counts without a new answer.
        return NamedCommand{.isPossible = [this] { return possible; }, .run = [this] { ++copies; }};
    }
    // answerCommand does not know this name, so it can only be reached as an invokable method.
    Q_INVOKABLE void rename(QObject* sender) { renamedBy = sender; }

    bool possible = true;
    int copies = 0;
    QObject* renamedBy = nullptr;
};

class ResponderTest : public testing::Test {
  protected:
    ResponderTest() {
        window = new QMainWindow;
        window->setAttribute(Qt::WA_DeleteOnClose);
        editor = new QLineEdit(u"text"_s);
        window->setCentralWidget(new QWidget);
        editor->setParent(window->centralWidget());
        Responder::setNext(window, &controller);
        Responder::setApplication(&application);
        WindowFrame::open(window);
        WindowFrame::activate(window);
        EXPECT_TRUE(waitUntil([this] { return window->isActiveWindow(); }));
    }
    // The members die after this body, so the chain must let go of them first. The window is
    // deleted on close, which needs the events to run while controller still exists.
    ~ResponderTest() override {
        Responder::setApplication(nullptr);
        window->close();
        runPendingEvents();
    }

    QMainWindow* window;
    QLineEdit* editor;
    Commands controller, application;
};

TEST_F(ResponderTest, TheFocusedEditorComesBeforeTheController) {
    editor->setFocus();
    const QString copy = u"copy"_s;
    EXPECT_EQ(Responder::target(copy), editor);
    window->menuBar()->setFocus(Qt::MenuBarFocusReason);
    EXPECT_EQ(Responder::target(copy), editor) << "the menu bar only borrows the focus";
    editor->setFocus();
    EXPECT_FALSE(Responder::isPossible(copy)); // nothing is selected in it
    editor->selectAll();
    EXPECT_TRUE(Responder::send(copy, nullptr));
    EXPECT_EQ(controller.copies, 0);

    EXPECT_EQ(Responder::target(copy, window), &controller);
    // Without a next object the search passes from the window straight to the application.
    Responder::setNext(window, nullptr);
    EXPECT_EQ(Responder::target(copy, window), &application);
    EXPECT_EQ(Responder::target(u"nobodyKnowsThis"_s), nullptr);
}

TEST_F(ResponderTest, AMenuOnlyBorrowsTheFocus) {
    editor->setFocus();
    QMenu menu;
    menu.addAction(u"Submenu"_s);
    menu.popup(window->pos());
    QTest::keyClick(&menu, Qt::Key_Down);
    ASSERT_EQ(QApplication::focusWidget(), &menu);
    EXPECT_EQ(Responder::target(u"copy"_s), editor);
}

TEST_F(ResponderTest, AShortcutIsValidatedWhenItFires) {
    // A visible focused editor would take "copy" before the controller.
    editor->hide();
    window->setFocus();
    QAction item;
    Responder::setAction(&item, u"copy"_s);
    item.setShortcut(QKeySequence(u"Ctrl+K"_s));
    window->addAction(&item);
    EXPECT_TRUE(Responder::validate(&item));

    controller.possible = false; // since the menu was last open
    QTest::keyClick(window, Qt::Key_K, Qt::ControlModifier);
    EXPECT_EQ(controller.copies, 0);
    controller.possible = true;
    QTest::keyClick(window, Qt::Key_K, Qt::ControlModifier);
    EXPECT_EQ(controller.copies, 1);

    Responder::setAction(&item, u"rename"_s);
    item.trigger();
    EXPECT_EQ(controller.renamedBy, &item);
    EXPECT_EQ(controller.copies, 1);
    // A command that nobody answers leaves the action disabled.
    Responder::setAction(&item, u"unknown"_s);
    EXPECT_FALSE(Responder::validate(&item));
    EXPECT_FALSE(item.isEnabled());
}

#include "ResponderTest.moc"
