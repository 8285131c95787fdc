/*
 * Checks the preview panel against the row selected in a window: its texts, its place on the
 * screen, its limits for long texts and its cover. The panel is one top-level widget that
 * PreviewPanel::toggle shows and hides, and the fixture finds it anew for each check. Texts of the
 * record appear at once, while audio details and the cover come later, so the tests wait for
 * those.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QTest>

#include "TestApp.h"
#include "app/PreviewPanel.h"
#include "support/Themes.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class Preview : public testing::Test {
  protected:
    // Toggling a visible panel hides it, so the next test starts without one on show. A hidden
    // panel must be left alone, as toggling would bring it up.
    ~Preview() override {
        if (panel() && panel()->isVisible()) PreviewPanel::toggle();
    }

    // Null until the panel is first shown, and again after it has been deleted. The other helpers
    // need it to exist.
    static QWidget* panel() {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (qobject_cast<PreviewPanel*>(widget)) return widget;
        return nullptr;
    }
    // Compares whole label texts, so part of a text does not count.
    static bool shows(const QString& text) {
        const auto labels = panel()->findChildren<QLabel*>();
        return std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == text; });
    }
    static void selectRow(Controller* window, int row) {
        auto* table = window->tableView()->tableView();
        table->selectCellAtRow(row, table->columnWithIdentifier(u"title"_s), false);
    }

    const TestApp app;
};

TEST_F(Preview, FollowsTheCurrentRow) {
    Controller* window = TestApp::open({app.song(u"A/1.mp3"_s), app.song(u"A/2.flac"_s)});
    TestApp::edit(window, 1, u"Second"_s);
    selectRow(window, 0);
    Responder::send(u"quickLook"_s, nullptr, window->tableView());
    ASSERT_TRUE(panel() && panel()->isVisible());
    EXPECT_EQ(panel()->windowTitle(), u"1"_s);
    EXPECT_TRUE(waitUntil([] { return shows(u"MP2/3 (MPEG audio layer 2/3)"_s); }));
    // Title and file name must change with the selection, without a wait. The description of the
    // MP3 is given time to go.
    selectRow(window, 1);
    EXPECT_TRUE(shows(u"Second"_s) && shows(u"2.flac"_s));
    EXPECT_TRUE(waitUntil([] { return !shows(u"MP2/3 (MPEG audio layer 2/3)"_s); }));
    // An edit in the row that is already current has to show without selecting it again.
    TestApp::edit(window, 1, u"Renamed"_s);
    EXPECT_TRUE(shows(u"Renamed"_s));
    // The key goes to the table and not to the panel, yet it must hide the panel.
    QTest::keyClick(window->tableView()->tableView(), Qt::Key_Escape);
    EXPECT_FALSE(panel()->isVisible());
    PreviewPanel::toggle();

    // The panel is open before this window exists and has to follow its selection too.
    Controller* other = TestApp::open({app.song(u"B/3.m4a"_s)});
    selectRow(other, 0);
    EXPECT_TRUE(waitUntil([] { return shows(u"3.m4a"_s); }));

    // With no row left the panel stays open, but drops the file and disables its button.
    other->tableView()->recordController()->clearAllContent();
    runPendingEvents();
    EXPECT_TRUE(panel()->isVisible() && !shows(u"3.m4a"_s));
    EXPECT_FALSE(panel()->findChild<QPushButton*>()->isEnabled());
    other->close();
    runPendingEvents();
    // Holds if the panel is hidden, and also if it is still open without the file of the closed
    // window.
    EXPECT_FALSE(panel()->isVisible() && shows(u"3.m4a"_s));
}

TEST_F(Preview, OpensOnTheScreenAlsoFromALowWindow) {
    // Without the old panel the next toggle has to find a place afresh. Deleting null is allowed,
    // so this also works when no test has shown one.
    delete panel(); // it stays where it was
    Controller* window = TestApp::open({app.song(u"1.mp3"_s)});
    const QRect screen = window->window()->screen()->availableGeometry();
    window->window()->window()->setGeometry({screen.topLeft(), QSize(400, 200)});
    PreviewPanel::toggle();
    ASSERT_TRUE(panel() && panel()->isVisible());
    EXPECT_TRUE(screen.contains(panel()->frameGeometry()));
}

// Songs come from strangers: markup could name an endless file, and a long text takes long to measure.
TEST_F(Preview, ShowsTextsOfSongsAsTheyAreButNotAllOfALongOne) {
    Controller* window = TestApp::open({app.song(u"1.mp3"_s)});
    const QString picture = u"<img src=\"/dev/zero\">"_s;
    selectRow(window, 0);
    PreviewPanel::toggle();
    // The repeated part alone has 11 × 60,000 = 660,000 characters, of which label and tooltip may
    // keep fewer than 3,000.
    TestApp::edit(window, 0, picture + u"Wide words "_s.repeated(60'000));
    const auto labels = panel()->findChildren<QLabel*>();
    const auto title =
        std::ranges::find_if(labels, [&](const QLabel* label) { return label->text().startsWith(picture); });
    ASSERT_NE(title, labels.end());
    // A QLabel left to guess the format would take this text for markup and load the picture.
    EXPECT_EQ((*title)->textFormat(), Qt::PlainText);
    EXPECT_LT((*title)->text().size(), 3'000);
    EXPECT_LT((*title)->toolTip().size(), 3'000);
    // Tooltips have no setting for plain text and are shown as rich text if they look like it, so
    // the tag must not appear there unescaped.
    for (const QLabel* label : labels) EXPECT_FALSE(label->toolTip().contains("<img"_L1));
}

// With TEST_SCREENSHOTS=folder the panel is also saved as pictures.
TEST_F(Preview, ShowsTheCover) {
    Controller* window = TestApp::open({app.song(u"Yellow Submarine.mp3"_s), app.song(u"2.mp3"_s)});
    const VQTagLibRecordPtr record = window->tableView()->recordController()->objectAtIndexSafe(0);
    QImage cover(600, 600, QImage::Format_RGB32);
    cover.fill(QColor(0xe0, 0xa0, 0x20));
    // The unnamed painter ends with this statement, so the image is no longer being painted on
    // when it is handed to the record.
    QPainter(&cover).fillRect(150, 200, 300, 200, QColor(0x20, 0x50, 0xa0));
    record->setValueForKey(cover, u"image"_s);
    record->setValueForKey(u"Yellow Submarine"_s, u"title"_s);
    record->setValueForKey(u"The Beatles"_s, u"artist"_s);
    record->setValueForKey(u"Revolver"_s, u"album"_s);
    for (const bool isDark : {false, true}) {
        const Theme theme(isDark);
        for (int row = 0; row < 2; ++row) {
            selectRow(window, row);
            // In later rounds the panel is open already, and another toggle would hide it.
            if (!panel() || !panel()->isVisible()) PreviewPanel::toggle();
            const auto middle = [] {
                return panel()->grab().toImage().pixelColor(panel()->width() / 2, 130);
            };
            // Row 0 has the cover, so the pixel must turn to the blue of its middle. Row 1 has
            // none, so there the wait is for that blue to go.
            EXPECT_TRUE(waitUntil([&] { return (middle() == QColor(0x20, 0x50, 0xa0)) == (row == 0); }));
            const QString pictures = qEnvironmentVariable("TEST_SCREENSHOTS");
            if (!pictures.isEmpty())
                panel()->grab().save(QDir(pictures).filePath(
                    u"preview-%1-%2.png"_s.arg(row).arg(isDark ? u"dark"_s : u"light"_s)));
        }
    }
}
