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

bool hasRecords(const Table& table) {
    return table.records.unarrangedCount() > 0;
}

bool hasRows(const Table& table) {
    return table.records.arrangedCount() > 0;
}

bool always(const Table&) {
    return true;
}

void find(Table& table, int action) {
    if (table.finder) table.finder->performTextFinderAction(action);
}

constexpr Command table[] = {
    {"load", MenuGroup::Open, "Open...", "Ctrl+O", always, askForFiles, "ae_lr_menu_file_open"},

    {"save", MenuGroup::Save, "Save", "Ctrl+S", hasRecords, save, "ae_lr_menu_file_save"},
    {"saveForce", MenuGroup::Save, "Save All Rows", "Ctrl+Shift+S", hasRecords, saveAllValues,
     "ae_lr_menu_file_save_force"},
    {"reload", MenuGroup::Save, "Reload", "Ctrl+R", hasRows, reload, "ae_lr_menu_file_reload"},

    {"removeSelectedRows", MenuGroup::RemoveRows, "Remove Rows", "Ctrl+-", hasSelection, removeRows,
     "ae_lr_menu_file_remove_rows"},

    {"loadFromMusic", MenuGroup::Music, "Import from Music...", "", isMusicIdle, importFromMusic,
     "ae_lr_menu_file_import_tunes"},
    {"reloadMusic", MenuGroup::Music, "Reload Music...", "", isMusicIdle, reloadMusic,
     "ae_lr_menu_file_reload_tunes"},

    {"exportTagsTunesPlaylist", MenuGroup::Export, "To Music...", "", hasRows, exportToMusic,
     "ae_lr_menu_file_export_tunes"},
    {"exportTagsPlaylist", MenuGroup::Export, "To Playlist File...", "Ctrl+Shift+E", hasRows, exportPlaylist,
     "ae_lr_menu_file_export_playlist"},
    {"exportTagsCSVFile", MenuGroup::Export, "To CSV File...", "", hasRows, exportCSV,
     "ae_lr_menu_file_export_csv"},
    {"exportTagsTextFile", MenuGroup::Export, "To Text File...", "", hasRows, exportText,
     "ae_lr_menu_file_export_text"},

    {"showFileInFinder", MenuGroup::Files, "Show in File Manager", "Ctrl+Shift+R", hasCurrentFile,
     showInFileManager, "ae_lr_menu_file_show_in_finder"},
    {"stripTagsOfSelectedRows", MenuGroup::Files, "Strip Tags...", "", hasSelection, stripTags,
     "ae_lr_menu_file_strip_tags"},
    {"removeSelectedRowsAndMoveToTrash", MenuGroup::Files, "Move to Bin...", "Ctrl+Shift+Del", hasSelection,
     moveToBin, "ae_lr_menu_file_move_to_bin"},

    {"undo", MenuGroup::Revert, "Revert", "Ctrl+Z", hasSelection, revertCells, "ae_lr_cell_undo"},

    {"cut", MenuGroup::Clipboard, "Cut", "Ctrl+X", hasSelection, cutCells},
    {"copy", MenuGroup::Clipboard, "Copy", "Ctrl+C", hasSelection, copyCells},
    {"copyFile", MenuGroup::Clipboard, "Copy Files", "Ctrl+Shift+C", hasSelection, copyFiles},
    {"paste", MenuGroup::Clipboard, "Paste", "Ctrl+V", canPaste, pasteCells},
    {"deleteSelectedContent", MenuGroup::Clipboard, "Clear", "Del", hasSelection, clearCells,
     "ae_lr_cell_clear"},

    {"editCurrentCell", MenuGroup::EditCell, "Edit Cell", "F2", canEditCell, editCell},
    {"renameFiles", MenuGroup::EditCell, "Rename Files...", "", hasRows, renameFiles,
     "ae_lr_menu_edit_rename_files"},
    {"replaceArtwork", MenuGroup::EditCell, "Replace Artwork...", "", hasRows, replaceArtwork,
     "ae_lr_menu_edit_replace_artwork"},

    {"loadTagsFromPaths", MenuGroup::LoadTags, "From File and Folder Names", "", hasEditableCells,
     loadTagsFromPaths, "ae_lr_menu_edit_load_tags_paths"},
    {"loadTagsFromTunes", MenuGroup::LoadTags, "From Music", "", hasEditableCells, loadTagsFromMusic,
     "ae_lr_menu_edit_load_tags_tunes"},
    {"loadTagsFromNetwork", MenuGroup::LoadTags, "From Network", "Ctrl+L", hasEditableCells,
     loadTagsFromNetwork, "ae_lr_menu_edit_load_tags_network"},
    {"loadTagsAdvanced", MenuGroup::LoadTags, "Advanced...", "Ctrl+Shift+L", hasEditableCells,
     loadTagsFromChosenSources, "ae_lr_menu_edit_load_tags_network"},

    {"selectAll", MenuGroup::Select, "Select All", "Ctrl+A", hasSelection, selectAll,
     "ae_lr_menu_edit_select_all"},
    {"deselectAll", MenuGroup::None, "", "", hasSelection, deselectAll},
    {"selectAllCellsOfActiveColumn", MenuGroup::Select, "Select Column", "Ctrl+Space", hasSelection,
     selectColumns, "ae_lr_menu_edit_select_column"},
    {"selectAllCellsOfSelectedRows", MenuGroup::Select, "Select Row", "Shift+Space", hasSelection, selectRows,
     "ae_lr_menu_edit_select_row"},

    {"performTextFinderActionShowFindInterface", MenuGroup::Find, "Find...", "Ctrl+F", hasRecords, find,
     nullptr, TableFinder::ShowFind, true},
    {"performTextFinderActionShowReplaceInterface", MenuGroup::Find, "Find and Replace...", "Ctrl+H",
     hasRecords, find, nullptr, TableFinder::ShowReplace, true},
    {"performTextFinderActionTagLib", MenuGroup::Find, "Find Next", "Ctrl+G; F3", hasRows, find, nullptr,
     TableFinder::FindNext, true},
    {"performTextFinderActionTagLib", MenuGroup::Find, "Find Previous", "Ctrl+Shift+G; Shift+F3", hasRows,
     find, nullptr, TableFinder::FindPrevious, true},
    {"performTextFinderActionTagLib", MenuGroup::Find, "Replace and Find Next", "", hasRows, find, nullptr,
     TableFinder::ReplaceAndFind, true},
    {"performTextFinderActionTagLib", MenuGroup::Find, "Replace All", "", hasRows, find, nullptr,
     TableFinder::ReplaceAll, true},
    {"performTextFinderActionTagLib", MenuGroup::Find, "Use Selection for Find", "Ctrl+E", hasRows, find,
     nullptr, TableFinder::UseSelection, true},

    {"removeExtraSpaces", MenuGroup::Texts, "Remove Extra Spaces", "", hasEditableCells, removeExtraSpaces,
     "ae_lr_menu_edit_remove_extra_spaces"},
    {"removeExtraCharacters", MenuGroup::Texts, "Remove Extra Characters", "", hasEditableCells,
     removeExtraCharacters, "ae_lr_menu_edit_remove_extra_characters"},
    {"changeCase", MenuGroup::ChangeCase, "Sentence case", "", hasEditableCells, changeCase, nullptr,
     SentenceCase},
    {"changeCase", MenuGroup::ChangeCase, "Capitalize Every Word", "", hasEditableCells, changeCase, nullptr,
     CapitalizedWords},
    {"changeCase", MenuGroup::ChangeCase, "Title Case", "", hasEditableCells, changeCase, nullptr, TitleCase},
    {"changeCase", MenuGroup::ChangeCase, "lower case", "", hasEditableCells, changeCase, nullptr, LowerCase},
    {"changeCase", MenuGroup::ChangeCase, "UPPER CASE", "", hasEditableCells, changeCase, nullptr, UpperCase},
    {"fixEncoding", MenuGroup::FixEncoding, "Unicode (UTF-8)", "", hasEditableCells, fixEncoding, nullptr, 4},
    {"fixEncoding", MenuGroup::FixEncoding, "Central European (Windows-1250)", "", hasEditableCells,
     fixEncoding, nullptr, 15},
    {"fixEncoding", MenuGroup::FixEncoding, "Cyrillic (Windows-1251)", "", hasEditableCells, fixEncoding,
     nullptr, 11},
    {"fixEncoding", MenuGroup::FixEncoding, "Cyrillic (KOI8-R)", "", hasEditableCells, fixEncoding, nullptr,
     -0x0A02},
    {"fixEncoding", MenuGroup::FixEncoding, "Greek (Windows-1253)", "", hasEditableCells, fixEncoding,
     nullptr, 13},
    {"fixEncoding", MenuGroup::FixEncoding, "Turkish (Windows-1254)", "", hasEditableCells, fixEncoding,
     nullptr, 14},
    {"fixEncoding", MenuGroup::FixEncoding, "Hebrew (Windows-1255)", "", hasEditableCells, fixEncoding,
     nullptr, -0x0505},
    {"fixEncoding", MenuGroup::FixEncoding, "Arabic (Windows-1256)", "", hasEditableCells, fixEncoding,
     nullptr, -0x0506},
    {"fixEncoding", MenuGroup::FixEncoding, "Baltic (Windows-1257)", "", hasEditableCells, fixEncoding,
     nullptr, -0x0507},
    {"fixEncoding", MenuGroup::FixEncoding, "Thai (Windows-874)", "", hasEditableCells, fixEncoding, nullptr,
     -0x041D},
    {"fixEncoding", MenuGroup::FixEncoding, "Vietnamese (Windows-1258)", "", hasEditableCells, fixEncoding,
     nullptr, -0x0508},
    {"fixEncoding", MenuGroup::FixEncoding, "Japanese (Shift JIS)", "", hasEditableCells, fixEncoding,
     nullptr, 8},
    {"fixEncoding", MenuGroup::FixEncoding, "Japanese (EUC)", "", hasEditableCells, fixEncoding, nullptr, 3},
    {"fixEncoding", MenuGroup::FixEncoding, "Korean (EUC)", "", hasEditableCells, fixEncoding, nullptr,
     -0x0940},
    {"fixEncoding", MenuGroup::FixEncoding, "Chinese, simplified (GB18030)", "", hasEditableCells,
     fixEncoding, nullptr, -0x0632},
    {"fixEncoding", MenuGroup::FixEncoding, "Chinese, traditional (Big5)", "", hasEditableCells, fixEncoding,
     nullptr, -0x0A03},

    {"searchGoogleArtist", MenuGroup::WebSearch, "Google: Artist", "", hasArtist, searchWeb,
     "ae_lr_menu_file_web_search_gogle_artist", GoogleArtist},
    {"searchGoogleArtistAlbum", MenuGroup::WebSearch, "Google: Artist and Album", "", hasArtistOrAlbum,
     searchWeb, "ae_lr_menu_file_web_search_gogle_artist_album", GoogleAlbum},
    {"searchGoogleArtistTitle", MenuGroup::WebSearch, "Google: Artist and Title", "", hasArtistOrTitle,
     searchWeb, "ae_lr_menu_file_web_search_gogle_artist_title", GoogleTitle},
    {"searchGoogleArtistTitleLyrics", MenuGroup::WebSearch, "Google: Lyrics", "", hasArtistOrTitle, searchWeb,
     "ae_lr_menu_file_web_search_gogle_artist_title_lyrics", GoogleLyrics},
    {"searchGeniusArtistTitleLyrics", MenuGroup::WebSearch, "Genius: Lyrics", "", hasArtistOrTitle, searchWeb,
     "ae_lr_menu_file_web_search_genius_artist_title_lyrics", GeniusLyrics},
    {"searchMusicBrainzArtistAlbum", MenuGroup::WebSearch, "MusicBrainz: Artist and Album", "",
     hasArtistOrAlbum, searchWeb, "ae_lr_menu_file_web_search_musicbrainz_artist_album", MusicBrainzAlbum},
    {"searchMusicBrainzArtistTitle", MenuGroup::WebSearch, "MusicBrainz: Artist and Title", "",
     hasArtistOrTitle, searchWeb, "ae_lr_menu_file_web_search_musicbrainz_artist_title", MusicBrainzTitle},
    {"searchDiscogsArtistAlbum", MenuGroup::WebSearch, "Discogs: Artist and Album", "", hasArtistOrAlbum,
     searchWeb, "ae_lr_menu_file_web_search_discogs_artist_album", DiscogsAlbum},
    {"searchDiscogsArtistTitle", MenuGroup::WebSearch, "Discogs: Artist and Title", "", hasArtistOrTitle,
     searchWeb, "ae_lr_menu_file_web_search_discogs_artist_title", DiscogsTitle},
    {"searchIFPIArtistAlbum", MenuGroup::WebSearch, "ISRC: Artist and Album", "", hasArtistOrAlbum, searchWeb,
     "ae_lr_menu_file_web_search_ifpi_artist_album", IFPIAlbum},
    {"searchIFPIArtistTitle", MenuGroup::WebSearch, "ISRC: Artist and Title", "", hasArtistOrTitle, searchWeb,
     "ae_lr_menu_file_web_search_ifpi_artist_title", IFPITitle},
    {"searchIFPIISRC", MenuGroup::WebSearch, "ISRC: Code", "", hasRecordingCode, searchWeb,
     "ae_lr_menu_file_web_search_ifpi_isrc", IFPICode},
    {"moveRowUp", MenuGroup::MoveRows, "Move Row Up", "Alt+Up", canMoveUp, moveUp},
    {"moveRowDown", MenuGroup::MoveRows, "Move Row Down", "Alt+Down", canMoveDown, moveDown},

    {"showAllColumns", MenuGroup::ShowColumns, "Show All Columns", "Ctrl+Meta+Up", hasRows, showAllColumns,
     "ae_lr_menu_view_column_show_all"},
    {"autoFitActiveColumn", MenuGroup::FitColumns, "Auto Fit Column", "Ctrl+Left", hasRows,
     averageSelectedColumns},
    {"autoFitAllColumns", MenuGroup::FitColumns, "Auto Fit All Columns", "Ctrl+Meta+Left", hasRows,
     averageAllColumns},
    // In the menus of the columns.
    {"autoSizeColumn", MenuGroup::None, "", "", hasRows, fitSelectedColumns},
    {"autoSizeAllColumns", MenuGroup::None, "", "", hasRows, fitAllColumns},
    {"showDefaultColumns", MenuGroup::None, "", "", hasRows, showDefaultColumns,
     "ae_lr_menu_view_column_show_default"},
    {"showAllCategoryColumns", MenuGroup::None, "", "", hasRows, showCategory},
    {"hideAllCategoryColumns", MenuGroup::None, "", "", hasRows, hideCategory},
    {"hideColumn", MenuGroup::None, "", "", hasRows, hideColumns},
    {"hideOtherColumns", MenuGroup::None, "", "", hasRows, hideOtherColumns},
    {"toggleColumn", MenuGroup::None, "", "", hasRows, toggleColumn},
    {"hideEmptyColumns", MenuGroup::None, "", "", canHideEmptyColumns, hideEmptyColumns,
     "ae_lr_menu_view_column_hide_empty"},
    {"showNonEmptyColumns", MenuGroup::None, "", "", hasRows, showFilledColumns,
     "ae_lr_menu_view_column_show_nonempty"},
};

} // namespace

std::span<const Command> commands() {
    return table;
}

const Command* findCommand(const QString& name) {
    const auto* found = std::ranges::find_if(
        table, [&](const Command& command) { return name == QLatin1String(command.name); });
    return found == std::end(table) ? nullptr : found;
}

bool isPossible(const Table& table, const Command& command) {
    return !SheetRegistry::sheetOf(table.page()) && command.isPossible(table);
}

void run(Table& table, const Command& command, int tag) {
    if (!isPossible(table, command)) return;
    if (command.event) VQUsageEventRecord(command.event);
    if (!command.readsOpenEdit) Q_EMIT table.commandBegins();
    Q_EMIT table.reportIsOld(); // also what the end of an edit has just told
    command.run(table, tag ? tag : command.tag);
    table.records.announceNow();
}

} // namespace lorimel
