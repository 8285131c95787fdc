/*
 * Turns the XML elements of a reply into artists, credits, tags, relations and releases.
 * VQMusicBrainzParseArtist is the common base: credits and relations hand it their artist
 * elements, and what it refuses does not appear in their results. VQMusicBrainzParseRelease puts a
 * release together from its credit, its release group, one chosen label, its dates and its media.
 * No state is kept between calls; only the reader of relations counts and collects, for the length
 * of one walk.
 */
#include "services/MusicBrainzElements.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "services/TagWords.h"
#include "services/XmlReply.h"
#include "text/Unicode.h"

namespace lorimel {

using tinyxml2::XMLElement;

namespace {

// The prefix of the search's own attributes has changed over the years.
int searchScore(const XMLElement* element) {
    // Any prefix will do, but there must be one: "ext:score" counts, a bare "score" does not.
    // Without the attribute the score is 0. The element must not be null; VQMusicBrainzParseArtist
    // calls this only once it has an id and a name.
    for (const auto* attribute = element->FirstAttribute(); attribute; attribute = attribute->Next())
        if (std::string_view(attribute->Name()).ends_with(":score")) return xmlNumber(attribute->Value());
    return 0;
}

// The name comes first, then the sort name, then for each alias its sort name before its text. Of
// spellings that differ only in case the first one stays: "Xylo" followed by "XYLO" gives just
// "Xylo".
std::vector<std::string> aliasesOf(const XMLElement* artist, const std::string& name,
                                   const std::string& sortName) {
    std::vector<std::string> aliases;
    std::set<std::string> known;
    const auto add = [&](const std::string& alias) {
        if (!hasNoValue(alias) && known.insert(asLowerCase(alias)).second) aliases.push_back(alias);
    };
    add(name);
    add(sortName);
    VQXMLForEachListItem(artist, "alias-list", "alias", [&](const XMLElement* alias) {
        add(xmlAttributeText(alias, "sort-name"));
        add(xmlText(alias));
    });
    return aliases;
}

// Walks depth first and gathers names in the order it meets them. The count and the names belong
// to one walk, so each starting element needs a new reader.
class RelationReader {
  public:
    MusicBrainzRelations found;

    // A recording leads to its works, and these to others.
    void visit(const XMLElement* element) {
        constexpr int mostElements = 5;
        // The limit is on elements in the whole walk, not on depth: a recording and at most four
        // works. It also ends the walk when works refer to each other in a circle. A relation
        // without a work ends here without being counted.
        if (!element || m_visited == mostElements) return;
        ++m_visited;
        VQXMLForEachListItem(element, "", "relation-list", [&](const XMLElement* list) {
            VQXMLForEachListItem(list, "", "relation", [&](const XMLElement* relation) {
                addArtist(relation);
                visit(VQXMLFirstChildElementNoCase(relation, "work"));
            });
        });
    }

  private:
    void addArtist(const XMLElement* relation) {
        constexpr struct {
            std::string_view type;
            std::string MusicBrainzRelations::*text;
        } roles[] = {
            {"performer", &MusicBrainzRelations::performer}, {"vocal", &MusicBrainzRelations::performer},
            {"composer", &MusicBrainzRelations::composer},   {"lyricist", &MusicBrainzRelations::lyricist},
            {"writer", &MusicBrainzRelations::lyricist},
        };
        const std::string type = xmlAttributeText(relation, "type");
        // Several types can share a text: "vocal" adds to the performers and "writer" to the
        // lyricists. Relations of a type not in the table are passed over.
        const auto role = std::ranges::find_if(
            roles, [&](const auto& each) { return equalsIgnoringCase(each.type, type); });
        if (role == std::end(roles)) return;
        const auto artist = VQMusicBrainzParseArtist(VQXMLFirstChildElementNoCase(relation, "artist"));
        // A name such as "[unknown]" is a remark in place of an artist and is left out.
        if (artist && VQMusicBrainzIsRealArtist(artist->name, artist->id) && !artist->name.starts_with('['))
            VQMusicBrainzAppendName(found.*role->text, artist->name);
    }

    int m_visited = 0;
};

struct ReleaseGroup {
    // The id stays "-" for a release without a release group.
    std::string id = "-", title, primaryType, secondaryType;
    int year = 0;
};

// "Live" and "Reissue" tell more than any type before them.
std::string secondaryTypeOf(const XMLElement* releaseGroup) {
    std::string chosen;
    VQXMLForEachListItem(releaseGroup, "secondary-type-list", "secondary-type", [&](const XMLElement* item) {
        const std::string type = xmlText(item);
        const bool tellsMore = equalsIgnoringCase(type, "Reissue") || equalsIgnoringCase(type, "Live");
        // The first type holds until one of the two comes. "Compilation", "Live" gives "Live", and
        // so does the reverse order; of "Live" and "Reissue" the later one wins.
        if (!type.empty() && (chosen.empty() || tellsMore)) chosen = type;
    });
    return chosen;
}

ReleaseGroup parseReleaseGroup(const XMLElement* element) {
    if (!element) return {};
    return {
        .id = xmlAttributeText(element, "id"),
        .title = VQStringUnicodeNormalize(xmlChildText(element, "title")),
        .primaryType = xmlChildText(element, "primary-type"),
        .secondaryType = secondaryTypeOf(element),
        .year = xmlNumber(xmlChildText(element, "first-release-date")),
    };
}

struct LabelInfo {
    std::string label, catalogNumber;
};

// Of several labels the one whose number looks like its own: "Xylo" with "x100".
LabelInfo chooseLabel(const XMLElement* release) {
    const auto withoutRemark = [](std::string text) { return text.starts_with('[') ? std::string() : text; };
    const auto initial = [](const std::string& text) { return text.empty() ? '\0' : VQCharToLower(text[0]); };
    // The smallest tuple wins, and false sorts before true: first those with a label, then those
    // with a number, then those whose initials agree. "Xylo" with "x100" so beats "Abba" with
    // "z5". The texts at the end make the choice independent of the order in the reply.
    const auto order = [&](const LabelInfo& info) {
        return std::tuple(info.label.empty(), info.catalogNumber.empty(),
                          initial(info.label) != initial(info.catalogNumber), asLowerCase(info.label),
                          asLowerCase(info.catalogNumber));
    };
    std::vector<LabelInfo> infos;
    VQXMLForEachListItem(release, "label-info-list", "label-info", [&](const XMLElement* item) {
        const XMLElement* label = VQXMLFirstChildElementNoCase(item, "label");
        LabelInfo info{withoutRemark(xmlChildText(label, "name")),
                       withoutRemark(xmlChildText(item, "catalog-number"))};
        if (!info.label.empty() || !info.catalogNumber.empty()) infos.push_back(std::move(info));
    });
    // min must not be given an empty range, hence the check.
    return infos.empty() ? LabelInfo() : std::ranges::min(infos, {}, order);
}

// The year of this edition; that of the first one stands in for it.
int yearOf(const XMLElement* release, const ReleaseGroup& group) {
    int firstEvent = 0;
    VQXMLForEachListItem(release, "release-event-list", "release-event", [&](const XMLElement* event) {
        const int year = xmlNumber(xmlChildText(event, "date"));
        if (year > 0 && (firstEvent == 0 || year < firstEvent)) firstEvent = year;
    });
    // 0 stands for an unknown year and loses against any other. Without a date, events of 1999 and
    // 2001 and a group of 1987 give 1999: the earliest event, but not the older first edition.
    return std::max({xmlNumber(xmlChildText(release, "date")), firstEvent, group.year});
}

} // namespace

std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseArtist(const XMLElement* element) {
    const std::string id = xmlAttributeText(element, "id"), name = xmlChildText(element, "name");
    // Both are required, and callers count on it: an artist that comes back has an id and a name.
    if (id.empty() || name.empty()) return std::nullopt;
    VQTagLibNetworkAlbum artist;
    artist.set(name, id);
    artist.type = xmlAttributeText(element, "type");
    artist.score = searchScore(element);
    artist.sortName = xmlChildText(element, "sort-name");
    artist.disambiguation = xmlChildText(element, "disambiguation");
    artist.country = xmlChildText(element, "country");
    artist.lifeSpanBegin = xmlChildText(VQXMLFirstChildElementNoCase(element, "life-span"), "begin");
    // Needs the sort name, which therefore has to be read before.
    artist.aliases = aliasesOf(element, name, artist.sortName);
    artist.tags = VQMusicBrainzParseTagList(element);
    artist.genres = VQMusicBrainzParseTagList(element, "genre-list", "genre");
    // Genres given by the service take precedence; the tags, which must be parsed by now, only
    // fill the gap.
    if (artist.genres.empty()) artist.genres = VQGenreNormalize(artist.tags, kVQGenreNormalizeClassifiedOnly);
    return artist;
}

MusicBrainzArtists VQMusicBrainzParseArtistCredit(const XMLElement* element) {
    MusicBrainzArtists artists;
    VQXMLForEachListItem(element, "artist-credit", "name-credit", [&](const XMLElement* credit) {
        // The order of the credit is kept. Entries without a usable artist are dropped, so the
        // list can be shorter than the credit.
        if (auto artist = VQMusicBrainzParseArtist(VQXMLFirstChildElementNoCase(credit, "artist")))
            artists.push_back(std::move(*artist));
    });
    return artists;
}

bool isSomebody(const VQTagLibNetworkAlbum& creditedArtist) {
    return creditedArtist.hasId() && !VQMusicBrainzIsSpecialArtistId(creditedArtist.id);
}

// Answers whether the text has grown. "A" and then "B" give "A, B"; an empty name or one that
// means various artists leaves the text as it was.
bool VQMusicBrainzAppendName(std::string& text, std::string_view name) {
    if (name.empty() || VQIsVariousArtistsName(name) || text.find(name) != text.npos) return false;
    if (!text.empty()) text += ", ";
    text += name;
    return true;
}

std::string creditText(const XMLElement* element) {
    std::string text;
    VQXMLForEachListItem(element, "artist-credit", "name-credit", [&text](const XMLElement* credit) {
        const std::string printed = xmlChildText(credit, "name");
        // The name as printed on the release goes before the artist's own. Nothing is put between
        // names but the join phrase: "A", " feat. " and "B" give "A feat. B". Blanks are therefore
        // trimmed only at the end.
        text +=
            printed.empty() ? xmlChildText(VQXMLFirstChildElementNoCase(credit, "artist"), "name") : printed;
        text += xmlAttributeText(credit, "joinphrase");
    });
    // One real artist is enough to keep the whole text. A credit without any, or with no entries,
    // gives an empty one.
    const bool isByNobody = std::ranges::none_of(VQMusicBrainzParseArtistCredit(element), isSomebody);
    return isByNobody ? std::string() : VQStringUnicodeNormalize(VQStringCollapseSpaces(trimBlanks(text)));
}

std::vector<std::string> VQMusicBrainzParseTagList(const XMLElement* element, std::string_view listName,
                                                   std::string_view itemName) {
    std::vector<std::string> words;
    VQXMLForEachListItem(element, listName, itemName,
                         [&](const XMLElement* item) { words.push_back(xmlChildText(item, "name")); });
    return VQTagLibNetworkLastFMAlbumTags(words);
}

MusicBrainzRelations VQMusicBrainzParseRelationList(const XMLElement* element) {
    RelationReader reader;
    reader.visit(element);
    return reader.found;
}

MusicBrainzRelease VQMusicBrainzParseRelease(const XMLElement* element) {
    MusicBrainzRelease parsed;
    if (!element) return parsed;
    VQTagLibNetworkRelease& release = parsed.release;
    parsed.artists = VQMusicBrainzParseArtistCredit(element);
    const ReleaseGroup group = parseReleaseGroup(VQXMLFirstChildElementNoCase(element, "release-group"));
    // One special artist among the credited is enough. It then overrides the secondary type of the
    // group below.
    const bool isOfVariousArtists = std::ranges::any_of(
        parsed.artists, [](const auto& artist) { return VQMusicBrainzIsSpecialArtistId(artist.id); });

    parsed.printedName = VQStringUnicodeNormalize(xmlChildText(element, "title"));
    // Editions of one group so share a name, while printedName keeps the title of this one.
    release.name = hasNoValue(group.title) ? parsed.printedName : group.title;
    release.id = xmlAttributeText(element, "id");
    release.status = xmlChildText(element, "status");
    release.releaseGroupId = group.id;
    release.primaryType = group.primaryType;
    release.secondaryType =
        isOfVariousArtists ? std::string(compilationOfVariousArtists) : group.secondaryType;
    release.barcode = xmlChildText(element, "barcode");
    release.asin = xmlChildText(element, "asin");
    const LabelInfo labelInfo = chooseLabel(element);
    release.label = labelInfo.label;
    release.catalogNumber = labelInfo.catalogNumber;
    release.year = yearOf(element, group);

    const XMLElement* media = VQXMLFirstChildElementNoCase(element, "medium-list");
    release.discCount = xmlNumber(xmlAttributeText(media, "count"));
    release.trackCount = xmlNumber(xmlChildText(media, "track-count"));
    VQXMLForEachListItem(media, "", "medium", [&release = release](const XMLElement* medium) {
        // The first medium that names a format decides: none, "CD", "DVD" gives "CD".
        if (release.format.empty()) release.format = xmlChildText(medium, "format");
    });
    return parsed;
}

} // namespace lorimel
