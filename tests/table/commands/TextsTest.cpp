/*
 * Runs commands that mend texts and commands that search the web on a table with a view, and
 * compares titles, reports and opened addresses. Titles are saved before a command runs, so that
 * whatever is modified afterwards comes from the command. Addresses go to a handler that keeps the
 * last one, so no browser is opened.
 */
#include <gtest/gtest.h>

#include <QDesktopServices>

#include "commands/CommandTable.h"
#include "commands/Texts.h"
#include "commands/WebSearches.h"
#include "support/TestTable.h"
#include "support/UserLanguage.h"

using namespace lorimel;

namespace {

class MendTexts : public testing::Test, protected TestTable {
  protected:
    MendTexts() : TestTable(3) { VQTableSettingShowConfirmationAfterTagsUpdate(false); }

    // Takes at most three titles, one for each song.
    void setTitles(const QStringList& titles) {
        for (int row = 0; row < titles.size(); ++row) {
            record(row)->setValueForKey(titles[row], u"title"_s);
            saveRecord(record(row));
        }
        selectTitles();
        // Saving may have told something; the tests want only the reports of their command.
        reports.clear();
    }
    void selectTitles() {
        CellSelection selection = table->table().selection();
        // The range starts with the column, the current cell with the row.
        selection.select({column("title"), 0, column("title"), 2}, {0, column("title")});
        table->table().select(selection);
    }
    QStringList titles() const { return {text(0, "title"), text(1, "title"), text(2, "title")}; }
};

} // namespace

TEST_F(MendTexts, MarksOnlyWhatHasChanged) {
    setTitles({u"Ïðèâåò"_s, u"hello"_s, u"Привет"_s});
    // Only the first title is Cyrillic read as Latin: its first letter is byte CF, which CP1251
    // reads as П. Plain ASCII is the same in both, and the third title is right already.
    fixEncoding(table->table(), "CP1251");
    EXPECT_EQ(titles(), QStringList({u"Привет"_s, u"hello"_s, u"Привет"_s}));
    EXPECT_EQ(reports, QStringList(told(aboutChangedTags(u"Fix Encoding"_s, 1, false))));
    // Once saved, a second run finds nothing to mend and an unknown encoding does nothing, so no
    // song may be modified.
    saveRecord(record(0));
    fixEncoding(table->table(), "CP1251");
    fixEncoding(table->table(), "nonsense");
    EXPECT_FALSE(table->recordController()->isModifiedUnarranged());
    EXPECT_EQ(reports.last(), told(aboutChangedTags(u"Fix Encoding"_s, 0, false)));
}

TEST_F(MendTexts, ChangesLettersSpacesAndCharacters) {
    // Which words stay small depends on the language: titleCase keeps "of" where capitalizeWords
    // writes "Of". It must be in force while the commands run.
    const UserLanguage english(QLocale::English);
    const struct {
        const char* command;
        const char16_t *before, *after;
    } rows[] = {
        {"sentenceCase", u"the END of it", u"The end of it"},
        {"capitalizeWords", u"the end of it", u"The End Of It"},
        {"lowerCase", u"THE ÉND", u"the énd"},
        {"upperCase", u"the énd", u"THE ÉND"},
        {"titleCase", u"the end of it", u"The End of It"},
        {"removeExtraSpaces", u" the  blue   hour ", u"the blue hour"},
        {"removeExtraCharacters", u"01 - the blue_hour", u"the blue hour"},
    };
    for (const auto& row : rows) {
        const QString before = QString::fromUtf16(row.before);
        setTitles({before, before, before});
        run(row.command);
        // The last row is checked, to see that the command went through the whole selection.
        EXPECT_EQ(text(2, "title"), QString::fromUtf16(row.after))
            << row.command << ' ' << before.toStdString();
    }
}

TEST_F(MendTexts, WithOneCellOffersAll) {
    setTitles({u"one"_s, u"two"_s, u"three"_s});
    view()->selectCellAtRow(1, column("title"), false);
    // With a single cell selected this only asks; the texts are changed once the answer is given.
    // Yes takes all three rows, No just the selected one.
    changeCase(table->table(), UpperCase);
    answer(u"Yes"_s);
    EXPECT_EQ(titles(), QStringList({u"ONE"_s, u"TWO"_s, u"THREE"_s}));

    view()->selectCellAtRow(2, column("title"), false);
    changeCase(table->table(), LowerCase);
    answer(u"No"_s);
    EXPECT_EQ(titles(), QStringList({u"ONE"_s, u"TWO"_s, u"three"_s}));
}

class OpenedPages : public QObject {
    Q_OBJECT

  public:
    // The handler is called by its name, so open must be known to Qt's meta-object system. It is
    // taken back in the destructor, before the object is gone.
    OpenedPages() { QDesktopServices::setUrlHandler(u"https"_s, this, "open"); }
    ~OpenedPages() override { QDesktopServices::unsetUrlHandler(u"https"_s); }
    Q_INVOKABLE void open(const QUrl& url) { last = url.toEncoded(); }
    QByteArray last;
};

// Every character of the address arrives as it was made.
TEST_F(MendTexts, SearchTheWeb) {
    OpenedPages pages;
    record(0)->setValueForKey(u"Sigur Rós"_s, u"artist"_s);
    record(0)->setValueForKey(u"Ágætis byrjun"_s, u"title"_s);
    // Quotes, an ampersand and a hash would end or split the query if left as they are; they must
    // arrive as %22, %26 and %23.
    record(0)->setValueForKey(u"\"A&B\" #1"_s, u"album"_s);
    view()->selectCellAtRow(0, column("title"), false);
    const struct {
        const char *command, *end;
    } rows[] = {
        {"searchGoogleArtistTitleLyrics",
         "/search?q=%22Sigur%20R%C3%B3s%22+%22%C3%81g%C3%A6tis%20byrjun%22+lyrics"},
        {"searchGeniusArtistTitleLyrics", "/search?q=%22Sigur%20R%C3%B3s%22+%22%C3%81g%C3%A6tis%20byrjun%22"},
        {"searchGoogleArtistAlbum", "/search?q=%22Sigur%20R%C3%B3s%22+%22%22A%26B%22%20%231%22"},
        {"searchDiscogsArtistTitle", "/search/?artist=Sigur%20R%C3%B3s&track=%C3%81g%C3%A6tis%20byrjun"},
        {"searchIFPIArtistAlbum",
         "/#!/search?artistName=Sigur%20R%C3%B3s&releaseName=%22A%26B%22%20%231&tab=search&showReleases"},
    };
    for (const auto& row : rows) {
        run(row.command);
        // Only the end is compared, so the host is left open.
        EXPECT_TRUE(pages.last.endsWith(row.end)) << row.command << ": " << pages.last.constData();
    }
    EXPECT_FALSE(isPossible("searchIFPIISRC"));
    record(0)->setValueForKey({}, u"artist"_s);
    // A search needs something to look for: without an artist nothing is left here, while the next
    // one still has the album.
    EXPECT_FALSE(isPossible("searchGoogleArtist"));
    EXPECT_TRUE(isPossible("searchGoogleArtistAlbum"));
}

#include "TextsTest.moc"
#include "commands/TableSettings.h"
