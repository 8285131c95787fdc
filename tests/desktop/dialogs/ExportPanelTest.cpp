/*
 * Drives the sheet that asks where an export goes through its own widgets and checks what the
 * caller is told. open() puts the sheet on the main window, press() clicks a button by its title,
 * and the callback collects each confirmed context in answers, so an empty answers means that
 * nothing was confirmed. The fixture holds its own settings and folder, with which the tests look
 * at remembered choices and at files that are already there.
 */
#include "dialogs/ExportPanel.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QMainWindow>
#include <QTest>

#include "dialogs/SavePanel.h"
#include "files/Settings.h"
#include "support/Alerts.h"
#include "support/PrivateSettings.h"
#include "support/TempFolder.h"
#include "support/Themes.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class ExportPanel : public testing::Test, public Alerts {
  protected:
    ExportPanel() { window.show(); }

    SavePanel* open(ExportContext::Type type, const QString& name) {
        ExportContext context(type);
        context.songs.resize(3);
        askForExportFile(&window, context, folder.path().toStdString(), name, &window,
                         [this](const ExportContext& chosen) { answers.push_back(chosen); });
        // The sheet is fetched from the registry because the call hands nothing back; the cast
        // gives null if another kind of sheet is on the window.
        return qobject_cast<SavePanel*>(SheetRegistry::sheetOf(&window));
    }
    static QLineEdit* name(const SavePanel* panel) { return panel->findChild<QLineEdit*>(u"fileNameEdit"_s); }
    static void press(const SavePanel* panel, const QString& title) {
        // Qt marks the shortcut letter with an ampersand, so "&Export" has to match "Export". The
        // text is a copy, and the button keeps its letter. A title that no button has fails the
        // test.
        for (auto* button : panel->findChildren<QPushButton*>())
            if (button->text().remove(u'&') == title) return button->click();
        FAIL() << title.toStdString();
    }
    std::string at(const QString& file) const { return folder.path(file).toStdString(); }

    PrivateSettings settings;
    TempFolder folder;
    QMainWindow window;
    std::vector<ExportContext> answers;
};

TEST_F(ExportPanel, GivesTheNameTheExtensionOfTheFormat) {
    const struct {
        const char *typed, *asM3U, *asXSPF;
    } cases[] = {
        {"mix", "mix.m3u", "mix.xspf"},
        {"mix.m3u8", "mix.m3u8", "mix.xspf"},
        {"mix.PLS", "mix.m3u", "mix.xspf"},
        {"Vol. 2", "Vol. 2.m3u", "Vol. 2.xspf"},
        {"50% of #1", "50% of #1.m3u", "50% of #1.xspf"},
    };
    // The second name is made from the first, so the extension must be replaced and not added:
    // "mix.PLS" becomes "mix.m3u" and then "mix.xspf". "mix.m3u8" stays as it is under M3U, and
    // the dot in "Vol. 2" does not count as the start of an extension.
    for (const auto& [typed, asM3U, asXSPF] : cases) {
        SavePanel* panel = open(ExportContext::Playlist, QString::fromLatin1(typed));
        EXPECT_EQ(name(panel)->text(), QLatin1String(asM3U));
        panel->findChild<QComboBox*>(u"playlistFormat"_s)->setCurrentText(u"XSPF"_s);
        EXPECT_EQ(name(panel)->text(), QLatin1String(asXSPF));
        press(panel, u"Cancel"_s);
        runPendingEvents();
    }
    EXPECT_TRUE(answers.empty());
}

// The name that is asked about is the one that is written to.
TEST_F(ExportPanel, AsksBeforeItReplacesAFile) {
    folder.write(u"mix.m3u"_s, "old");
    SavePanel* panel = open(ExportContext::Playlist, {});
    // Typed without an extension, so the question below can name "mix.m3u" only if the panel
    // completes the name before it looks for the file.
    name(panel)->setText(u"mix"_s);
    press(panel, u"Export"_s);
    EXPECT_EQ(alertText(), u"Replace File\n\"mix.m3u\" already exists.\nDo you want to replace it?"_s);
    answer(u"Cancel"_s);
    // Refusing to replace leads back to the open panel, where the same button can be pressed
    // again.
    EXPECT_TRUE(panel->isVisible() && answers.empty());
    press(panel, u"Export"_s);
    answer(u"Replace"_s);
    ASSERT_EQ(answers.size(), 1);
    EXPECT_EQ(answers[0].resultPath, at(u"mix.m3u"_s));

    QDir(folder.path()).mkdir(u"Rock"_s);
    panel = open(ExportContext::CSV, {});
    // The folder "Rock" is no obstacle, since the name becomes "Rock.csv" first; the second answer
    // comes without a question.
    name(panel)->setText(u"Rock"_s); // there is a folder of that name

    press(panel, u"Export"_s);
    ASSERT_EQ(answers.size(), 2);
    EXPECT_EQ(answers[1].resultPath, at(u"Rock.csv"_s));
}

TEST_F(ExportPanel, RemembersTheChoicesOfAnExportOnly) {
    const auto choose = [&](const char* button) {
        SavePanel* panel = open(ExportContext::Playlist, u"mix"_s);
        panel->findChild<QComboBox*>(u"playlistFormat"_s)->setCurrentText(u"PLS"_s);
        // Flips whatever the boxes start with, which is why the test expects relative paths on and
        // durations off afterwards.
        for (auto* box : panel->findChildren<QCheckBox*>()) box->toggle();
        press(panel, QString::fromLatin1(button));
        runPendingEvents();
    };
    choose("Cancel");
    EXPECT_FALSE(VQSettingGet("VQTagLibTableViewExport", "PlaylistType"));
    choose("Export");
    ASSERT_EQ(answers.size(), 1);
    EXPECT_EQ(answers[0].playlistFormat, VQPlaylistFormat_PLS);
    EXPECT_TRUE(answers[0].useRelativePaths && !answers[0].saveDurations);

    // Nothing is chosen in this panel, so its extension and its check boxes can only come from
    // what the last export stored.
    const SavePanel* panel = open(ExportContext::Playlist, u"mix"_s);
    EXPECT_EQ(name(panel)->text(), u"mix.pls"_s);
    press(panel, u"Export"_s);
    EXPECT_TRUE(answers.back().useRelativePaths && !answers.back().saveDurations);
}

// With TEST_SCREENSHOTS=folder the panels are also saved as pictures.
TEST_F(ExportPanel, HasRoomForEverything) {
    for (const QString& file : {u"Ballads.m3u"_s, u"Road Trip.m3u"_s}) folder.write(file);
    for (const bool isDark : {false, true}) {
        const Theme theme(isDark);
        for (const auto type : {ExportContext::Playlist, ExportContext::CSV}) {
            SavePanel* panel = open(type, u"mix"_s);
            runPendingEvents();
            // A box narrower than its size hint would have its label cut off.
            for (const auto* view : panel->findChildren<QCheckBox*>())
                EXPECT_GE(view->width(), view->sizeHint().width());
            const QString pictures = qEnvironmentVariable("TEST_SCREENSHOTS");
            if (!pictures.isEmpty())
                panel->grab().save(QDir(pictures).filePath(
                    u"export-%1-%2.png"_s.arg(int(type)).arg(isDark ? u"dark"_s : u"light"_s)));
            press(panel, u"Cancel"_s);
            runPendingEvents();
        }
    }
}
