/*
 * Asks questions through message boxes and checks the answer for the ways in which an alert can
 * end: a button, a key, a window that goes away or time that runs out. On the main thread the call
 * returns at once, and the answer comes later to the completion, which note() records together
 * with the state of the check box. A worker can ask to be held until then. Further tests cover
 * alerts that wait for one another or for the user's return, and observers that are told of
 * showing and ending.
 */
#include "msgbox/MessageBox.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QLineEdit>
#include <optional>
#include <thread>

#include "TestWindow.h"
#include "msgbox/Alert.h"
#include "msgbox/KeyboardNavigator.h"
#include "msgbox/MessageBoxObserver.h"
#include "support/FakeClock.h"
#include "support/OtherProgram.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::Pair;

class MessageBoxTest : public testing::Test {
  protected:
    // The completion keeps a pointer to the fixture, so it may run only while the test's fixture
    // exists.
    MessageBoxCompletion note() {
        return [this](int answer, bool suppressed) { answers.emplace_back(answer, suppressed); };
    }
    void click(const char* title) {
        QPushButton* button = window.button(QString::fromLatin1(title));
        ASSERT_TRUE(button) << title;
        button->click();
    }

    FakeClock clock;
    std::vector<std::pair<int, bool>> answers;
    TestWindow window;
    // The percent signs and the markup must appear as they are written; texts() is compared with
    // the same string.
    const QString title = u"Remove Rows"_s, message = u"%s 100% <b>sure</b>?"_s;
};

TEST_F(MessageBoxTest, AnswersAtOnceOnTheMainThread) {
    // The returned No is just the careful value for a question that is still open. The real
    // answer, Yes, comes through the completion.
    EXPECT_EQ(VQMessageBoxYesNo(window.page, title, message, 0, nullptr, note()), VQMessageBoxAnswerNo);
    EXPECT_EQ(window.texts(), QStringList({title, message}));
    EXPECT_TRUE(answers.empty());
    click("Yes"); // the next key finds it done
    EXPECT_FALSE(window.sheet());
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerYes, false)));
}

TEST_F(MessageBoxTest, EachButtonHasALetter) {
    VQMessageBoxSaveDontSaveCancel(window.page, title, message, nullptr, note());
    QStringList titles;
    for (const QPushButton* button : window.sheet()->findChildren<QPushButton*>()) titles += button->text();
    titles.sort();
    EXPECT_EQ(titles, QStringList({u"&Cancel"_s, u"&Don't Save"_s, u"&Save"_s}));
    // Alt with the marked letter presses the button at once; no Return is needed.
    window.press(Qt::Key_D, Qt::AltModifier);
    EXPECT_FALSE(window.sheet()) << "the next key is for the page";
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerDontSave, false)));
}

TEST_F(MessageBoxTest, AWorkerMayWaitForTheAnswer) {
    int returned = 0;
    bool ranOnWorker = false;
    std::thread waiting([&] {
        returned = VQMessageBoxYesNo(window.page, title, message, VQMessageBoxFlagWaitOffMainThread, nullptr,
                                     [&](int, bool) { ranOnWorker = !MainQueue::isMain(); });
    });
    // The alert needs the event loop of this thread, so the worker is joined after the click;
    // joining earlier would block both.
    ASSERT_TRUE(waitUntil([&] { return window.sheet(); }));
    click("No");
    waiting.join();
    EXPECT_EQ(returned, 6);
    EXPECT_TRUE(ranOnWorker);

    // Without the flag the call does not wait for an answer, so the worker can be joined before
    // the alert is even seen.
    std::thread([&] { returned = VQMessageBoxOK(window.page, title, message, 0, nullptr, note()); }).join();
    ASSERT_TRUE(waitUntil([&] { return window.sheet(); }));
    click("OK");
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerContinue, false)));
}

TEST_F(MessageBoxTest, AWindowIsDestroyedUnderTheQuestion) {
    VQMessageBoxYesNo(window.page, title, message, 0, nullptr, note());
    ASSERT_TRUE(window.sheet());
    // The question ends with its window and still gets an answer, the careful one.
    delete window.page.data();
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerNo, false)));
}

TEST_F(MessageBoxTest, AReceiverThatIsGoneHearsNothing) {
    auto receiver = std::make_unique<QObject>();
    // The first round shows that a living receiver is told. In the second it is destroyed while
    // the alert is open, and the click adds no answer.
    const auto ask = [&] { VQMessageBoxYesNo(window.page, title, message, 0, receiver.get(), note()); };
    ask();
    click("Yes");
    EXPECT_EQ(answers.size(), 1U);
    ask();
    receiver.reset();
    click("Yes");
    EXPECT_EQ(answers.size(), 1U);
}

TEST_F(MessageBoxTest, AWaitingWorkerIsReleasedWhenTheWindowGoes) {
    int returned = 0;
    std::thread waiting([&] {
        returned = VQMessageBoxContinueCancel(window.page, title, message, VQMessageBoxFlagWaitOffMainThread,
                                              nullptr, {});
    });
    ASSERT_TRUE(waitUntil([&] { return window.sheet(); }));
    // Closing the page must end the alert and free the worker, or join() would wait forever.
    window.page->close();
    waiting.join();
    EXPECT_EQ(returned, VQMessageBoxAnswerCancel);
}

TEST_F(MessageBoxTest, EveryEndHasItsAnswer) {
    const auto save = [&] { VQMessageBoxSaveDontSaveCancel(window.page, title, message, nullptr, note()); };
    const auto yesNo = [&] { VQMessageBoxYesNo(window.page, title, message, 0, nullptr, note()); };
    const auto yesNoCancel = [&] {
        VQMessageBoxYesNoCancel(window.page, title, message, 0, nullptr, note());
    };
    const auto proceed = [&] { VQMessageBoxContinueCancel(window.page, title, message, 0, nullptr, note()); };
    const auto close = [&] { VQMessageBoxClose(window.page, title, message, 0, nullptr, note()); };
    // The numbers are written out, so a change of the constants fails here. Escape gives the most
    // careful answer that the box has: 1 where there is a Cancel, 6 for Yes and No alone, and 2
    // for the single Close button.
    const struct {
        std::function<void()> ask;
        const char* button; // null for Escape
        int answer;
    } cases[] = {
        {save, "Save", 3},         {save, "Don't Save", 4},  {save, "Cancel", 1},
        {save, nullptr, 1},        {yesNo, "Yes", 5},        {yesNo, "No", 6},
        {yesNo, nullptr, 6},       {yesNoCancel, "No", 6},   {yesNoCancel, "Cancel", 1},
        {yesNoCancel, nullptr, 1}, {proceed, "Continue", 2}, {proceed, nullptr, 1},
        {close, "Close", 2},       {close, nullptr, 2},
    };
    for (const auto& [ask, button, answer] : cases) {
        // The cases share one list, and each is to bring exactly one answer.
        answers.clear();
        ask();
        if (button)
            click(button);
        else
            window.press(Qt::Key_Escape);
        EXPECT_THAT(answers, ElementsAre(Pair(answer, false))) << (button ? button : "Escape");
    }
}

TEST_F(MessageBoxTest, AnActionMayKeepTheAlertOpenAndEscapeDoesNotAskIt) {
    int asked = 0;
    MessageBoxOptions options{.title = title, .defaultButton = u"Reset"_s, .alternateButton = u"Cancel"_s};
    // The action returns whether the alert may close. The title has its letter marked by then, so
    // the comparison gives false and Return leaves the alert open.
    options.defButtonAction = [&](QPushButton* button) { return button->text() != u"&Reset"_s; };
    // Counts its calls and agrees each time. The click on Cancel makes it 1; the Escape after it
    // must leave it at 1 and report no button at all.
    options.altButtonAction = [&](QPushButton*) { return ++asked > 0; };
    VQMessageBoxRun(window.page, options, nullptr, note());
    window.press(Qt::Key_Return);
    ASSERT_TRUE(window.sheet());
    click("Cancel");
    VQMessageBoxRun(window.page, options, nullptr, note());
    window.press(Qt::Key_Escape);
    EXPECT_THAT(answers, ElementsAre(Pair(VQAlertResultAlternate, false), Pair(VQAlertResultNone, false)));
    EXPECT_EQ(asked, 1);

    options.flags = VQMessageBoxFlagNoKeyboardNavigation; // Escape is a click then
    VQMessageBoxRun(window.page, options, nullptr, note());
    window.press(Qt::Key_Escape);
    EXPECT_EQ(answers.back().first, VQAlertResultAlternate);

    options.flags = VQMessageBoxFlagIgnoreEscape;
    VQMessageBoxRun(window.page, options, nullptr, note());
    // With this flag Escape does nothing, and the alert is still there afterwards.
    window.press(Qt::Key_Escape);
    EXPECT_TRUE(window.sheet());
}

TEST_F(MessageBoxTest, ADisabledEscapeButtonDoesNotSpoilTheNextAnswer) {
    VQMessageBoxRun(window.page,
                    {.title = title,
                     .defaultButton = u"Continue"_s,
                     .alternateButton = u"Delete"_s,
                     .hideAlternateButtonSeconds = 5},
                    nullptr, note());
    // Escape belongs to a button that is disabled for five seconds, so it has no effect. It must
    // not be kept either: the later click on Continue counts as Continue.
    window.press(Qt::Key_Escape);
    ASSERT_TRUE(window.sheet());
    EXPECT_FALSE(window.button(u"Delete"_s)->isEnabled());
    clock.pass(5000);
    EXPECT_TRUE(window.button(u"Delete"_s)->isEnabled());
    click("Continue");
    EXPECT_THAT(answers, ElementsAre(Pair(VQAlertResultDefault, false)));
}

TEST_F(MessageBoxTest, ReturnCanBelongToTheCarefulButtonAndTheCheckBoxIsReported) {
    // The first flag gives Return to No instead of Yes, the second adds the check box, whose state
    // becomes the second half of the answer.
    VQMessageBoxYesNo(window.page, title, message,
                      VQMessageBoxFlagAlternateIsDefault | VQMessageBoxFlagSuppressionButton, nullptr,
                      note());
    window.sheet()->findChild<QCheckBox*>()->click();
    window.press(Qt::Key_Return);
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerNo, true)));
}

TEST_F(MessageBoxTest, ClosesByItselfWhenItsTimeIsOver) {
    // The last argument is in seconds: at 9,999 ms the alert is open, at 10,000 it ends with the
    // answer of its button.
    VQMessageBoxOK(window.page, title, message, 0, nullptr, note(), 10);
    clock.pass(9999);
    EXPECT_TRUE(window.sheet());
    clock.pass(1);
    EXPECT_THAT(answers, ElementsAre(Pair(VQMessageBoxAnswerContinue, false)));
}

TEST_F(MessageBoxTest, StandsAloneWithoutAWindowAndWaitsForAnotherAlert) {
    VQMessageBoxOK(nullptr, title, message, 0, nullptr, note());
    EXPECT_TRUE(SheetRegistry::anyOpen());
    EXPECT_FALSE(window.sheet());
    Alert* alone = nullptr;
    // Without a page there is no sheet to ask for, so the alert is looked for among the visible
    // top-level windows.
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (widget->isVisible() && qobject_cast<Alert*>(widget)) alone = static_cast<Alert*>(widget);
    ASSERT_TRUE(alone);
    EXPECT_EQ(alone->windowModality(), Qt::ApplicationModal);
    // Closing the window itself also counts as an end and brings one answer.
    alone->close();
    EXPECT_EQ(answers.size(), 1u);

    // Two alerts for one page do not overlap: the second appears when the first has been answered.
    VQMessageBoxOK(window.page, u"first"_s, message);
    VQMessageBoxOK(window.page, u"second"_s, message);
    EXPECT_EQ(window.texts()[0], u"first"_s);
    window.press(Qt::Key_Return);
    EXPECT_EQ(window.texts()[0], u"second"_s);
    // Return reaches the second alert once it is active, which may take a moment.
    EXPECT_TRUE(waitUntil([&] { return window.sheet()->isActiveWindow(); }));
    window.press(Qt::Key_Return);
}

TEST_F(MessageBoxTest, AnOutcomeWaitsForTheUserAndAQuestionDoesNot) {
    // Lasts as long as the other program is in front; optional, so that the test can end it
    // midway.
    auto letter = std::make_optional<OtherProgram>();
    VQMessageBoxOK(window.page, u"Save"_s, message, VQMessageBoxFlagOutcome, nullptr, note());
    EXPECT_FALSE(window.sheet());
    // Asked later but shown first, because a question is not held back as the outcome is.
    VQMessageBoxYesNo(window.page, u"Close Window"_s, message, 0, nullptr, note());
    ASSERT_TRUE(window.sheet());
    EXPECT_EQ(window.texts()[0], u"Close Window"_s);
    click("No");
    EXPECT_FALSE(window.sheet());
    // The user comes back, and the outcome that was held appears.
    letter.reset();
    ASSERT_TRUE(window.sheet());
    EXPECT_EQ(window.texts()[0], u"Save"_s);
    click("OK");

    letter.emplace();
    VQMessageBoxOK(window.page, u"Save"_s, message, VQMessageBoxFlagOutcome);
    // The page goes while its outcome is still held, so nothing may appear when the user returns.
    delete window.page.data();
    letter.reset();
    EXPECT_FALSE(SheetRegistry::anyOpen());
}

TEST_F(MessageBoxTest, ObserversSeeItComeAndGo) {
    // Static, as the observer captures nothing and could not reach a local list.
    static std::vector<int> events;
    int data = 0;
    const auto observer = [](int event, Alert* alert, void*) -> intptr_t {
        events.push_back(alert->isVisible() ? -event : event); // below 0: on the screen
        return 0;
    };
    // The same function with the same data is added twice but told once, which is why the list
    // below has two entries and not four.
    VQMessageBoxObserverAdd(observer, &data);
    VQMessageBoxObserverAdd(observer, &data);
    VQMessageBoxObserverAdd([](int, Alert*, void*) -> intptr_t { return 7; }, nullptr);
    VQMessageBoxObserverAdd(observer, nullptr); // never asked: the one before it answers
    VQMessageBoxOK(window.page, title, message, 0, nullptr, note());
    window.press(Qt::Key_Return);
    // The negative entry was noted while the alert was visible, the positive one when it had
    // already left the screen.
    EXPECT_THAT(events, ElementsAre(-VQMessageBoxEventAlertShown, VQMessageBoxEventAlertEnded));
    EXPECT_EQ(answers.size(), 1U);
}
