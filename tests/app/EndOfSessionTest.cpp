/*
 * Checks what happens to edits when the desktop session ends. EndOfSession::mayEnd() asks about
 * unsaved songs and tells whether the session may go on ending, and a Quit event then closes the
 * windows without asking. The tests change a title first and answer the question from a timer.
 */
#include "app/EndOfSession.h"

#include <gtest/gtest.h>

#include <QTest>
#include <QTimer>

#include "TestApp.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class LogOut : public testing::Test {
  protected:
    // While the desktop waits.
    static bool mayEnd(const QString& button) {
        // mayEnd() returns only when the question is answered, so the answer is put on a timer
        // beforehand and given by the event loop that runs meanwhile.
        QTimer::singleShot(50, qApp, [=] { TestApp::answer(button); });
        return EndOfSession::mayEnd();
    }

    const TestApp app;
};

TEST_F(LogOut, IsHeldUpByEditsAlone) {
    Controller* window = TestApp::open({app.song(u"1.mp3"_s)});
    // Called without a prepared answer, because an unchanged window must not lead to a question.
    EXPECT_TRUE(EndOfSession::mayEnd());
    TestApp::edit(window, 0, u"New"_s);
    EXPECT_FALSE(mayEnd(u"Cancel"_s));
    EXPECT_TRUE(mayEnd(u"Don't Save"_s));
    EXPECT_TRUE(window->isModified()); // somebody else may still call it off
    EXPECT_TRUE(mayEnd(u"Save"_s));
    EXPECT_FALSE(window->isModified());
}

TEST_F(LogOut, IsHeldUpByASongThatCannotBeSaved) {
    const std::string path = app.song(u"1.mp3"_s);
    Controller* window = TestApp::open({path});
    TestApp::edit(window, 0, u"New"_s);
    // The song can be read but not written, so the answer "Save" fails, the session is held up and
    // the edit is kept.
    QFile::setPermissions(QString::fromStdString(path), QFile::ReadOwner);
    EXPECT_FALSE(mayEnd(u"Save"_s));
    EXPECT_TRUE(window->isModified());
    TestApp::answer(u"OK"_s); // "1 file could not be saved."
}

TEST_F(LogOut, CountsWhatIsStillBeingTyped) {
    Controller* window = TestApp::open({app.song(u"1.mp3"_s)});
    VQTagLibTableContentView* view = window->tableView()->tableView();
    view->selectCellAtRow(0, view->columnWithIdentifier(u"title"_s), false);
    view->setFocus();
    // The key opens the cell editor, and its text is not yet in the record. It has to count as an
    // edit all the same.
    QTest::keyClick(view, Qt::Key_N);
    ASSERT_TRUE(view->editingInProgress());
    EXPECT_FALSE(mayEnd(u"Cancel"_s));
    EXPECT_TRUE(window->isModified());
}

TEST_F(LogOut, EndsTheProgramWithoutFurtherQuestions) {
    const EndOfSession endOfSession;
    // Becomes null when the window is deleted, which is how the test sees that it is gone.
    const QPointer<Controller> window = TestApp::open({app.song(u"1.mp3"_s)});
    TestApp::edit(window, 0, u"New"_s);
    // Else no later loop would begin.
    QTimer::singleShot(0, [] {
        // sendEvent() returns after the event is handled, so the windows are dealt with before
        // exit() ends the loop.
        QEvent quit(QEvent::Quit);
        QCoreApplication::sendEvent(qApp, &quit);
        QCoreApplication::exit();
    });
    QCoreApplication::exec();
    EXPECT_FALSE(window);
    EXPECT_FALSE(TestApp::alert());
}
