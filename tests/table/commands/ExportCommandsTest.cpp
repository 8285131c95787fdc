/*
 * Takes the export commands through everything a user meets, which is a question, the file panel
 * and the closing report, and then reads the written file. The steps appear one after the other,
 * so the helpers wait for the next one before they answer it or compare its text. An export leaves
 * its folder and name behind for the next one, which the later half of each test relies on.
 */
#include <gtest/gtest.h>

#include <QComboBox>
#include <QFile>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>

#include "commands/Export.h"
#include "commands/ExportSteps.h"
#include "support/TestTable.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// From the command to the report.
class ExportCommands : public testing::Test, public Alerts {
  protected:
    // A failed ASSERT leaves only this helper and needs it to return void; the test itself goes
    // on.
    static void expect(const QString& text) {
        ASSERT_TRUE(waitUntil([&] { return alertText().contains(text); })) << alertText().toStdString();
    }
    // Of three songs.
    void expectReport(ExportContext::Type type, int written, const QString& name) const {
        // Builds the expected message with the function that words the real one, from a context
        // with the same type, count and path.
        ExportContext context(type);
        context.songs.resize(3);
        context.result = written;
        context.resultPath = test.folder.path(name).toStdString();
        expect(aboutFileExport(context, false).message);
    }
    QFileDialog* panel() const {
        QFileDialog* panel = nullptr;
        // The assignment within the condition keeps what the last try found, so the result is null
        // if no panel appears in time.
        waitUntil([&] { return (panel = qobject_cast<QFileDialog*>(SheetRegistry::sheetOf(test.window))); });
        return panel;
    }
    void save(const QString& name) const {
        ASSERT_TRUE(panel());
        // The name goes in without its ending; the panel adds the one of the format, so "all"
        // becomes all.m3u.
        panel()->findChild<QLineEdit*>(u"fileNameEdit"_s)->setText(name);
        for (auto* button : panel()->findChildren<QPushButton*>())
            if (button->text() == "Export"_L1) return button->click();
    }
    QStringList lines(const QString& name) const {
        QFile file(test.folder.path(name));
        EXPECT_TRUE(file.open(QFile::ReadOnly)) << name.toStdString();
        return QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts);
    }

    TestTable test{3};
};

TEST_F(ExportCommands, SaveTheEditsAndWriteTheRowsThatAreShown) {
    toggleExportSelectionOnly();
    test.run("exportTagsPlaylist");
    expect(u"Export to Playlist File\nDo you want to save the changes before exporting to playlist?"_s);
    answer(u"Continue"_s);
    ASSERT_TRUE(panel());
    EXPECT_EQ(panel()->directory().path(), test.folder.path());
    EXPECT_EQ(panel()->findChild<QLineEdit*>(u"fileNameEdit"_s)->text(), u"playlist.m3u"_s);
    save(u"all"_s);
    expectReport(ExportContext::Playlist, 3, u"all.m3u"_s);
    answer(u"Close"_s);
    EXPECT_TRUE(lines(u"all.m3u"_s).contains(test.folder.path(u"song0003.mp3"_s)));
    EXPECT_TRUE(test.record(0)->hasAudioProperties()) << "they are not read twice";

    // No question comes first this time. The panel opens at once and offers the name of the last
    // export.
    test.run("exportTagsPlaylist"); // nothing is edited any more
    EXPECT_EQ(panel()->findChild<QLineEdit*>(u"fileNameEdit"_s)->text(), u"all.m3u"_s);
    panel()->reject();
}

TEST_F(ExportCommands, WriteTheSelectedCells) {
    // With all edits saved, the first question is the one about the selection, not the one about
    // changes.
    for (int row = 0; row < 3; ++row) saveRecord(test.record(row));
    test.view()->selectCellAtRow(1, test.column("title"), false);
    test.run("exportTagsCSVFile");
    expect(u"Would you like to select all"_s);
    answer(u"No"_s);
    const QList<QLabel*> labels = panel()->findChildren<QLabel*>();
    EXPECT_TRUE(std::ranges::any_of(labels, [](const QLabel* label) {
        return label->text().contains("exporting 1 column of 1 selected file:"_L1);
    }));
    panel()->setDirectory(test.folder.path());
    save(u"one"_s);
    expectReport(ExportContext::CSV, 1, u"one.csv"_s);
    answer(u"Close"_s);
    // A heading line, then the one selected cell of row 1.
    EXPECT_EQ(lines(u"one.csv"_s), QStringList({u"Title"_s, u"Song 2"_s}));

    test.run("exportTagsTextFile"); // begins where the other one ended
    answer(u"Yes"_s);
    EXPECT_EQ(panel()->directory().path(), test.folder.path());
    // The folder "missing" does not exist, so the report must tell of 0 songs written.
    save(u"missing/one"_s);
    expectReport(ExportContext::Text, 0, u"missing/one.txt"_s);
    answer(u"Close"_s);
}
