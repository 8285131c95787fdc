/*
 * Drives the preferences dialog through its check boxes and compares what the settings then hold.
 * The fixture shows the dialog and looks it up again among the top-level widgets whenever it is
 * needed, so a test can close and reopen it without keeping an old pointer. The tests cover
 * storing, following a change made elsewhere, restoring panel and position, and room for the
 * texts.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QDir>
#include <QScreen>
#include <QTest>

#include "TestApp.h"
#include "app/VQTagLibTablePreferences.h"
#include "commands/TableSettings.h"
#include "platform/SettingsStore.h"
#include "support/Themes.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class Preferences : public testing::Test {
  protected:
    // Closes the dialog while app still exists, since members are destroyed only after this body.
    ~Preferences() override { VQTagLibTablePreferences::close(); }

    // Gives null as long as no dialog exists, so open() has to come before anything that uses the
    // result.
    static VQPreferencesDialogController* dialog() {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (auto* dialog = qobject_cast<VQPreferencesDialogController*>(widget)) return dialog;
        return nullptr;
    }
    static VQPreferencesDialogController* open() {
        VQTagLibTableAppPreferencesShow();
        runPendingEvents();
        return dialog();
    }
    // The title must equal the text of the box exactly. Otherwise the failure is recorded and null
    // comes back, which the callers follow at once.
    static QCheckBox* box(const QString& title) {
        for (auto* box : dialog()->findChildren<QCheckBox*>())
            if (box->text() == title) return box;
        ADD_FAILURE() << title.toStdString();
        return nullptr;
    }

    const TestApp app;
};

TEST_F(Preferences, ShowAndStoreEverySetting) {
    const struct {
        const char* title;
        const TableSetting<bool>& setting;
    } cases[] = {
        {"Show the find bar", VQTableSettingShowFindInterfaceInNewWindow},
        {"Fit the columns to the texts", VQTableSettingAdjustColumnWidthsAtOpening},
        {"Unlock locked files", VQTableSettingUnlockFilesAtOpening},
        {"Closing a window", VQTableSettingShowConfirmationBeforeClosingTheWindow},
        {"Removing rows", VQTableSettingShowConfirmationBeforeRemovingRows},
        {"Applying a command to a single cell", VQTableSettingShowConfirmationAboutExtendingSelection},
        {"Tags changed while opening files", VQTableSettingShowConfirmationAfterTagsUpdateAtOpening},
        {"Tags changed by a command", VQTableSettingShowConfirmationAfterTagsUpdate},
    };
    open();
    // The settings start out on, so one click turns each off. The second loop reads them again to
    // show that no later click changed an earlier one.
    for (const auto& [title, setting] : cases) {
        EXPECT_TRUE(box(QString::fromLatin1(title))->isChecked()) << title;
        box(QString::fromLatin1(title))->click();
        EXPECT_FALSE(setting()) << title;
    }
    for (const auto& [title, setting] : cases) EXPECT_FALSE(setting()) << title;

    // The flags add up as bits: the first box gives 4, and the second adds 1 to make 5.
    box(u"Remove extra spaces from tags"_s)->click();
    EXPECT_EQ(VQTableSettingPreprocessFlags(), 4);
    box(u"Fill missing tags from the names of files and folders"_s)->click();
    EXPECT_EQ(VQTableSettingPreprocessFlags(), 5);
}

TEST_F(Preferences, FollowAMessageThatIsToldNotToComeAgain) {
    Controller* window = TestApp::open({app.song(u"1.mp3"_s)});
    open()->selectControllerAtIndex(1);
    // The dialog stays open while the answer to the message switches the setting off, so the box
    // must lose its check without being shown anew. Its neighbour must keep its own.
    window->closeWindowWithPrompt();
    TestApp::answer(u"No"_s, true);
    EXPECT_FALSE(box(u"Closing a window"_s)->isChecked());
    EXPECT_TRUE(box(u"Removing rows"_s)->isChecked());
}

TEST_F(Preferences, ComeBackAsTheyWereLeft) {
    open()->goNextTab();
    dialog()->move(40, 30);
    // The position is not expected in the store right after the move, hence the wait for its key.
    EXPECT_TRUE(
        waitUntil([] { return SettingsStore::shared()->contains(u"VQPreferences Frame Top Left"_s); }));
    EXPECT_TRUE(dialog()->isVisible());
    // Escape hides the dialog but keeps it: dialog() still finds it on the next line.
    QTest::keyClick(dialog(), Qt::Key_Escape);
    EXPECT_FALSE(dialog()->isVisible());
    VQTagLibTablePreferences::close();

    EXPECT_EQ(open()->windowTitle(), u"Confirmations"_s);
    EXPECT_EQ(dialog()->pos(), QPoint(40, 30));
    // There are two panels, so going on from the second leads back to the first.
    dialog()->goNextTab();
    EXPECT_EQ(dialog()->windowTitle(), u"General"_s);

    VQTagLibTablePreferences::close();
    // A stored place far to the left of the screen must not be taken as it is, or the dialog would
    // be out of reach.
    SettingsStore::shared()->setText(u"VQPreferences Frame Top Left"_s, u"{-9000, 20}"_s);
    EXPECT_TRUE(open()->screen()->geometry().contains(dialog()->frameGeometry()));
}

// With TEST_SCREENSHOTS=folder the panels are also saved as pictures.
TEST_F(Preferences, HaveRoomForEverything) {
    for (const bool isDark : {false, true}) {
        const Theme theme(isDark);
        for (int panel = 0; panel < 2; ++panel) {
            open()->selectControllerAtIndex(panel);
            runPendingEvents();
            // Boxes of the panel not on show are skipped. A visible one narrower than its size
            // hint would have its text cut off.
            for (const auto* view : dialog()->findChildren<QCheckBox*>())
                EXPECT_TRUE(!view->isVisible() || view->width() >= view->sizeHint().width());
            const QString pictures = qEnvironmentVariable("TEST_SCREENSHOTS");
            if (!pictures.isEmpty())
                dialog()->grab().save(QDir(pictures).filePath(
                    u"preferences-%1-%2.png"_s.arg(panel).arg(isDark ? u"dark"_s : u"light"_s)));
        }
    }
}
