/*
 * Drives the preferences dialog with simple panels whose answers the tests control. Panels are
 * passed in at the start or added later; the dialog shows one of them, uses its name as window
 * title and asks it to commit before leaving it. The shown panel and the height of a resizable one
 * are remembered in the settings, so a second dialog in the same settings starts where the first
 * ended. Tests that look at sizes let pending events run first, because the layout is done in the
 * event loop.
 */
#include "agreed/PreferencesDialog.h"

#include <gtest/gtest.h>

#include <QToolButton>

#include "platform/NotificationCentre.h"
#include "support/EventLoop.h"
#include "support/PrivateSettings.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The name serves as identifier and label, so the window title tells which panel is shown. Red and
// blue images tell a plain button from a highlighted one.
class Panel : public PreferencesPanel {
  public:
    explicit Panel(const QString& name, bool isResizable = false) : name(name), isResizable(isResizable) {}

    QSize sizeHint() const override { return {300, 200}; }
    QString identifier() const override { return name; }
    QString toolbarItemLabel() const override { return name; }
    QIcon toolbarItemImage() const override { return colour(Qt::red); }
    QIcon toolbarItemHighlightedImage() const override { return colour(Qt::blue); }
    QString toolbarItemTooltip() const override { return "About "_L1 + name; }
    // While this is false the dialog may neither change panels nor close.
    bool commitEditing() override { return isRight; }
    bool hasResizableHeight() const override { return isResizable; }
    std::string getAppInfoNetworkMenuKeyword() const override { return keyword; }
    // The count is at least 1 after the increment, so the answer is true: the help was handled.
    bool handleHelpCommand(QWidget*) override { return ++helped; }

    static QPixmap colour(Qt::GlobalColor colour) {
        QPixmap pixmap(28, 28);
        pixmap.fill(colour);
        return pixmap;
    }

    const QString name;
    const bool isResizable;
    bool isRight = true;
    std::string keyword;
    int helped = 0;
};

} // namespace

class PreferencesDialogTest : public testing::Test {
  protected:
    // Keeps the settings that the dialogs write inside one test.
    const PrivateSettings settings;
};

TEST_F(PreferencesDialogTest, BeginsWithTheDefaultPanelAndThenWithTheLastOne) {
    // Index 1 starts with b; -1 and 2 lie outside the two panels and fall back to the first.
    const std::pair<int, const char*> beginnings[] = {{1, "b"}, {-1, "a"}, {2, "a"}};
    for (const auto& [index, name] : beginnings) {
        // Without fresh settings the panel remembered from the previous case would win over the
        // default index.
        const PrivateSettings fresh;
        // Each call builds a new dialog that is gone at the end of its statement. The second one
        // moves to the other panel, and the third has to start there.
        const auto begin = [&] {
            return std::make_unique<PreferencesDialog>(
                QList<VQPreferencesViewController*>{new Panel(u"a"_s), new Panel(u"b"_s)},
                PreferencesDialogOptions{.defaultIndex = index});
        };
        EXPECT_EQ(begin()->windowTitle(), QLatin1String(name)) << index;
        begin()->goNextTab();
        EXPECT_NE(begin()->windowTitle(), QLatin1String(name)) << index;
    }
}

TEST_F(PreferencesDialogTest, TakesPanelsAtAnyTimeAndTellsWhichOneIsShown) {
    PreferencesDialog dialog({});
    // With no panels there is nothing to move to, and the call must simply return.
    dialog.goNextTab();
    EXPECT_EQ(dialog.firstViewController(), nullptr);
    QStringList changes;
    NotificationCentre::add(&dialog, u"VQPreferencesDialogKey_DialogDidChange"_s, &dialog,
                            [&](const auto&) { changes += dialog.windowTitle(); });
    auto *first = new Panel(u"first"_s), *second = new Panel(u"second"_s);
    // The first panel added is shown at once, which is the first recorded change; adding the
    // second changes nothing.
    dialog.addViewController(first);
    dialog.addViewController(second);
    EXPECT_EQ(dialog.viewControllerForIdentifier(u"second"_s), second);
    EXPECT_EQ(dialog.viewControllerForIdentifier(u"third"_s), nullptr);
    dialog.goNextTab();
    // The shown panel now refuses to commit, so the dialog stays on it: no third change is
    // recorded, and closing fails.
    second->isRight = false;
    dialog.goNextTab();
    EXPECT_FALSE(dialog.closeWindow());
    EXPECT_EQ(changes, QStringList({u"first"_s, u"second"_s}));
}

TEST_F(PreferencesDialogTest, ShowsAButtonForEachPanelWithSpacesBetweenThem) {
    // A null entry is a space in the toolbar and counts in the index, so 2 means b.
    PreferencesDialog dialog({new Panel(u"a"_s), nullptr, new Panel(u"b"_s)}, {.defaultIndex = 2});
    dialog.addViewController(nullptr);
    dialog.addViewController(new Panel(u"c"_s));
    EXPECT_EQ(dialog.windowTitle(), u"b"_s);
    dialog.showWindow();
    dialog.resize(900, dialog.height());
    runPendingEvents();
    const QList<QToolButton*> buttons = dialog.findChildren<QToolButton*>();
    // Five entries, two of them spaces, give three buttons.
    ASSERT_EQ(buttons.size(), 3);
    for (QToolButton* button : buttons) {
        EXPECT_EQ(button->toolTip(), "About "_L1 + button->text());
        // The checked button takes the On image of its icon, which must be the highlighted one; b
        // alone is shown and thus blue.
        const QColor shown =
            button->icon()
                .pixmap(button->iconSize(), QIcon::Normal, button->isChecked() ? QIcon::On : QIcon::Off)
                .toImage()
                .pixelColor(5, 5);
        EXPECT_EQ(shown, button->text() == "b"_L1 ? QColor(Qt::blue) : QColor(Qt::red));
    }
    dialog.goNextTab();
    EXPECT_EQ(dialog.windowTitle(), u"c"_s) << "a space is no panel";
}

TEST_F(PreferencesDialogTest, IsAsLargeAsThePanelWasMade) {
    // Both rounds use the same settings. The first starts at the hinted height of 200, the second
    // at the 350 that the first left behind.
    for (int time = 0; time < 2; ++time) {
        PreferencesDialog dialog({new Panel(u"fixed"_s), new Panel(u"free"_s, true)});
        dialog.selectControllerAtIndex(1);
        dialog.showWindow();
        runPendingEvents();
        const VQPreferencesViewController* free = dialog.viewControllerForIdentifier(u"free"_s);
        EXPECT_EQ(free->size(), QSize(300, time == 0 ? 200 : 350));
        // Adding the difference brings the panel to 350 whatever surrounds it: 150 more in the
        // first round, none in the second. The extra 100 in width must have no effect.
        dialog.resize(dialog.width() + 100, dialog.height() + 350 - free->height());
        runPendingEvents();
        EXPECT_EQ(free->size(), QSize(300, 350)) << "only its height is free";
        dialog.selectControllerAtIndex(0);
        runPendingEvents();
        EXPECT_EQ(dialog.firstViewController()->size(), QSize(300, 200));
        // With the fixed panel shown, the dialog must not take any size but its hint.
        dialog.resize(900, 900);
        EXPECT_EQ(dialog.size(), dialog.sizeHint());
        // Coming back restores the height the panel had, not the one of the panel in between.
        dialog.selectControllerAtIndex(1);
        runPendingEvents();
        EXPECT_EQ(free->height(), 350);
    }
}

TEST_F(PreferencesDialogTest, HelpsWithTheShownPanel) {
    auto *first = new Panel(u"first"_s), *second = new Panel(u"second"_s);
    // Help goes to the shown panel, so one click reaches each of them.
    PreferencesDialog dialog({first, second}, {.hasHelpButton = true, .helpButtonCaption = u"Why?"_s});
    EXPECT_EQ(dialog.helpButton()->text(), u"Why?"_s);
    dialog.helpButton()->click();
    dialog.goNextTab();
    dialog.helpButton()->click();
    // With a keyword the link takes the third click, and the panel's own handler is not asked: its
    // count stays at 1.
    second->keyword = "main"; // links come first
    dialog.helpButton()->click();
    EXPECT_EQ(first->helped, 1);
    EXPECT_EQ(second->helped, 1);
    // Unless the options ask for it, there is no help button.
    EXPECT_EQ(PreferencesDialog({new Panel(u"a"_s)}).helpButton(), nullptr);
}
