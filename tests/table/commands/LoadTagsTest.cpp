/*
 * Runs the commands that fill tags from file paths and from the network, and checks both the cells
 * and the report at the end. Loading goes on after run() returns, so the tests first select cells,
 * start a command and then turn the event loop with waitUntil() until a report or a value appears.
 * Expected reports come from aboutLoadedTags(), so the wording may change without touching these
 * tests. The last test works on the options controller alone and on the choice it stores.
 */
#include "commands/LoadTags.h"

#include <gtest/gtest.h>

#include "agreed/Records.h"
#include "commands/CommandTable.h"
#include "commands/LoadTagsOptions.h"
#include "commands/TableSettings.h"
#include "files/Settings.h"
#include "loadtags/ImportSources.h"
#include "net/OnlineServices.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"
#include "support/HttpServer.h"
#include "support/NetworkAtHand.h"
#include "support/PrivateSettings.h"
#include "support/TableAlone.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// QImage::save() does not create folders, hence mkpath() first. A failed ASSERT_TRUE leaves only
// this helper: the calling test is marked as failed but runs on.
void savePicture(const QString& path, const QSize& size, Qt::GlobalColor color) {
    QDir().mkpath(QFileInfo(path).path());
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(color);
    ASSERT_TRUE(picture.save(path));
}

} // namespace

TEST(LoadTags, NamesAndPicturesBesideASongFillItsRow) {
    const PrivateSettings settings;
    const TempFolder folder;
    const QString album = folder.path(u"Music/The Harbour Band/Night Tides (1998)"_s);
    // Two pictures compete: a large red scan in a subfolder and a tiny blue cover right beside the
    // song. The red one has to win, and 4000 x 3000 has to shrink to 2048 x 1536, which keeps the
    // ratio of 4 to 3.
    savePicture(album + "/Scans/front.png"_L1, {4000, 3000}, Qt::red);
    savePicture(album + "/cover.jpg"_L1, {50, 50}, Qt::blue);
    const QString song = TestMedia::copyTo(album + "/01 - Open Water.mp3"_L1);

    Table table;
    QStringList reports;
    QObject::connect(&table, &Table::report, [&](const Report& report) { reports.append(told(report)); });
    const auto record = makeRecord(song.toStdString());
    table.records.addObjects({record});
    table.columns.show(columnsNamed({u"image"_s, u"albumArtist"_s, u"trackNumber"_s}));
    // The reports are cleared again after selecting, so that the wait cannot end with a report
    // that the selection left behind.
    const auto load = [&] {
        reports.clear();
        run(table, *findCommand(u"selectAllCellsOfSelectedRows"_s));
        reports.clear();
        run(table, *findCommand(u"loadTagsFromPaths"_s));
        waitUntil([&] { return !reports.isEmpty(); });
        return reports.join(u'|');
    };
    // The picture is one of the 7 changes, not an eighth.
    Changed changed = 7;
    changed.pictures = 1;
    EXPECT_EQ(load(), told(aboutLoadedTags(u"Load Tags From Paths"_s, changed, {})));
    EXPECT_EQ(record->textForKey(u"title"_s), u"Open Water"_s);
    EXPECT_EQ(record->textForKey(u"album"_s), u"Night Tides"_s);
    EXPECT_EQ(record->image().size(), QSize(2048, 1536));
    EXPECT_GT(record->image().pixelColor(0, 0).red(), 250);
    // A second run finds the same values in place, so it must count no change.
    EXPECT_EQ(load(), told(aboutLoadedTags(u"Load Tags From Paths"_s, 0, {})));
}

TEST(LoadTags, WhatIsThereStaysWhenOnlyEmptyCellsAreFilled) {
    TableAlone test;
    const VQTagLibRecordPtr song = test.add(u"The Harbour Band/Night Tides/01 - Open Water.mp3"_s);
    savePicture(test.folder.path(u"The Harbour Band/Night Tides/cover.png"_s), {900, 900}, Qt::red);
    QImage cover(8, 8, QImage::Format_RGB32);
    cover.fill(Qt::blue);
    test.set(0, "image", cover);
    test.set(0, "title", u"Mine"_s);
    test.run("selectAllCellsOfSelectedRows");

    VQTableSettingLoadTagsFlags(ImportPaths | ImportMissingOnly);
    test.run("loadTagsAdvanced");
    Alerts::answer(u"Continue"_s);
    // The album is the cell to wait for: it starts empty and the path can fill it, while title and
    // picture are expected to stay as they were set.
    ASSERT_TRUE(waitUntil([&] { return !test.text(0, "album").isEmpty(); }));
    EXPECT_EQ(test.text(0, "title"), u"Mine"_s);
    EXPECT_EQ(song->image().pixelColor(4, 4), QColor(Qt::blue));
}

TEST(LoadTags, TheNetworkIsAskedForTheSongThatTheTagsName) {
    const NetworkAtHand network;
    TableAlone test;
    const FakeClock clock;
    const HttpServer server;
    for (const OnlineService& service : {musicBrainz, coverArtArchive, acoustID, lastFm, discogs})
        VQSettingSet("Services", service.name, "");
    // This has to follow the loop, which overwrites the address of MusicBrainz along with the
    // others.
    VQSettingSet("Services", musicBrainz.name, server.url({}).toStdString());
    test.add(u"01.mp3"_s);
    // Artist and title are set in the cells only, and the file name does not hold them, so a
    // request with "nightingale" in its path shows that the search uses the tags.
    test.set(0, "artist", u"Nightingale"_s);
    test.set(0, "title", u"Salt"_s);
    test.run("selectAllCellsOfSelectedRows");
    test.reports.clear();
    test.run("loadTagsFromNetwork");
    EXPECT_TRUE(waitUntil([&] { return !test.reports.isEmpty(); }));
    EXPECT_TRUE(std::ranges::any_of(server.requests(), [](const HttpServer::Request& request) {
        return request.path.toLower().contains("nightingale");
    }));
    const QString nothingFound = told(aboutLoadedTags(u"Load Tags From Network"_s, 0, {}));
    EXPECT_EQ(test.reports.last(), nothingFound);

    VQSettingSet("Services", musicBrainz.name, "http://127.0.0.1:1"); // nobody is there
    // With another artist this is a new search, which an answer kept from the first run would not
    // fit.
    test.set(0, "artist", u"Blackbird"_s);
    test.reports.clear();
    test.run("loadTagsFromNetwork");
    EXPECT_TRUE(waitUntil([&] { return !test.reports.isEmpty(); }));
    EXPECT_NE(test.reports.last(), nothingFound) << "nobody has answered";
}

TEST(LoadTags, TheOptionsOpenWithTheLastChoice) {
    const PrivateSettings settings;
    VQTagLibTableViewLoadTagsViewController options;
    EXPECT_EQ(options.flags(), 83u);
    QPushButton button;
    options.setDependendButton(&button);
    const auto boxes = options.checkBoxes();
    // click() also emits clicked(), which setChecked() would not, so the boxes change as they do
    // under a user's hand.
    for (QAbstractButton* box : boxes)
        if (box->isChecked()) box->click();
    EXPECT_FALSE(button.isEnabled()) << "without a source there is nothing to do";
    boxes[1]->click();
    EXPECT_TRUE(button.isEnabled());
    // The first controller still exists here, so the choice must be stored when a box is clicked,
    // not when the options go away.
    EXPECT_EQ(VQTagLibTableViewLoadTagsViewController().flags(), options.flags());
}
