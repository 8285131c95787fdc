/*
 * Shows progress boxes, alerts and popovers with short, long and unbroken texts, once in each
 * theme, and checks that their visible parts have enough room. check() is the common step: it lets
 * pending events run, measures the children against the window and saves a picture if a folder is
 * given. Answers play no part here; an alert is dismissed with Escape so that the next one can
 * take its place on the page.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QDir>
#include <QFormLayout>
#include <QLineEdit>
#include <QPainter>
#include <QStyleFactory>
#include <QToolButton>

#include "TestWindow.h"
#include "msgbox/MessageBox.h"
#include "msgbox/PopoverMessage.h"
#include "msgbox/ProgressBox.h"
#include "support/Themes.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Draws two joined notes on a rounded tile. The stems end flush with the right edges of the heads,
// 114 + 12 = 70 + 56 = 126 and 194 + 12 = 150 + 56 = 206, and the slanted beam starts at their
// tops, 66 and 50. Moving one of the parts means moving the others.
QIcon noteIcon() {
    QPixmap pixmap(256, 256);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    // Without a pen the shapes have no outline, so they cover just the area that their numbers
    // give.
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x2f, 0x80, 0xed));
    painter.drawRoundedRect(8, 8, 240, 240, 54, 54);
    painter.setBrush(Qt::white);
    painter.drawEllipse(70, 150, 56, 44);
    painter.drawEllipse(150, 134, 56, 44);
    painter.drawRect(114, 66, 12, 106);
    painter.drawRect(194, 50, 12, 106);
    painter.drawPolygon(QPolygon({{114, 66}, {206, 50}, {206, 78}, {114, 94}}));
    return pixmap;
}

} // namespace

// Every control has the room it asks for. With TEST_SCREENSHOTS=folder the windows are also saved as
// pictures.
class AppearanceTest : public testing::TestWithParam<bool> {
  protected:
    AppearanceTest() { QApplication::setWindowIcon(noteIcon()); }
    // The icon belongs to the application, not to the fixture, and would otherwise stay for later
    // tests.
    ~AppearanceTest() override { QApplication::setWindowIcon({}); }

    // Returns nothing because ASSERT_TRUE leaves the function with a plain return. A missing
    // window ends just this check, and the test goes on.
    static void check(QWidget* window, const char* name) {
        ASSERT_TRUE(window);
        runPendingEvents();
        for (const QWidget* view : window->findChildren<QWidget*>()) {
            // Hidden children are passed over, as their geometry says nothing about what is on the
            // screen.
            if (!view->isVisible()) continue;
            // Children may be nested, so their corner is translated into coordinates of the window
            // before the two are compared.
            const QRect place(view->mapTo(window, QPoint()), view->size());
            EXPECT_TRUE(window->rect().contains(place)) << name << ' ' << view->metaObject()->className();
            if (const auto* label = qobject_cast<const QLabel*>(view)) {
                // A label lower than one line of its font would show cut letters, even if it lies
                // within the window.
                EXPECT_GE(label->height(), label->fontMetrics().height())
                    << name << ' ' << label->text().toStdString();
            }
        }
        const QString folder = qEnvironmentVariable("TEST_SCREENSHOTS");
        if (folder.isEmpty()) return;
        // The theme is part of the name, as in "progress-dark.png", so the second run does not
        // overwrite the pictures of the first.
        const QString file = QString::fromLatin1(name) + (GetParam() ? "-dark"_L1 : "-light"_L1) + ".png"_L1;
        EXPECT_TRUE(window->grab().save(QDir(folder).filePath(file)));
    }

    // A member, so the theme is in place before a test makes its window and lasts until the
    // fixture goes.
    const Theme theme{GetParam()};
};

// Bool() gives false and true, which stand for light and dark.
INSTANTIATE_TEST_SUITE_P(Themes, AppearanceTest, testing::Bool());

TEST_P(AppearanceTest, ProgressBox) {
    TestWindow window;
    const VQProgressBox box = VQProgressBoxCreate();
    VQProgressBoxSetText(box, u"Opening 48,211 files..."_s);
    VQProgressBoxSetProgressNoETA(box, 0.38);
    VQProgressBoxSetDetailText(box, u"Time remaining: less than 2 minutes"_s);
    VQProgressBoxShow(box, window.page);
    check(window.sheet(), "progress");
    // The same box changes while it is on the screen, so the second check covers a new layout with
    // a longer text and not a fresh box.
    VQProgressBoxSetIndeterminate(box, true);
    VQProgressBoxSetText(box, u"Searching for supported files..."_s);
    VQProgressBoxSetDetailText(
        box, u"/home/anna/Music/Johann Sebastian Bach/The Well-Tempered Clavier, Book One"_s);
    check(window.sheet(), "progress-indeterminate");
    VQProgressBoxClose(box);
}

TEST_P(AppearanceTest, Alerts) {
    TestWindow window;
    VQMessageBoxYesNo(
        window.page, u"Remove Rows"_s,
        u"Do you want to remove selected rows?\nThis will not delete the files associated with rows."_s,
        VQMessageBoxFlagSuppressionButton | VQMessageBoxFlagAlternateIsDefault, nullptr, {});
    check(window.sheet(), "alert-check-box");
    window.press(Qt::Key_Escape);
    VQMessageBoxSaveDontSaveCancel(
        window.page, u"Reload"_s,
        u"Do you want to save the changes?\nYour changes will be lost if you don't save them."_s, nullptr,
        {});
    check(window.sheet(), "alert-save");
    window.press(Qt::Key_Escape);
    VQMessageBoxOK(window.page, u"Open"_s, u"Could not find supported media files."_s);
    check(window.sheet(), "alert-ok");
    window.press(Qt::Key_Escape);
    // The repeated part makes 150 characters without a space, which leaves no word gap at which
    // the line could be broken.
    VQMessageBoxOK(window.page, u"Save"_s, u"Could not write /home/anna/Music/"_s + u"Bach-"_s.repeated(30));
    check(window.sheet(), "alert-path");
    window.press(Qt::Key_Escape);

    QString errors;
    // Sixty lines in one message, far more than in the other alerts.
    for (int i = 1; i <= 60; ++i) errors += u"Could not write tags of '/home/anna/Music/%1.mp3'.\n"_s.arg(i);
    VQMessageBoxOK(window.page, u"Save"_s, errors);
    check(window.sheet(), "alert-long");
    window.press(Qt::Key_Escape);

    auto* form = new QWidget;
    auto* layout = new QFormLayout(form);
    // The form has no margins of its own, so its rows begin where the alert places it.
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addRow(u"Playlist:"_s, new QLineEdit(u"Road Trip"_s));
    layout->addRow(QString(), new QCheckBox(u"Skip songs that are in the playlist"_s));
    VQMessageBoxRun(window.page, {.title = u"Export to Playlist"_s,
                                  .message = u"Please specify options to export files:"_s,
                                  .defaultButton = u"Continue"_s,
                                  .alternateButton = u"Cancel"_s,
                                  .accessoryView = form});
    check(window.sheet(), "alert-accessory");
    window.press(Qt::Key_Escape);
}

TEST_P(AppearanceTest, Popovers) {
    TestWindow window;
    const auto show = [&](const PopoverMessageOptions& options, const char* name) {
        VQPopoverMessageShowWithOptions(options);
        check(shownPopover(), name);
        // The button comes first because a locked popover may refuse closePopover(). The click can
        // already have closed it, hence the second look before closing.
        if (auto* button = shownPopover()->findChild<QPushButton*>()) button->click();
        if (shownPopover()) shownPopover()->closePopover();
    };
    const QRect place(300, 200, 100, 20);
    show({.fromView = window.page,
          .fromViewRect = place,
          .title = u"Find and Replace"_s,
          .message = u"Replaced text in 12 cells."_s},
         "popover-message");
    show({.fromView = window.page,
          .fromViewRect = place,
          .title = u"Paste"_s,
          .message =
              u"The clipboard holds 12 rows, but only 10 are selected. Select the rows that are to take the "
              "text, or a single cell to begin with."_s},
         "popover-long");
    // The one popover here that is locked and brings a button, by which it is ended.
    show({.fromView = window.page,
          .fromViewRect = place,
          .fromViewRectEdge = Popover::Below,
          .title = u"Columns"_s,
          .message = u"Right click on the header to show additional columns."_s,
          .defaultButton = u"OK"_s,
          .popoverLocked = true},
         "tip");
}
