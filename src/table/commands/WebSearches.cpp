/*
 * Turns a search number and the texts of the table's current row into a web address and opens it.
 * currentText reads the artist, album, title and ISRC, addressOf picks the address builder and the
 * parts it gets, and searchWeb hands the result to the workspace. The four has... tests read the
 * same row afresh on each call, so their answers hold only until the current row or its texts
 * change.
 */
#include "commands/WebSearches.h"

#include "appkit/Workspace.h"
#include "services/WebSearch.h"

namespace lorimel {

namespace {

// Having no current record and having a blank field both come back as an empty string, so callers
// can't tell them apart.
std::string currentText(const Table& table, Field field) {
    const VQTagLibRecordPtr record = table.currentRecord();
    return record ? record->song().text(field).toStdString() : std::string();
}

// A part that a search doesn't use is passed as {}. GoogleAlbum, for one, sends artist and album
// but leaves the title blank.
std::string addressOf(int search, const std::string& artist, const std::string& album,
                      const std::string& title, const std::string& code) {
    switch (search) {
        case GoogleArtist:
            return VQWebSearchGoogleURL(artist, {}, {});
        case GoogleAlbum:
            return VQWebSearchGoogleURL(artist, album, {});
        case GoogleTitle:
            return VQWebSearchGoogleURL(artist, {}, title);
        case GoogleLyrics:
            return VQWebSearchGoogleURL(artist, {}, title, "lyrics");
        case GeniusLyrics:
            return VQWebSearchLyricsURL(artist, {}, title);
        case MusicBrainzAlbum:
            return VQMusicBrainzTagLookupURL(artist, album, {});
        case MusicBrainzTitle:
            return VQMusicBrainzTagLookupURL(artist, {}, title);
        case DiscogsAlbum:
            return VQWebSearchDiscogsURL(artist, album, {});
        case DiscogsTitle:
            return VQWebSearchDiscogsURL(artist, {}, title);
        case IFPIAlbum:
            return VQWebSearchISRCArtistURL(artist, album, {});
        case IFPITitle:
            return VQWebSearchISRCArtistURL(artist, {}, title);
        case IFPICode:
            return VQWebSearchISRCCodeURL(code);
        // An unknown number gives an empty address, which searchWeb takes as nothing to open.
        default:
            return {};
    }
}

} // namespace

void searchWeb(Table& table, int search) {
    const std::string address = addressOf(search, currentText(table, "artist"), currentText(table, "album"),
                                          currentText(table, "title"), currentText(table, "ISRC"));
    if (!address.empty()) VQNSWorkspaceOpenURL(QString::fromStdString(address));
}

bool hasArtist(const Table& table) {
    return !currentText(table, "artist").empty();
}
bool hasArtistOrAlbum(const Table& table) {
    return hasArtist(table) || !currentText(table, "album").empty();
}
bool hasArtistOrTitle(const Table& table) {
    return hasArtist(table) || !currentText(table, "title").empty();
}
bool hasRecordingCode(const Table& table) {
    return !currentText(table, "ISRC").empty();
}

} // namespace lorimel
