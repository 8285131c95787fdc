/*
 * Turns the tags of a song into lists of names to search for. addName() brings a name into the
 * form that is searched and leaves out what is already listed, and addShortName() also leaves out
 * names that overlap with a listed one. The order of the calls is therefore the order in which the
 * names stand, and an earlier name can keep a later one out.
 */
#include "loadtags/NetworkQuery.h"

#include <algorithm>

#include "loadtags/NameCleanup.h"
#include "loadtags/PathTags.h"
#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Names = std::vector<std::string>;

bool isAmong(const Names& names, const std::string& name) {
    return std::ranges::any_of(
        names, [&](const std::string& other) { return fitOfNames(other, name) == Fit::Same; });
}

// Whether each name of either list is also in the other.
bool areSame(const Names& a, const Names& b) {
    const auto isIn = [](const Names& names) {
        return [&names](const std::string& name) { return isAmong(names, name); };
    };
    return std::ranges::all_of(a, isIn(b)) && std::ranges::all_of(b, isIn(a));
}

void addName(Names& names, std::string_view name) {
    const bool isOfSigns = isNameOfSigns(name);
    const std::string searched =
        isOfSigns ? std::string(trimBlanks(name)) : VQStringMatchVariants(name, StringStripPunctuation);
    // An empty result is dropped here too, because all_of is true for an empty range. A title of
    // digits such as "1999" doesn't get into the list, though wholeTitle may still hold it.
    if (!isOfSigns && (VQStringIsPlaceholderName(searched) || std::ranges::all_of(searched, isDigitByte)))
        return;
    if (!isAmong(names, searched)) names.push_back(searched);
}

// A name that only says more than a known one, such as "Queen + Paul Rodgers", finds no more than that.
void addShortName(Names& names, std::string_view name) {
    // Works in both directions: if the longer name came first, the short one within it is left
    // out.
    const auto overlaps = [name = VQStringMatchVariants(name, StringStripPunctuation)](const auto& other) {
        return VQStrCaseStr(other, name) || VQStrCaseStr(name, other);
    };
    if (std::ranges::none_of(names, overlaps)) addName(names, name);
}

std::string cleaned(std::string_view name) {
    return VQTagLibImportCleanName(VQTextStripLeadingNumber(name));
}

} // namespace

bool VQTagLibImportNetworkQuery::artistDiffersFromAlbum() const {
    // Two empty lists are the same to areSame(), so missing artists have to be asked about first,
    // or they would count as an album named after its artist.
    return artists.empty() || !areSame(artists, albums);
}

bool VQTagLibImportNetworkQueryEquals(const VQTagLibImportNetworkQuery& a,
                                      const VQTagLibImportNetworkQuery& b) {
    return areSame(a.artists, b.artists) && areSame(a.albums, b.albums) && areSame(a.titles, b.titles);
}

VQTagLibImportNetworkQuery VQTagLibImportNetworkQueryFromTags(const TagDictionary& values,
                                                              const Fields& wanted) {
    VQTagLibImportNetworkQuery query;
    query.wantsYear = wanted.contains("year");
    query.wantsGenre = wanted.contains("genre");
    query.wantsTags = wanted.contains("tags");

    const auto nameOf = [&values](TagName key) { return VQTextUnderscoresToSpaces(valueOf(values, key)); };

    // A title may hold more than itself: "Artist - Album - Title".
    const std::string title = nameOf("title"), cleanedTitle = cleaned(title);
    const TagDictionary guessed = VQTagLibImportTagsFromName(cleanedTitle, ImportPathTexts);

    addShortName(query.artists, nameOf("artist"));
    addShortName(query.artists, nameOf("albumArtist"));
    addShortName(query.artists, valueOf(guessed, "artist"));
    addShortName(query.artists, nameOf("artist2"));
    addShortName(query.artists, nameOf("artist3"));
    addShortName(query.albums, nameOf("album"));
    addShortName(query.albums, nameOf("album2"));

    if (!standsForNoName(title)) query.wholeTitle = title;
    query.wholeAlbum = VQStringUnicodeNormalize(nameOf("album"));
    // Goes from the title as written to what cleaning leaves of it. The guessed albums are tried
    // as titles too, since a part between dashes may have been taken for the wrong thing.
    addName(query.titles, title);
    addName(query.titles, valueOf(guessed, "title"));
    for (const TagName key : {TagName("album"), TagName("album2")}) {
        const std::string album = valueOf(guessed, key);
        addName(query.titles, album);
        addName(query.titles, cleaned(album));
    }
    addName(query.titles, cleanedTitle);

    constexpr int longestSide = 20; // numbers above are seldom those of tracks
    const int trackNumber = numberOf(values, "trackNumber");
    // 20 is kept, while 21 becomes 0, as if no number were known.
    query.trackNumber = trackNumber <= longestSide ? trackNumber : 0;
    query.discNumber = numberOf(values, "discNumber");
    query.tracksTotal = numberOf(values, "tracksTotal");
    query.discsTotal = numberOf(values, "discsTotal");
    query.year = numberOf(values, "year");
    return query;
}

} // namespace lorimel
