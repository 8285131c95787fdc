/*
 * Checks the columns of a real table: what is shown at first and after a restart, sorting, hiding,
 * fitting to the values, and the header menu. Changes are made through the header, the commands,
 * the menu or the column set itself, and are then read back from the set or the view, which have
 * to agree. Index 0 of the view is the column of row numbers, so the named ones start at 1. Work
 * that finishes in the background is awaited with waitUntil().
 */
#include <gtest/gtest.h>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "support/MenuItems.h"
#include "support/TestTable.h"

using namespace lorimel;

namespace {

QStringList shown(const VQTagLibTableView& view) {
    return identifiersOf(view.table().columns.shown());
}
QStringList shown(const TestTable& test) {
    return shown(*test.table);
}

} // namespace

TEST(Columns, TheFirstStartShowsTheDefaultsAndARestartWhatWasLeft) {
    // Has to outlive both tables, as the second one reads what the first one left.
    PrivateSettings settings;
    QStringList left;
    {
        // Scoped so that the first table is destroyed, and its layout stored, before the settings
        // are reopened.
        const VQTagLibTableView first;
        VQTagLibTableContentView* view = first.tableView();
        EXPECT_EQ(
            shown(first).join(u' '),
            QStringLiteral("image title artist album genre year albumArtist comment filename tagFormat"));
        const int title = view->columnWithIdentifier(QStringLiteral("title"));
        view->horizontalHeader()->moveSection(title, 5);
        // Index 5 means the title here because moving a section renumbers the columns at once. If
        // the header kept its old numbering, another column would get the width.
        view->horizontalHeader()->resizeSection(5, 333); // and the window closes at once
        left = shown(first);
    }
    settings.reopen();
    const VQTagLibTableView second;
    EXPECT_EQ(shown(second), left);
    EXPECT_EQ(second.tableView()->columnWithIdentifier(QStringLiteral("title")), 5);
    EXPECT_EQ(second.tableView()->columnWidth(5), 333);
}

TEST(Columns, HaveTheirTitlesInTheHeader) {
    const TestTable test(1);
    const auto titles = [&] {
        QStringList texts;
        // Column 0 holds the row numbers and has no title, hence the leading bar in the expected
        // text.
        for (int column = 0; column < test.view()->numberOfColumns(); ++column)
            texts += test.view()->model()->headerData(column, Qt::Horizontal).toString();
        return texts.mid(0, 5).join(u'|');
    };
    EXPECT_EQ(titles(), u"|Artwork|Title|Artist|Album"_s);
    // Artist and album each move one place left and the title takes index 4, in the model's own
    // numbering too.
    test.view()->horizontalHeader()->moveSection(2, 4);
    EXPECT_EQ(titles(), u"|Artwork|Artist|Album|Title"_s);
}

TEST(Columns, ShowWhatASongHas) {
    TempFolder folder;
    const Song song =
        Song::read(TestMedia::copyTo(folder.path(u"Song.mp3"_s)).toStdString(), Song::WithSound);
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        // The sort key of a column must either give a value for this song or name a known field; a
        // misspelt key does neither.
        const QVariant sortedBy = song.fact(QLatin1String(column.row.sortKey));
        EXPECT_TRUE(column.field || song.fact(column.identifier()).isValid()) << column.title.toStdString();
        EXPECT_TRUE(sortedBy.isValid() || Field::named(QLatin1String(column.row.sortKey)))
            << column.title.toStdString();
        // Comparing addresses reveals duplicates, since find() can return just one of two columns
        // sharing an identifier.
        EXPECT_EQ(VQTagLibTableColumn::find(column.identifier()), &column) << "another has the same name";
    }
}

TEST(Columns, NumbersSortAsNumbers) {
    const TestTable test(4);
    // As text these would sort as "10", "100", "9". The missing count goes before the numbers.
    const char* plays[] = {"100", "9", "", "10"};
    for (int row = 0; row < 4; ++row)
        test.record(row)->setValueForKey(QString::fromLatin1(plays[row]), QStringLiteral("playCounter"));
    test.table->table().columns.show(columnsNamed({QStringLiteral("playCounter")}));
    // The signal is emitted directly, which sorts by the column without a mouse click.
    Q_EMIT test.view()->horizontalHeader()->sectionClicked(test.column("playCounter"));
    QStringList sorted;
    for (int row = 0; row < 4; ++row) sorted.append(test.text(row, "playCounter"));
    EXPECT_EQ(sorted,
              QStringList({QString(), QStringLiteral("9"), QStringLiteral("10"), QStringLiteral("100")}));
}

TEST(Columns, LargeFilesSortAfterSmallOnes) {
    const TestTable test(3);
    const qint64 gigabytes[] = {3, 1, 5}; // 3 and 5 would be less than 1 in 32 bits
    for (int row = 0; row < 3; ++row) {
        const std::string path = test.record(row)->path();
        // The shift turns gigabytes into bytes, 1 becoming 1,073,741,824, and is done in 64 bits
        // because the array is qint64. The record is loaded again afterwards to pick up the new
        // size.
        ASSERT_TRUE(QFile::resize(QString::fromStdString(path), gigabytes[row] << 30));
        loadWithPath(test.record(row), path, 0);
    }
    test.table->table().columns.show(columnsNamed({QStringLiteral("sizeStr")}));
    Q_EMIT test.view()->horizontalHeader()->sectionClicked(test.column("sizeStr"));
    QStringList sorted;
    for (int row = 0; row < 3; ++row) sorted.append(test.text(row, "sizeStr"));
    EXPECT_EQ(sorted.join(u' '), QStringLiteral("1.00 Gb 3.00 Gb 5.00 Gb"));
}

TEST(Columns, TheLastSearchableColumnStays) {
    const TestTable test(2);
    VQTagLibTableContentView* view = test.view();
    const int last = view->numberOfColumns() - 1;
    // Index 0 is the row numbers and 1 the artwork, so the selection from 2 onward covers every
    // column that can be searched. One of them has to survive, and it is the title.
    setupSelectionSafe(*test.table, 0, 0, 2, last, 0, 2); // all but the artwork
    test.run("hideColumn");
    EXPECT_EQ(shown(test), QStringList({QStringLiteral("image"), QStringLiteral("title")}));
    // From 2 to last there are last - 1 columns, and the title stays, which leaves last - 2
    // hidden. With last at 10, nine are selected and eight go. The list is filled with empty
    // strings, as the message depends on its length here.
    EXPECT_EQ(test.reports.last(),
              told(aboutHiddenColumns(u"Hide Column"_s, QStringList(last - 2), {u"Title"_s})));
}

TEST(Columns, ACategoryIsShownSideBySideInItsOrder) {
    const TestTable test(2);
    const QString block = QStringLiteral(
        "sortChoir sortComposer sortConductor sortEnsemble sortOrchestra sortPerformer sortTitle sortArtist "
        "sortAlbumArtist sortAlbum sortArranger sortLyricist");
    // None shown, then all of them, then scattered.
    for (int turn = 0; turn < 3; ++turn) {
        // Showing the category must gather its columns into one block in this fixed order,
        // wherever some of them stood before.
        showCategory(test.table->table(), SortingCategory);
        EXPECT_TRUE(shown(test).join(u' ').contains(block)) << turn << shown(test).join(u' ').toStdString();
        // Pulls one column out of the block so that the last turn starts scattered.
        if (turn == 1) test.table->table().columns.move(test.column("sortTitle"), 1);
    }
    hideCategory(test.table->table(), SortingCategory);
    EXPECT_FALSE(shown(test).contains(QStringLiteral("sortTitle")));
    EXPECT_TRUE(shown(test).contains(QStringLiteral("title")));
    // No main column was touched, so the report names the category as a whole.
    EXPECT_EQ(test.reports.last(), told(aboutHiddenCategory(u"Sorting"_s)));

    // Of the last columns one stays, and is named.
    hideCategory(test.table->table(), MainCategory);
    // Hiding the main columns as well would leave nothing to search in, so one is kept and the
    // report gives its title.
    ASSERT_EQ(shown(test).size(), 1);
    const QString left = VQTagLibTableColumn::find(shown(test).first())->title;
    EXPECT_EQ(test.reports.last(), told(aboutHiddenColumns(u"Hide All: Main Category"_s, {}, {left})));
}

TEST(Columns, EmptyColumnsAreHiddenAndFullOnesShown) {
    const TestTable test(3);
    // One song of three with a label is enough to bring the column in.
    test.record(1)->setValueForKey(QStringLiteral("Blue Note"), QStringLiteral("label"));
    loadAudioProperties(test.record(0));
    test.run("showNonEmptyColumns");
    // The command looks through the songs in the background, so its result has to be awaited. The
    // genre, which no song has, is gone by then.
    ASSERT_TRUE(waitUntil([&] { return shown(test).contains(QStringLiteral("label")); }));
    EXPECT_TRUE(shown(test).contains(QStringLiteral("title")));
    EXPECT_FALSE(shown(test).contains(QStringLiteral("genre")));
}

TEST(Columns, AnEmptyTableKeepsThem) {
    const TestTable test(0);
    const QStringList before = shown(test);
    // Without songs each column is empty, and hiding them on that ground would strip the table
    // bare.
    test.run("hideEmptyColumns");
    test.run("showNonEmptyColumns");
    EXPECT_EQ(shown(test), before);
}

TEST(Columns, AreSizedToTheirWidestValue) {
    const TestTable test(3);
    const QString text = QStringLiteral("A rather long name of an artist, with the band");
    test.record(2)->setValueForKey(text, QStringLiteral("artist"));
    const int artist = test.column("artist"), album = test.column("album");
    fitColumnsQuietly(test.table->table(), columnsNamed({u"artist"_s, u"album"_s}));
    EXPECT_GE(test.view()->columnWidth(artist), QFontMetrics(test.view()->font()).horizontalAdvance(text));

    // An empty one still shows its title and the arrow of its order.
    const int title = QFontMetrics(test.view()->font()).horizontalAdvance(QStringLiteral("Album"));
    EXPECT_GE(test.view()->columnWidth(album), title + 16);
    // The upper limit makes sure that a column without values shrinks to about its title, but not
    // below a small minimum of its own.
    EXPECT_LE(test.view()->columnWidth(album), std::max(50, title + 30));

    // The columns of a large table follow in the background.
    test.table->table().columns.setWidth(VQTagLibTableColumn::of("artist"), 60);
    // The same record is added 30,000 times, which makes the table large without that many files.
    addRecords(test.table->table(), Records(30'000, test.record(2)));
    fitColumnsQuietly(test.table->table(), columnsNamed({u"artist"_s, u"album"_s}));
    // Still 60 right after the call: measuring so many rows must not hold up the caller.
    EXPECT_EQ(test.view()->columnWidth(artist), 60);
    EXPECT_TRUE(waitUntil([&] { return test.view()->columnWidth(artist) > 200; }));
}

TEST(Columns, StayAsWideAsTheyWereDraggedUntilOtherSongsCome) {
    const TestTable test(2);
    VQTableSettingAdjustColumnWidthsAtOpening(true);
    const int title = test.column("title"), artist = test.column("artist");
    // Both columns start wider than 300 and hold short values, so dropping below 300 shows that
    // they were fitted.
    const auto isFitted = [&](int column) {
        return waitUntil([&] { return test.view()->columnWidth(column) < 300; });
    };
    // The title's width is set through the column set, the artist's through the header as a drag
    // does it. Saving fits the first and must respect the second.
    test.table->table().columns.setWidth(VQTagLibTableColumn::of("title"), 444);
    test.view()->horizontalHeader()->resizeSection(artist, 333);
    test.record(1)->setValueForKey(QString(40, u'M'), u"album"_s);
    // Filters out the song with the long album, whose value has to be measured all the same.
    test.table->recordController()->filterWithObjects({test.record(0)});
    test.run("save");
    // Waiting for the title first gives the check of the artist its meaning, since the fitting has
    // taken place by then.
    ASSERT_TRUE(isFitted(title));
    EXPECT_EQ(test.view()->columnWidth(artist), 333);
    EXPECT_GT(test.view()->columnWidth(test.column("album")), 250) << "its widest value is only hidden";
    // Opening other songs ends the hold of the dragged width, and the artist is fitted like the
    // rest.
    openFiles(test.table->table(), {TestMedia::copyTo(test.folder.path(u"other.mp3"_s)).toStdString()});
    EXPECT_TRUE(isFitted(artist));
}

TEST(Columns, TheHeaderMenuActsOnItsColumnOrTheSelection) {
    const TestTable test(2);
    const int genre = test.column("genre");
    QMenu menu;
    fillColumnMenu(&menu, test.table->table(), genre, false);
    QAction* hide = itemWithTitle(QStringLiteral("Hide Column"), &menu);
    ASSERT_TRUE(hide);
    EXPECT_TRUE(hide->isEnabled());
    EXPECT_TRUE(hide->shortcut().isEmpty());
    hide->trigger();
    EXPECT_EQ(test.column("genre"), -1);

    // Filling the same menu again brings its entries up to date, so actions fetched earlier are
    // not used past this point.
    fillColumnMenu(&menu, test.table->table(), 1, false);
    QAction* show = itemWithTitle(QStringLiteral("Genre"), &menu);
    ASSERT_TRUE(show);
    EXPECT_FALSE(show->isChecked());
    show->trigger();
    // The menu was opened on column 1, so the new column takes place 2.
    EXPECT_EQ(test.column("genre"), 2); // right after the column of the menu
}

TEST(Columns, ACategoryTellsHowMuchOfItIsShown) {
    const TestTable test(1);
    QMenu menu;
    // Fills the menu anew on each call, so that the entry reflects the columns shown at that
    // moment.
    const auto category = [&] {
        fillColumnMenu(&menu, test.table->table(), 1, false);
        return itemWithTitle(QStringLiteral("Sorting"), &menu);
    };
    const auto trigger = [&](const char* title) {
        itemWithTitle(QString::fromLatin1(title), category()->menu())->trigger();
    };
    EXPECT_FALSE(category()->isChecked());
    trigger("Show All");
    EXPECT_TRUE(category()->isChecked());
    // Hides one column of a category that was shown in full.
    trigger("Sort Album");
    // A category shown in part is neither on nor off, so it carries an icon in place of a check
    // mark.
    EXPECT_FALSE(category()->isCheckable());
    EXPECT_FALSE(category()->icon().isNull());
}

TEST(Columns, TheHeaderMenuKeepsTheLastColumnInWhichToFind) {
    const TestTable test(2);
    QMenu menu;
    const auto isEnabled = [&](const QString& title, const char* identifier) {
        fillColumnMenu(&menu, test.table->table(), test.column(identifier), false);
        return itemWithTitle(title, &menu)->isEnabled();
    };
    test.view()->selectCellAtRow(0, test.column("title"), false);
    EXPECT_TRUE(isEnabled(QStringLiteral("Hide Other Columns"), "title"));
    // Keeping the artwork alone would leave no column to search in, so the command is offered on
    // the title but not here.
    EXPECT_FALSE(isEnabled(QStringLiteral("Hide Other Columns"), "image"));

    const int last = test.view()->numberOfColumns() - 1;
    setupSelectionSafe(*test.table, 0, 0, test.column("artist"), last, 0, last);
    test.run("hideColumn"); // the artwork and the title remain
    // Each of these would remove the title, now the last searchable column: directly, through its
    // own entry in the menu, or for being empty. The artwork may still go, as checked below.
    for (const char* title : {"Hide Column", "Title", "Hide Empty Columns"})
        EXPECT_FALSE(isEnabled(QString::fromLatin1(title), "title")) << title;
    EXPECT_TRUE(isEnabled(QStringLiteral("Hide Column"), "image"));
}
