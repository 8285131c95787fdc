/*
 * Turns XML elements of MusicBrainz replies into the program's own records for artists, releases
 * and relations. VQMusicBrainzParseRelease calls for the credits and the release group first,
 * because the name, secondary type and year of the release depend on them. Credits and relations
 * both go through VQMusicBrainzParseArtist, so an artist without id or name is dropped in either
 * case. The functions keep nothing between calls; the one running state is in RelationReader,
 * which lives for a single relation parse.
 */
#include "services/MusicBrainzElements.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "core/Unicode.h"
#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "services/TagWords.h"
#include "services/XmlReply.h"

using tinyxml2::XMLElement;

namespace {

// The prefix of the search's own attributes has changed over the years.
int searchScore(const XMLElement* element) {
    // The match is on the ending, so any prefix before ":score" will do and the first such
    // attribute wins. The element must not be null here; VQMusicBrainzParseArtist calls this after
    // it has read an id and a name from it.
    for (const auto* attribute = element->FirstAttribute(); attribute; attribute = attribute->Next())
        if (std::string_view(attribute->Name()).ends_with(":score")) return VQXMLNumber(attribute->Value());
    // An artist that does not come from a search has no score and gets 0.
    return 0;
}

// The name goes in first, then the sort name, then each alias with its own sort name before its
// text. This order decides which spelling survives when two differ in case alone.
std::vector<std::string> aliasesOf(const XMLElement* artist, const std::string& name,
                                   const std::string& sortName) {
    std::vector<std::string> aliases;
    // Holds the lower-case forms, while the result keeps the spelling met first: after "Xylo", an
    // alias "XYLO" is left out.
    std::set<std::string> known;
    const auto add = [&](const std::string& alias) {
        if (!VQStringHasNoValue(alias) && known.insert(VQStrToLower(alias)).second) aliases.push_back(alias);
    };
    add(name);
    add(sortName);
    VQXMLForEachListItem(artist, "alias-list", "alias", [&](const XMLElement* alias) {
        add(VQXMLAttributeText(alias, "sort-name"));
        add(VQXMLText(alias));
    });
    return aliases;
}

// Walks from an element through its relations into the related works and gathers the names of
// artists by role. One object serves one walk, since neither the count nor the names are ever
// reset.
class RelationReader {
  public:
    VQMusicBrainzRelations found;

    // A recording leads to its works, and these to others.
    void visit(const XMLElement* element) {
        // A limit on all elements of the walk together, not on its depth. It also ends a walk
        // through works that refer to each other.
        constexpr int mostElements = 5;
        // Relations without a work may hand in null; they return before the count, so they use up
        // none of the five.
        if (!element || m_visited == mostElements) return;
        ++m_visited;
        VQXMLForEachListItem(element, "", "relation-list", [&](const XMLElement* list) {
            VQXMLForEachListItem(list, "", "relation", [&](const XMLElement* relation) {
                // The artist of a relation is added before its work is entered, so names found
                // nearer to the start come first in the joined text.
                addArtist(relation);
                visit(VQXMLFirstChildElementNoCase(relation, "work"));
            });
        });
    }

  private:
    void addArtist(const XMLElement* relation) {
        // Maps a relation type to the member that takes the name. Two types may share a member:
        // "vocal" adds to the performers and "writer" to the lyricists. A new role needs just a
        // new row.
        constexpr struct {
            std::string_view type;
            std::string VQMusicBrainzRelations::*text;
        } roles[] = {
            {"performer", &VQMusicBrainzRelations::performer},
            {"vocal", &VQMusicBrainzRelations::performer},
            {"composer", &VQMusicBrainzRelations::composer},
            {"lyricist", &VQMusicBrainzRelations::lyricist},
            {"writer", &VQMusicBrainzRelations::lyricist},
        };
        const std::string type = VQXMLAttributeText(relation, "type");
        const auto role =
            std::ranges::find_if(roles, [&](const auto& each) { return VQStrCaseEqual(each.type, type); });
        // Relations of other types add no name, though visit still follows their works.
        if (role == std::end(roles)) return;
        const auto artist = VQMusicBrainzParseArtist(VQXMLFirstChildElementNoCase(relation, "artist"));
        if (artist && VQMusicBrainzIsRealArtist(artist->name, artist->id) && !artist->name.starts_with('['))
            VQMusicBrainzAppendName(found.*role->text, artist->name);
    }

    int m_visited = 0;
};

// The parts of a release group that a release takes over. The id is "-" when the release has no
// group at all, and a year of 0 means that none is known.
struct ReleaseGroup {
    std::string id = "-", title, primaryType, secondaryType;
    int year = 0;
};

// "Live" and "Reissue" tell more than any type before them.
std::string secondaryTypeOf(const XMLElement* releaseGroup) {
    std::string chosen;
    VQXMLForEachListItem(releaseGroup, "secondary-type-list", "secondary-type", [&](const XMLElement* item) {
        const std::string type = VQXMLText(item);
        const bool tellsMore = VQStrCaseEqual(type, "Reissue") || VQStrCaseEqual(type, "Live");
        // The first type found is kept until a "Live" or "Reissue" replaces it. "Compilation",
        // "Live", "Remix" gives "Live": the second replaces the first, the third does not tell
        // more. If both special types occur, the later one stays.
        if (!type.empty() && (chosen.empty() || tellsMore)) chosen = type;
    });
    return chosen;
}

ReleaseGroup parseReleaseGroup(const XMLElement* element) {
    if (!element) return {};
    return {
        .id = VQXMLAttributeText(element, "id"),
        .title = VQStringUnicodeNormalize(VQXMLChildText(element, "title")),
        .primaryType = VQXMLChildText(element, "primary-type"),
        .secondaryType = secondaryTypeOf(element),
        .year = VQXMLNumber(VQXMLChildText(element, "first-release-date")),
    };
}

struct LabelInfo {
    std::string label, catalogNumber;
};

// Of several labels the one whose number looks like its own: "Xylo" with "x100".
LabelInfo chooseLabel(const XMLElement* release) {
    // Texts in brackets, such as "[none]", are remarks in place of a value and count as empty.
    const auto withoutRemark = [](std::string text) { return text.starts_with('[') ? std::string() : text; };
    const auto initial = [](const std::string& text) { return text.empty() ? '\0' : VQCharToLower(text[0]); };
    // The smallest tuple wins, and false sorts before true: first those with a label, then those
    // with a number, then those whose initials agree, and last by alphabet. "Alto" with "X1" gives
    // (false, false, true) and "Xylo" with "x100" gives (false, false, false), so "Xylo" wins
    // although "Alto" comes first in the alphabet. The names at the end make the choice
    // independent of the order in the reply, but for differences of case.
    const auto order = [&](const LabelInfo& info) {
        return std::tuple(info.label.empty(), info.catalogNumber.empty(),
                          initial(info.label) != initial(info.catalogNumber), VQStrToLower(info.label),
                          VQStrToLower(info.catalogNumber));
    };
    std::vector<LabelInfo> infos;
    VQXMLForEachListItem(release, "label-info-list", "label-info", [&](const XMLElement* item) {
        const XMLElement* label = VQXMLFirstChildElementNoCase(item, "label");
        LabelInfo info{withoutRemark(VQXMLChildText(label, "name")),
                       withoutRemark(VQXMLChildText(item, "catalog-number"))};
        // An entry with just one of the two still counts; it loses to complete ones through the
        // order above.
        if (!info.label.empty() || !info.catalogNumber.empty()) infos.push_back(std::move(info));
    });
    // The minimum of an empty range is undefined, hence the check before it.
    return infos.empty() ? LabelInfo() : std::ranges::min(infos, {}, order);
}

// The year of this edition; that of the first one stands in for it.
int yearOf(const XMLElement* release, const ReleaseGroup& group) {
    int firstEvent = 0;
    VQXMLForEachListItem(release, "release-event-list", "release-event", [&](const XMLElement* event) {
        const int year = VQXMLNumber(VQXMLChildText(event, "date"));
        // Events without a year give 0 and must not pass for the earliest one.
        if (year > 0 && (firstEvent == 0 || year < firstEvent)) firstEvent = year;
    });
    // Unknown years are 0 and lose against any known one. Without a date, with events in 1994 and
    // 1991 and a group of 1985, the result is 1991; with the group alone it is 1985, and with
    // nothing known 0.
    return std::max({VQXMLNumber(VQXMLChildText(release, "date")), firstEvent, group.year});
}

} // namespace

// Gives nothing unless both id and name are there, so callers can rely on both. Other fields may
// stay empty.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseArtist(const XMLElement* element) {
    const std::string id = VQXMLAttributeText(element, "id"), name = VQXMLChildText(element, "name");
    if (id.empty() || name.empty()) return std::nullopt;
    VQTagLibNetworkAlbum artist;
    artist.set(name, id);
    artist.type = VQXMLAttributeText(element, "type");
    artist.score = searchScore(element);
    artist.sortName = VQXMLChildText(element, "sort-name");
    artist.disambiguation = VQXMLChildText(element, "disambiguation");
    artist.country = VQXMLChildText(element, "country");
    artist.lifeSpanBegin = VQXMLChildText(VQXMLFirstChildElementNoCase(element, "life-span"), "begin");
    // Needs the sort name, which therefore has to be set before.
    artist.aliases = aliasesOf(element, name, artist.sortName);
    artist.tags = VQMusicBrainzParseTagList(element);
    artist.genres = VQMusicBrainzParseTagList(element, "genre-list", "genre");
    // Without genres of its own the artist gets those that can be derived from its tags, so the
    // tags have to be parsed first.
    if (artist.genres.empty()) artist.genres = VQGenreNormalize(artist.tags, kVQGenreNormalizeClassifiedOnly);
    return artist;
}

// Keeps the order of the credits, which matters because VQMusicBrainzJoinCreditNames takes names
// from the front. Credits without a usable artist are skipped, so the list may be shorter than the
// credit or empty.
VQMusicBrainzArtists VQMusicBrainzParseArtistCredit(const XMLElement* element) {
    VQMusicBrainzArtists artists;
    VQXMLForEachListItem(element, "artist-credit", "name-credit", [&](const XMLElement* credit) {
        if (auto artist = VQMusicBrainzParseArtist(VQXMLFirstChildElementNoCase(credit, "artist")))
            artists.push_back(std::move(*artist));
    });
    return artists;
}

// Returns whether the text has grown. Empty names, names for various artists and names that the
// text already contains leave it as it was.
bool VQMusicBrainzAppendName(std::string& text, std::string_view name) {
    if (name.empty() || VQIsVariousArtistsName(name) || text.find(name) != text.npos) return false;
    if (!text.empty()) text += ", ";
    text += name;
    return true;
}

std::string VQMusicBrainzJoinCreditNames(const VQMusicBrainzArtists& artists) {
    constexpr int mostNames = 2;
    std::string names;
    int count = 0;
    for (const VQTagLibNetworkAlbum& artist : artists)
        if (count < mostNames && VQMusicBrainzIsRealArtist(artist.name, artist.id))
            count += VQMusicBrainzAppendName(names, artist.name);
    return names;
}

std::vector<std::string> VQMusicBrainzParseTagList(const XMLElement* element, std::string_view listName,
                                                   std::string_view itemName) {
    std::vector<std::string> words;
    // Names are gathered as they come, even empty ones; the choice among them is left to
    // VQTagLibNetworkLastFMAlbumTags.
    VQXMLForEachListItem(element, listName, itemName,
                         [&](const XMLElement* item) { words.push_back(VQXMLChildText(item, "name")); });
    return VQTagLibNetworkLastFMAlbumTags(words);
}

VQMusicBrainzRelations VQMusicBrainzParseRelationList(const XMLElement* element) {
    RelationReader reader;
    reader.visit(element);
    return reader.found;
}

VQMusicBrainzRelease VQMusicBrainzParseRelease(const XMLElement* element) {
    VQMusicBrainzRelease parsed;
    // Without an element the caller gets an empty release and no artists, not an error.
    if (!element) return parsed;
    // Refers into the result, so whatever is set below is already part of what is returned.
    VQTagLibNetworkRelease& release = parsed.release;
    parsed.artists = VQMusicBrainzParseArtistCredit(element);
    const ReleaseGroup group = parseReleaseGroup(VQXMLFirstChildElementNoCase(element, "release-group"));
    // One special artist id among the credits is enough. The release then counts as a compilation
    // of various artists, whatever secondary type its group states.
    const bool isOfVariousArtists = std::ranges::any_of(
        parsed.artists, [](const auto& artist) { return VQMusicBrainzIsSpecialArtistId(artist.id); });

    // The title of the group comes first, so that editions with titles of their own still carry
    // the same album name. The title of the edition serves when the group has none.
    release.name = VQStringHasNoValue(group.title)
                       ? VQStringUnicodeNormalize(VQXMLChildText(element, "title"))
                       : group.title;
    release.id = VQXMLAttributeText(element, "id");
    release.status = VQXMLChildText(element, "status");
    release.releaseGroupId = group.id;
    release.primaryType = group.primaryType;
    release.secondaryType =
        isOfVariousArtists ? std::string(VQReleaseTypeCompilationVA) : group.secondaryType;
    release.barcode = VQXMLChildText(element, "barcode");
    release.asin = VQXMLChildText(element, "asin");
    const LabelInfo labelInfo = chooseLabel(element);
    release.label = labelInfo.label;
    release.catalogNumber = labelInfo.catalogNumber;
    release.year = yearOf(element, group);

    const XMLElement* media = VQXMLFirstChildElementNoCase(element, "medium-list");
    // Taken from the attribute of the list, not from counting the media below.
    release.discCount = VQXMLNumber(VQXMLAttributeText(media, "count"));
    release.trackCount = VQXMLNumber(VQXMLChildText(media, "track-count"));
    // The first medium that states a format decides: with none, "CD" and "DVD" in this order the
    // result is "CD".
    VQXMLForEachListItem(media, "", "medium", [&release = release](const XMLElement* medium) {
        if (release.format.empty()) release.format = VQXMLChildText(medium, "format");
    });
    return parsed;
}
