/*
 * Turns the results of a Discogs search into artists with their album releases. Each result's
 * title is split into artist and album, the artist is looked up or added in the list, and
 * releaseOf builds the release. The words of its format decide status and types and can rule it
 * out, while genre and style are joined into one list of genres. A result that can't be used is
 * skipped without affecting the others.
 */
#include "services/DiscogsReply.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/JsonXml.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

using Words = std::vector<std::string>;
using Text = std::string VQTagLibNetworkRelease::*;

bool holds(const Words& words, std::string_view wanted) {
    return std::any_of(words.begin(), words.end(),
                       [&](const std::string& word) { return equalsIgnoringCase(word, wanted); });
}
bool holdsAny(const Words& words, std::initializer_list<std::string_view> wanted) {
    return std::any_of(wanted.begin(), wanted.end(),
                       [&](std::string_view word) { return holds(words, word); });
}

// The texts of an array, each once.
void collectWords(const rapidjson::Value& result, std::string_view member, Words& words) {
    const rapidjson::Value* array = VQJSONArrayMember(&result, member);
    if (!array) return;
    for (const rapidjson::Value& element : array->GetArray()) {
        const std::string word = VQStringAssignText(VQJSONValueString(&element));
        // Compared without regard to case, so "Rock" and "rock" are kept once, in the spelling
        // that came first.
        if (!hasNoValue(word) && !holds(words, word)) words.push_back(word);
    }
}

struct Title {
    std::string artist, album;
};

// "Artist (2) / Other - Album - Live": the number tells artists of one name apart.
std::optional<Title> splitTitle(std::string_view title) {
    constexpr std::string_view separator = " - ";
    // Only the first separator splits, so the example gives the artist "Artist" and the album
    // "Album - Live".
    const std::size_t end = title.find(separator);
    if (end == title.npos) return {};
    const std::string_view artists = trimBlanks(title.substr(0, end)),
                           album = trimBlanks(title.substr(end + separator.size()));
    // Without a slash the search gives npos, and substr then takes the whole text. Of several
    // artists only the first is kept.
    const std::string_view first = artists.substr(0, artists.find(" / "));
    if (first.empty() || album.empty()) return {};
    return Title{VQStringStripBracketed(VQStringAssignText(first)), VQStringAssignText(album)};
}

// Each row says which member of the release a format word sets, and to what. The member pointer
// lets one loop serve status and both types.
constexpr struct {
    std::string_view word;
    Text text;
    std::string_view value;
} meanings[] = {
    {"Unofficial Release", &VQTagLibNetworkRelease::status, "Unofficial"},
    {"Album", &VQTagLibNetworkRelease::primaryType, "Album"},
    {"LP", &VQTagLibNetworkRelease::primaryType, "Album"},
    {"Single", &VQTagLibNetworkRelease::primaryType, "Single"},
    {"Maxi-Single", &VQTagLibNetworkRelease::primaryType, "Single"},
    {"EP", &VQTagLibNetworkRelease::primaryType, "EP"},
    {"Live", &VQTagLibNetworkRelease::secondaryType, "Live"},
    {"Compilation", &VQTagLibNetworkRelease::secondaryType, "Compilation"},
    {"Sampler", &VQTagLibNetworkRelease::secondaryType, "Compilation"},
};

// Used only when no format word has set a status. The order matters: a cassette is reported as
// such even if it is also "Partially Unofficial".
std::string_view statusOf(const Words& formats) {
    if (holds(formats, "Cassette")) return "Unofficial Cassette";
    if (holdsAny(formats, {"MP3", "File", "FLAC", "AAC", "AIFF"})) return "Unofficial File";
    return holds(formats, "Partially Unofficial") ? "Unofficial Partially" : "Official";
}

std::string_view primaryTypeOf(const Words& formats) {
    // On vinyl the size decides, with 7 inches checked first. Vinyl of another size or none stays
    // without a type, even if a CD is listed too.
    if (holds(formats, "Vinyl")) return holds(formats, "7\"") ? "EP" : holds(formats, "12\"") ? "Album" : "";
    return holdsAny(formats, {"CD", "CD-ROM", "Cassette", "8-Track Cartridge"}) ? "Album" : "";
}

// False for what is never the album of a song file.
bool classify(const Words& formats, VQTagLibNetworkRelease& release) {
    // One such word is enough to drop the result, whatever the other words say.
    if (holdsAny(formats, {"Reissue", "DVD-Video", "PAL", "NTSC", "DVDr", "Transcription", "VHS", "Blu-ray",
                           "UMD", "Betacam SP"}))
        return false;
    // The format words form the outer loop, so of two words for the same member the later one in
    // the reply wins: "LP", "EP" gives the type "EP".
    for (const std::string& format : formats)
        for (const auto& [word, text, value] : meanings)
            if (equalsIgnoringCase(format, word)) release.*text = value;
    // These two only fill gaps; a word from the table has precedence over a guess from the medium.
    if (release.status.empty()) release.status = statusOf(formats);
    if (release.primaryType.empty()) release.primaryType = primaryTypeOf(formats);
    // Settles the case of several types regardless of order: "Compilation", "Live" left "Live"
    // after the loop, and becomes "Compilation" here.
    if (holdsAny(formats, {"Compilation", "Sampler"})) release.secondaryType = "Compilation";
    return true;
}

std::optional<VQTagLibNetworkAlbumRelease> releaseOf(const rapidjson::Value& result,
                                                     const std::string& name) {
    VQTagLibNetworkAlbumRelease release;
    Words formats, genres;
    // Genre and style go into the same list, so a word that occurs in both is kept once.
    collectWords(result, "format", formats);
    collectWords(result, "genre", genres);
    collectWords(result, "style", genres);
    if (!classify(formats, release) || holdsAny(genres, {"Non-Music", "Interview", "Audiobook"})) return {};
    // A soundtrack is a type here and not a genre. The word leaves the genres in any case, but
    // becomes the type only if the formats gave none, so a live soundtrack stays "Live".
    if (holds(genres, "Soundtrack")) {
        if (release.secondaryType.empty()) release.secondaryType = "Soundtrack";
        std::erase_if(genres,
                      [](const std::string& genre) { return equalsIgnoringCase(genre, "Soundtrack"); });
    }
    release.genres = release.tags = genres;

    release.name = name;
    release.id = std::to_string(VQJSONUnsignedMember(&result, "id"));
    release.year = std::max(0, int(VQJSONUnsignedMember(&result, "year")));
    const std::string_view cover = VQJSONStringMember(&result, "cover_image");
    // A cover address with "spacer.gif" is only a placeholder. Left empty, it doesn't pass for
    // artwork, and the search for a picture can go on.
    if (cover.find("spacer.gif") == cover.npos) release.artworkURL = VQStringAssignText(cover);
    return release;
}

VQTagLibNetworkAlbum& albumsOf(VQTagLibNetworkAlbumList& list, const std::string& artist) {
    const auto found =
        std::find_if(list.albums.begin(), list.albums.end(), [&](const VQTagLibNetworkAlbum& album) {
            return VQStringMatchFuzzy(album.name, artist, StringMatchSame);
        });
    // No id of the artist is read from the results, so "-" is passed in its place, and artists are
    // told apart by name alone.
    return found == list.albums.end() ? list.append(artist, "-") : *found;
}

} // namespace

std::optional<VQTagLibNetworkAlbumList> VQTagLibNetworkDiscogsParseResults(std::string_view reply) {
    rapidjson::Document document;
    document.Parse<rapidjson::kParseIterativeFlag>(reply.data(), reply.size());
    const rapidjson::Value* results =
        document.HasParseError() ? nullptr : VQJSONArrayMember(&document, "results");
    // A reply without the array gives nothing, which the search request reports as a failure. An
    // empty array gives an empty list and counts as a successful search.
    if (!results) return {};

    VQTagLibNetworkAlbumList list;
    for (const rapidjson::Value& result : results->GetArray()) {
        const std::optional<Title> title = splitTitle(VQJSONStringMember(&result, "title"));
        // A title that can't be split names no artist to file the release under.
        if (!title) continue;
        VQTagLibNetworkAlbum& albums = albumsOf(list, title->artist); // also of an artist without any
        if (auto release = releaseOf(result, title->album)) albums.releases.push_back(std::move(*release));
    }
    return list;
}

} // namespace lorimel
