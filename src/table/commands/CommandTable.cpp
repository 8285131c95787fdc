/*
 * Holds a constant table of commands for the records of a table, with the functions that find,
 * test and run them. A row is found by name or by keys, and its pointer leads to isPossible and
 * run. run tests the command again, counts its event, emits commandBegins and passes the row's
 * function to perform. perform puts any work, also work without a row, between reportIsOld and
 * announceNow. newItem makes a menu item that knows its command only by name, so names tie items
 * and rows together.
 */
#include "commands/CommandTable.h"

#include <algorithm>

#include "appinfo/UsageEvents.h"
#include "commands/Cells.h"
#include "commands/Clipboard.h"
#include "commands/Columns.h"
#include "commands/Export.h"
#include "commands/Files.h"
#include "commands/LoadTags.h"
#include "commands/Music.h"
#include "commands/Rows.h"
#include "commands/Selecting.h"
#include "commands/TableFinder.h"
#include "commands/Texts.h"
#include "commands/WebSearches.h"
#include "windows/SheetRegistry.h"

namespace lorimel {

namespace {

// Counts the records before they are arranged, so commands with this test, such as save, stay
// possible while records exist but the arranged list is empty.
bool hasRecords(const Table& table) {
    return table.records.unarrangedCount() > 0;
}

// Counts only the arranged records. With 10 records of which none is arranged, this is false and
// hasRecords is true, so reload and the exports are off while save is on.
bool hasRows(const Table& table) {
    return table.records.arrangedCount() > 0;
}

// Fills the isPossible place of a row that needs no records, since isPossible calls that pointer
// without testing it for null.
bool always(const Table&) {
    return true;
}

// The rows that lead here test only for records or rows, not for a finder, so the null test has to
// stand here; without a finder the command has no effect.
void find(Table& table, TableFinder::Action action) {
    if (table.finder) table.finder->performTextFinderAction(action);
}

// What a function does with these arguments, or with the selected columns before them.
template <auto function, auto... arguments>
void with(Table& table) {
    // The arguments are part of the template, so each use is a plain function whose address fits
    // the run pointer of a row; a lambda that captures them would not. with<changeCase, TitleCase>
    // calls changeCase(table, TitleCase). They must be constants that a template can take, as
    // Encoding("UTF-8") is.
    function(table, arguments...);
}
template <auto function, auto... arguments>
void withColumns(Table& table) {
    // The selected columns are asked for when the command runs, not when the rows are made.
    // withColumns<fitColumns, AverageValue> calls fitColumns(table, table.selectedColumns(),
    // AverageValue), and withColumns<hideColumns> passes the columns alone.
    function(table, table.selectedColumns(), arguments...);
}

// The values have no names here, so a new row must keep to the order of the fields in CommandOn. A
// row without an event leaves it null, and run then counts nothing. Names must be unique, because
// findCommand returns the first match, and so must keys, because in commandWithKeys the last row
// with the same keys wins. No row sets isOn, so showState leaves the items of these commands
// alone.
constexpr Command commandRows[] = {
    {"load", MenuGroup::Open, "&Open...", "Ctrl+O", always, askForFiles, "ae_lr_menu_file_open"},

    {"save", MenuGroup::Save, "&Save", "Ctrl+S", hasRecords, save, "ae_lr_menu_file_save"},
    {"saveForce", MenuGroup::Save, "Save &All Rows", "Ctrl+Shift+S", hasRecords, saveAllValues,
     "ae_lr_menu_file_save_force"},
    {"reload", MenuGroup::Save, "&Reload", "Ctrl+R", hasRows, reload, "ae_lr_menu_file_reload"},

    {"removeSelectedRows", MenuGroup::RemoveRows, "Remo&ve Rows", "Ctrl+-", hasSelection, removeRows,
     "ae_lr_menu_file_remove_rows"},

    {"loadFromMusic", MenuGroup::Music, "&Import from Music...", "", isMusicIdle, importFromMusic,
     "ae_lr_menu_file_import_tunes"},
    {"reloadMusic", MenuGroup::Music, "Reloa&d Music...", "", isMusicIdle, reloadMusic,
     "ae_lr_menu_file_reload_tunes"},

    {"exportTagsTunesPlaylist", MenuGroup::Export, "&To Music...", "", hasRows, exportToMusic,
     "ae_lr_menu_file_export_tunes"},
    {"exportTagsPlaylist", MenuGroup::Export, "To &Playlist File...", "Ctrl+Shift+E", hasRows, exportPlaylist,
     "ae_lr_menu_file_export_playlist"},
    {"exportTagsCSVFile", MenuGroup::Export, "To &CSV File...", "", hasRows, exportCSV,
     "ae_lr_menu_file_export_csv"},
    {"exportTagsTextFile", MenuGroup::Export, "To Text &File...", "", hasRows, exportText,
     "ae_lr_menu_file_export_text"},

    {"showFileInFinder", MenuGroup::Files, "Show in &File Manager", "Ctrl+Shift+R", hasCurrentFile,
     showInFileManager, "ae_lr_menu_file_show_in_finder"},
    {"stripTagsOfSelectedRows", MenuGroup::Files, "Strip Ta&gs...", "", hasSelection, stripTags,
     "ae_lr_menu_file_strip_tags"},
    {"removeSelectedRowsAndMoveToTrash", MenuGroup::Files, "&Move to Bin...", "Ctrl+Shift+Del", hasSelection,
     moveToBin, "ae_lr_menu_file_move_to_bin"},

    {"undo", MenuGroup::Revert, "&Revert", "Ctrl+Z", hasSelection, revertCells, "ae_lr_cell_undo"},

    {"cut", MenuGroup::Clipboard, "Cu&t", "Ctrl+X", hasSelection, cutCells},
    {"copy", MenuGroup::Clipboard, "&Copy", "Ctrl+C", hasSelection, copyCells},
    {"copyFile", MenuGroup::Clipboard, "Cop&y Files", "Ctrl+Shift+C", hasSelection, copyFiles},
    {"paste", MenuGroup::Clipboard, "&Paste", "Ctrl+V", canPaste, pasteCells},
    {"deleteSelectedContent", MenuGroup::Clipboard, "Cle&ar", "Del", hasSelection, clearCells,
     "ae_lr_cell_clear"},

    {"editCurrentCell", MenuGroup::EditCell, "E&dit Cell", "F2", canEditCell, editCell},
    {"renameFiles", MenuGroup::EditCell, "Re&name Files...", "", hasRows, renameFiles,
     "ae_lr_menu_edit_rename_files"},
    {"replaceArtwork", MenuGroup::EditCell, "Replace Artwor&k...", "", hasRows, replaceArtwork,
     "ae_lr_menu_edit_replace_artwork"},

    {"loadTagsFromPaths", MenuGroup::LoadTags, "&From File and Folder Names", "", hasEditableCells,
     loadTagsFromPaths, "ae_lr_menu_edit_load_tags_paths"},
    {"loadTagsFromTunes", MenuGroup::LoadTags, "From &Music", "", hasEditableCells, loadTagsFromMusic,
     "ae_lr_menu_edit_load_tags_tunes"},
    {"loadTagsFromNetwork", MenuGroup::LoadTags, "From &Network", "Ctrl+L", hasEditableCells,
     loadTagsFromNetwork, "ae_lr_menu_edit_load_tags_network"},
    {"loadTagsAdvanced", MenuGroup::LoadTags, "&Advanced...", "Ctrl+Shift+L", hasEditableCells,
     loadTagsFromChosenSources, "ae_lr_menu_edit_load_tags_network"},

    {"selectAll", MenuGroup::Select, "S&elect All", "Ctrl+A", hasSelection, selectAll,
     "ae_lr_menu_edit_select_all"},
    {"deselectAll", MenuGroup::None, "Deselect All", "Ctrl+Shift+A", hasSelection, deselectAll},
    {"selectAllCellsOfActiveColumn", MenuGroup::Select, "&Select Column", "Ctrl+Space", hasSelection,
     selectColumns, "ae_lr_menu_edit_select_column"},
    {"selectAllCellsOfSelectedRows", MenuGroup::Select, "Select Ro&w", "Shift+Space", hasSelection,
     selectRows, "ae_lr_menu_edit_select_row"},

    {"performTextFinderActionShowFindInterface", MenuGroup::Find, "&Find...", "Ctrl+F", hasRecords,
     with<find, TableFinder::ShowFind>},
    {"performTextFinderActionShowReplaceInterface", MenuGroup::Find, "Find &and Replace...", "Ctrl+H",
     hasRecords, with<find, TableFinder::ShowReplace>},
    {"findNext", MenuGroup::Find, "Find &Next", "Ctrl+G; F3", hasRows, with<find, TableFinder::FindNext>},
    {"findPrevious", MenuGroup::Find, "Find &Previous", "Ctrl+Shift+G; Shift+F3", hasRows,
     with<find, TableFinder::FindPrevious>},
    {"replaceAndFindNext", MenuGroup::Find, "&Replace and Find Next", "", hasRows,
     with<find, TableFinder::ReplaceAndFind>},
    {"replaceAll", MenuGroup::Find, "R&eplace All", "", hasRows, with<find, TableFinder::ReplaceAll>},
    {"useSelectionForFind", MenuGroup::Find, "&Use Selection for Find", "Ctrl+E", hasRows,
     with<find, TableFinder::UseSelection>},

    {"removeExtraSpaces", MenuGroup::Texts, "Remo&ve Extra Spaces", "", hasEditableCells, removeExtraSpaces,
     "ae_lr_menu_edit_remove_extra_spaces"},
    {"removeExtraCharacters", MenuGroup::Texts, "Rem&ove Extra Characters", "", hasEditableCells,
     removeExtraCharacters, "ae_lr_menu_edit_remove_extra_characters"},
    {"sentenceCase", MenuGroup::ChangeCase, "Sentence case", "", hasEditableCells,
     with<changeCase, SentenceCase>},
    {"capitalizeWords", MenuGroup::ChangeCase, "Capitalize Every Word", "", hasEditableCells,
     with<changeCase, CapitalizedWords>},
    {"titleCase", MenuGroup::ChangeCase, "Title Case", "", hasEditableCells, with<changeCase, TitleCase>},
    {"lowerCase", MenuGroup::ChangeCase, "lower case", "", hasEditableCells, with<changeCase, LowerCase>},
    {"upperCase", MenuGroup::ChangeCase, "UPPER CASE", "", hasEditableCells, with<changeCase, UpperCase>},
    {"fixEncodingUTF8", MenuGroup::FixEncoding, "Unicode (UTF-8)", "", hasEditableCells,
     with<fixEncoding, Encoding("UTF-8")>},
    {"fixEncodingWindows1250", MenuGroup::FixEncoding, "Central European (Windows-1250)", "",
     hasEditableCells, with<fixEncoding, Encoding("CP1250")>},
    {"fixEncodingWindows1251", MenuGroup::FixEncoding, "Cyrillic (Windows-1251)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1251")>},
    {"fixEncodingKOI8R", MenuGroup::FixEncoding, "Cyrillic (KOI8-R)", "", hasEditableCells,
     with<fixEncoding, Encoding("KOI8-R")>},
    {"fixEncodingWindows1253", MenuGroup::FixEncoding, "Greek (Windows-1253)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1253")>},
    {"fixEncodingWindows1254", MenuGroup::FixEncoding, "Turkish (Windows-1254)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1254")>},
    {"fixEncodingWindows1255", MenuGroup::FixEncoding, "Hebrew (Windows-1255)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1255")>},
    {"fixEncodingWindows1256", MenuGroup::FixEncoding, "Arabic (Windows-1256)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1256")>},
    {"fixEncodingWindows1257", MenuGroup::FixEncoding, "Baltic (Windows-1257)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1257")>},
    {"fixEncodingWindows874", MenuGroup::FixEncoding, "Thai (Windows-874)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP874")>},
    {"fixEncodingWindows1258", MenuGroup::FixEncoding, "Vietnamese (Windows-1258)", "", hasEditableCells,
     with<fixEncoding, Encoding("CP1258")>},
    {"fixEncodingShiftJIS", MenuGroup::FixEncoding, "Japanese (Shift JIS)", "", hasEditableCells,
     with<fixEncoding, Encoding("SHIFT_JIS")>},
    {"fixEncodingEUCJapanese", MenuGroup::FixEncoding, "Japanese (EUC)", "", hasEditableCells,
     with<fixEncoding, Encoding("EUC-JP")>},
    {"fixEncodingEUCKorean", MenuGroup::FixEncoding, "Korean (EUC)", "", hasEditableCells,
     with<fixEncoding, Encoding("EUC-KR")>},
    {"fixEncodingGB18030", MenuGroup::FixEncoding, "Chinese, simplified (GB18030)", "", hasEditableCells,
     with<fixEncoding, Encoding("GB18030")>},
    {"fixEncodingBig5", MenuGroup::FixEncoding, "Chinese, traditional (Big5)", "", hasEditableCells,
     with<fixEncoding, Encoding("BIG5")>},

    {"searchGoogleArtist", MenuGroup::WebSearch, "Google: Artist", "", hasArtist,
     with<searchWeb, GoogleArtist>, "ae_lr_menu_file_web_search_gogle_artist"},
    {"searchGoogleArtistAlbum", MenuGroup::WebSearch, "Google: Artist and Album", "", hasArtistOrAlbum,
     with<searchWeb, GoogleAlbum>, "ae_lr_menu_file_web_search_gogle_artist_album"},
    {"searchGoogleArtistTitle", MenuGroup::WebSearch, "Google: Artist and Title", "", hasArtistOrTitle,
     with<searchWeb, GoogleTitle>, "ae_lr_menu_file_web_search_gogle_artist_title"},
    {"searchGoogleArtistTitleLyrics", MenuGroup::WebSearch, "Google: Lyrics", "", hasArtistOrTitle,
     with<searchWeb, GoogleLyrics>, "ae_lr_menu_file_web_search_gogle_artist_title_lyrics"},
    {"searchGeniusArtistTitleLyrics", MenuGroup::WebSearch, "Genius: Lyrics", "", hasArtistOrTitle,
     with<searchWeb, GeniusLyrics>, "ae_lr_menu_file_web_search_genius_artist_title_lyrics"},
    {"searchMusicBrainzArtistAlbum", MenuGroup::WebSearch, "MusicBrainz: Artist and Album", "",
     hasArtistOrAlbum, with<searchWeb, MusicBrainzAlbum>,
     "ae_lr_menu_file_web_search_musicbrainz_artist_album"},
    {"searchMusicBrainzArtistTitle", MenuGroup::WebSearch, "MusicBrainz: Artist and Title", "",
     hasArtistOrTitle, with<searchWeb, MusicBrainzTitle>,
     "ae_lr_menu_file_web_search_musicbrainz_artist_title"},
    {"searchDiscogsArtistAlbum", MenuGroup::WebSearch, "Discogs: Artist and Album", "", hasArtistOrAlbum,
     with<searchWeb, DiscogsAlbum>, "ae_lr_menu_file_web_search_discogs_artist_album"},
    {"searchDiscogsArtistTitle", MenuGroup::WebSearch, "Discogs: Artist and Title", "", hasArtistOrTitle,
     with<searchWeb, DiscogsTitle>, "ae_lr_menu_file_web_search_discogs_artist_title"},
    {"searchIFPIArtistAlbum", MenuGroup::WebSearch, "ISRC: Artist and Album", "", hasArtistOrAlbum,
     with<searchWeb, IFPIAlbum>, "ae_lr_menu_file_web_search_ifpi_artist_album"},
    {"searchIFPIArtistTitle", MenuGroup::WebSearch, "ISRC: Artist and Title", "", hasArtistOrTitle,
     with<searchWeb, IFPITitle>, "ae_lr_menu_file_web_search_ifpi_artist_title"},
    {"searchIFPIISRC", MenuGroup::WebSearch, "ISRC: Code", "", hasRecordingCode, with<searchWeb, IFPICode>,
     "ae_lr_menu_file_web_search_ifpi_isrc"},
    {"moveRowUp", MenuGroup::MoveRows, "&Move Row Up", "Alt+Up", canMoveUp, moveUp},
    {"moveRowDown", MenuGroup::MoveRows, "Move Row Down", "Alt+Down", canMoveDown, moveDown},

    {"showAllColumns", MenuGroup::ShowColumns, "&Show All Columns", "Ctrl+Meta+Up", hasRows, showAllColumns,
     "ae_lr_menu_view_column_show_all"},
    {"autoFitActiveColumn", MenuGroup::FitColumns, "&Auto Fit Column", "Ctrl+Left", hasRows,
     withColumns<fitColumns, AverageValue>},
    {"autoFitAllColumns", MenuGroup::FitColumns, "Auto &Fit All Columns", "Ctrl+Meta+Left", hasRows,
     with<fitAllColumns, AverageValue>},

    // In the menus of the columns, where the first three are for the column of the menu.
    {"autoSizeColumn", MenuGroup::None, "Auto Size Column", "Ctrl+Right", hasRecords,
     withColumns<fitColumns, WidestValue>},
    {"hideColumn", MenuGroup::None, "Hide Column", "Ctrl+Meta+Down", hasRecords, withColumns<hideColumns>},
    {"hideOtherColumns", MenuGroup::None, "Hide Other Columns", "", hasRecords,
     withColumns<hideOtherColumns>},
    {"autoSizeAllColumns", MenuGroup::None, "Auto Size All Columns", "Ctrl+Meta+Right", hasRecords,
     with<fitAllColumns, WidestValue>},
    {"hideEmptyColumns", MenuGroup::None, "Hide Empty Columns", "", canHideEmptyColumns, hideEmptyColumns,
     "ae_lr_menu_view_column_hide_empty"},
    {"showNonEmptyColumns", MenuGroup::None, "Show Non-Empty Columns", "", hasRows, showFilledColumns,
     "ae_lr_menu_view_column_show_nonempty"},
    {"showDefaultColumns", MenuGroup::None, "Show Default Columns", "", hasRecords, showDefaultColumns,
     "ae_lr_menu_view_column_show_default"},
};

} // namespace

// The span points at the constant rows, which live as long as the program, so callers may keep
// pointers to a Command.
std::span<const Command> commands() {
    return commandRows;
}

const Command* findCommand(const QString& name) {
    // Goes to the template in the header. That needs a span to deduce its type, so commands() is
    // passed and not the array itself. An unknown name gives null, which answer turns into an
    // empty optional.
    return findCommand(commands(), name);
}

const Command* commandWithKeys(QKeyCombination keys) {
    // Built once, at the first call, also when several threads come at the same time. The map is
    // never deleted, so no destructor runs for it when the program ends. It holds pointers into
    // commandRows, which do not move.
    static const auto* const byKeys = [] {
        auto* map = new QHash<QKeySequence, const Command*>;
        // A row with several keys gets an entry for each: "Ctrl+G; F3" is split at the "; " and
        // both lead to findNext. The loop takes references, not copies, since the addresses are
        // kept.
        for (const Command& command : commandRows)
            for (const QKeySequence& each : QKeySequence::listFromString(QLatin1String(command.keys)))
                map->insert(each, &command);
        return map;
    }();
    // The combination becomes a sequence of one stroke, so a row whose keys were two strokes after
    // each other would not be found here. Keys that no row has give null.
    return byKeys->value(keys);
}

bool isPossible(const Table& table, const Command& command) {
    // With an open sheet on the table's page the command's own test is not even called. Without
    // one that test alone decides, so it must cope with an empty table, too.
    return !SheetRegistry::sheetOf(table.page()) && command.isPossible(table);
}

void run(Table& table, const Command& command) {
    // Callers need not test first. A command that is not possible now is dropped in silence: no
    // event is counted and no signal sent.
    if (!isPossible(table, command)) return;
    if (command.event) VQUsageEventRecord(command.event);
    // Stands before perform: what listeners do in answer, such as ending an edit, comes before the
    // work, and a report they cause is made old by perform.
    if (command.group != MenuGroup::Find) Q_EMIT table.commandBegins(); // the find bar reads an open edit
    perform(table, command.run);
}

void perform(Table& table, const std::function<void(Table&)>& work) {
    // Must come before the work, because the work may make a report of its own, which would
    // otherwise be marked old at once.
    Q_EMIT table.reportIsOld(); // also what the end of an edit has just told
    work(table);
    // The work has returned by now, so one call stands for all that it changed, however many
    // cells. Changes that work makes later, after its return, are not covered by this call.
    table.records.announceNow();
}

// Makes an item without a parent, so the caller has to see to it that something owns it. Name,
// title and keys are read as Latin-1 and must keep to its characters.
QAction* newItem(const char* name, const char* title, const char* keys) {
    auto* item = new QAction(QLatin1String(title));
    item->setShortcuts(QKeySequence::listFromString(QLatin1String(keys)));
    // The item holds the name and not the Command, so whatever answers to that name acts. It must
    // match the name in the row exactly, also in upper and lower case.
    Responder::setAction(item, QLatin1String(name));
    return item;
}

} // namespace lorimel
