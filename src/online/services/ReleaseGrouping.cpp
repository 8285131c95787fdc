/*
 * Merges the many editions of a release into one album each. sortReleases puts the releases in
 * order of preference, groups them by key, builds one album from each group and replaces the old
 * list with the albums. Within a group, the editions vote on track count, status and types, while
 * year and commercial details are picked from editions that agree with the outcome. The groups
 * hold pointers into the old list, which therefore must not change until the last album is built.
 */
#include "services/ReleaseGrouping.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <limits>
#include <map>
#include <tuple>

#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/MergeSort.h"

namespace lorimel {

namespace {

using Edition = const VQTagLibNetworkAlbumRelease*;
using Editions = std::vector<Edition>;

// What the vote of a group has settled. An edition fits only if all three agree, apart from upper
// and lower case.
struct Kind {
    std::string status, primaryType, secondaryType;

    bool fits(const VQTagLibNetworkRelease& release) const {
        return equalsIgnoringCase(release.status, status) &&
               equalsIgnoringCase(release.primaryType, primaryType) &&
               equalsIgnoringCase(release.secondaryType, secondaryType);
    }
};

// Releases with equal keys become one album. The status is part of the key, so an official release
// and a bootleg of the same release group stay apart. Without a group id the name decides, with
// its digits and brackets kept: "Hits 1" must not merge with "Hits 2".
std::string keyOf(const VQTagLibNetworkRelease& release) {
    if (!hasNoValue(release.releaseGroupId))
        return asLowerCase(release.releaseGroupId + "_" + release.status);
    return VQStringMatchKey({release.name, release.status, release.primaryType, release.secondaryType},
                            StringKeepLeadingDigits | StringKeepTrailingDigits | StringKeepBrackets);
}

// How often each value occurs, the most frequent first.
struct Tally {
    // Needs at least one edition, since top and isDominant read the first value. Texts that differ
    // only in case are counted separately.
    struct Value {
        std::string text;
        int count = 0;
    };
    std::vector<Value> values;

    template <typename ValueOf>
    Tally(const Editions& editions, ValueOf valueOf) {
        for (const Edition edition : editions) {
            const std::string text = valueOf(*edition);
            auto value = std::ranges::find(values, text, &Value::text);
            if (value == values.end()) value = values.insert(value, {text});
            ++value->count;
        }
        // Equal counts are ordered by the text, so the result does not depend on the order of the
        // editions.
        std::ranges::sort(values, [](const Value& a, const Value& b) {
            const std::string lowerA = asLowerCase(a.text), lowerB = asLowerCase(b.text);
            return std::tie(b.count, lowerA, a.text) < std::tie(a.count, lowerB, b.text);
        });
    }
    const std::string& top() const { return values.front().text; }
    // The first value must occur at least `factor` times as often as the second: with a factor of
    // 2, four against two is enough and three against two is not.
    bool isDominant(int factor) const {
        return values.size() == 1 || values[0].count >= factor * values[1].count;
    }
};

template <typename Test>
Edition firstOf(const Editions& editions, Test test) {
    const auto found = std::ranges::find_if(editions, [&](Edition edition) { return test(*edition); });
    return found == editions.end() ? nullptr : *found;
}

// The number that most editions have, or one more when nearly as many have that.
int chooseTrackCount(const Editions& editions) {
    struct Vote {
        int trackCount, votes;
    };
    std::vector<Vote> votes;
    for (const Edition edition : editions) {
        if (edition->trackCount <= 0) continue;
        auto vote = std::ranges::find(votes, edition->trackCount, &Vote::trackCount);
        if (vote == votes.end()) vote = votes.insert(vote, {edition->trackCount, 0});
        ++vote->votes;
    }
    if (votes.empty()) return 0;
    // Stable, so among counts with equal votes the one seen first leads, and that comes from the
    // more preferred edition.
    std::ranges::stable_sort(votes, std::greater(), &Vote::votes);
    int best = votes.front().trackCount;
    // If five editions have 10 tracks, four have 11 and three have 12, the result is 11: it is one
    // vote behind and one track away, while 12 is two votes behind and ends the loop.
    for (const Vote& vote : votes) {
        if (votes.front().votes - vote.votes > 1) break;
        if (std::abs(vote.trackCount - best) <= 1) best = std::max(best, vote.trackCount);
    }
    return best;
}

// A clear majority wins. Otherwise one official edition is enough to make the album official.
std::string chooseStatus(const Editions& editions) {
    const Tally tally(editions, [](const auto& edition) { return edition.status; });
    if (tally.isDominant(2)) return tally.top();
    const Edition official = firstOf(editions, VQTagLibNetworkReleaseIsOfficial);
    return official ? official->status : tally.top();
}

std::string chooseSecondaryType(const Editions& editions) {
    const Tally tally(editions, VQReleaseAlbumTypeLabel);
    // A label on five editions does not beat one on two, as 5 is less than 3 * 2. Then live goes
    // before compilation, and that before the first secondary type there is.
    if (tally.isDominant(3)) return tally.top();
    if (firstOf(editions, VQReleaseIsLive)) return "Live";
    if (firstOf(editions, VQReleaseIsCompilation)) return "Compilation";
    const Edition typed =
        firstOf(editions, [](const auto& edition) { return !edition.secondaryType.empty(); });
    return typed ? typed->secondaryType : std::string();
}

std::string choosePrimaryType(const Editions& editions) {
    const Tally tally(editions, [](const auto& edition) { return edition.primaryType; });
    if (tally.isDominant(2)) return tally.top();
    if (const Edition album = firstOf(editions, VQReleaseIsTypeAlbum)) return album->primaryType;
    // There are several types here, so one is no EP.
    return firstOf(editions, std::not_fn(VQReleaseIsTypeEP))->primaryType;
}

// The earliest known year among the editions with the chosen status and primary type. The
// secondary type does not matter here; 0 means that none of them has a year.
int chooseYear(const Editions& editions, const Kind& kind) {
    constexpr int none = std::numeric_limits<int>::max();
    int year = none;
    for (const Edition edition : editions)
        if (edition->year > 0 && equalsIgnoringCase(edition->status, kind.status) &&
            equalsIgnoringCase(edition->primaryType, kind.primaryType))
            year = std::min(year, edition->year);
    return year == none ? 0 : year;
}

int commerceFields(const VQTagLibNetworkRelease& edition) {
    return !edition.label.empty() + !edition.catalogNumber.empty() + !edition.asin.empty() +
           !edition.barcode.empty();
}

// The edition that tells most, of the label that most well-described editions have.
Edition chooseDescribedEdition(const Editions& editions, const Kind& kind) {
    // Only well-described editions vote for their label; the others are counted under the empty
    // text, which is skipped below as long as there is a real label.
    const Tally labels(editions, [&](const VQTagLibNetworkRelease& edition) {
        const bool isDescribed = kind.fits(edition) && edition.year > 0 && !edition.catalogNumber.empty() &&
                                 !(edition.asin.empty() && edition.barcode.empty());
        return isDescribed ? edition.label : std::string();
    });
    // No well-described edition names a label, so the search below accepts editions of whatever
    // label.
    const bool anyLabel = labels.values.size() == 1 && labels.top().empty();
    // The number of fields weighs more than the label: an edition with all four fields of a rarer
    // label goes before one with three of the most frequent. A label that got a vote has an
    // edition with three fields or more, so the search then ends at 4 or 3.
    for (int fields = 4; fields >= 0; --fields)
        for (const Tally::Value& label : labels.values) {
            if (label.text.empty() && !anyLabel) continue;
            const Edition found = firstOf(editions, [&](const VQTagLibNetworkRelease& edition) {
                return (kind.fits(edition) ? commerceFields(edition) : 0) == fields &&
                       (anyLabel || equalsIgnoringCase(edition.label, label.text));
            });
            if (found) return found;
        }
    return editions.front();
}

// The four fields are taken from one edition together, so that they belong to each other. Only
// gaps are filled from the rest, the preferred editions first.
void fillCommerceFields(VQTagLibNetworkRelease& album, const Editions& editions, const Kind& kind) {
    const VQTagLibNetworkRelease& described = *chooseDescribedEdition(editions, kind);
    album.label = described.label;
    album.catalogNumber = described.catalogNumber;
    album.asin = described.asin;
    album.barcode = described.barcode;
    const auto fill = [](std::string& field, const std::string& value) {
        if (field.empty()) field = value;
    };
    for (const Edition edition : editions) {
        // The label comes first, so that an edition which supplies it can supply its catalogue
        // number as well. A number from another label would not belong to this one.
        fill(album.label, edition->label);
        if (equalsIgnoringCase(edition->label, album.label))
            fill(album.catalogNumber, edition->catalogNumber);
        fill(album.asin, edition->asin);
        fill(album.barcode, edition->barcode);
    }
}

// Takes the pointers by value because it reorders them. The kind is settled before that, while the
// editions are still in the order of sortReleases, on which the choice of a first match depends.
VQTagLibNetworkAlbumRelease albumOf(Editions editions, int trackCount) {
    const Kind kind{chooseStatus(editions), choosePrimaryType(editions), chooseSecondaryType(editions)};
    const int year = chooseYear(editions, kind);
    // Sorted again, now by closeness to the chosen track count and year, which had to be known
    // first.
    mergeSort(editions, [&](Edition a, Edition b) {
        return VQMusicBrainzCompareReleasesToWanted(*a, *b, trackCount, year);
    });
    const Edition ofThatYear = firstOf(editions, [&](const auto& edition) { return edition.year == year; });

    // The best edition of the chosen year is the base and supplies whatever is not overwritten
    // below, such as the name.
    VQTagLibNetworkAlbumRelease album = ofThatYear ? *ofThatYear : *editions.front();
    album.status = kind.status;
    album.primaryType = kind.primaryType;
    album.secondaryType = kind.secondaryType;
    album.trackCount = trackCount;
    album.year = year;
    fillCommerceFields(album, editions, kind);

    // Editions of the chosen kind with a known year and track count become the first alternatives;
    // within both parts the order stays as sorted.
    std::stable_partition(editions.begin(), editions.end(), [&](Edition edition) {
        return edition->trackCount > 0 && edition->year > 0 && kind.fits(*edition);
    });
    album.printed = {};
    for (const Edition edition : editions) {
        VQTagLibNetworkRelease alternative = *edition;
        // A release goes by the name of its album, so the alternative gets back the name that was
        // printed on it.
        if (edition->printed.hasName()) alternative.name = edition->printed.name;
        album.addAlternative(alternative);
    }
    return album;
}

} // namespace

void sortReleases(VQTagLibNetworkAlbum& album) {
    const auto isPreferred = [](const auto& a, const auto& b) {
        return VQMusicBrainzCompareReleaseEntries(a, b);
    };
    mergeSort(album.releases, isPreferred);
    std::map<std::string, Editions> groups;
    // A release with an empty key belongs to no group and drops out of the album.
    for (const VQTagLibNetworkAlbumRelease& release : album.releases)
        if (const std::string key = keyOf(release); !key.empty()) groups[key].push_back(&release);

    std::vector<VQTagLibNetworkAlbumRelease> albums;
    // A track count of 0 means that no edition in the group has a known one; such a group gives no
    // album.
    for (const auto& [key, editions] : groups)
        if (const int trackCount = chooseTrackCount(editions))
            albums.push_back(albumOf(editions, trackCount));
    // The map hands out the groups in order of their keys, so the preference has to be restored.
    mergeSort(albums, isPreferred);
    album.releases = std::move(albums);
}

void VQMusicBrainzGroupReleases(VQTagLibNetworkAlbumList& list) {
    for (VQTagLibNetworkAlbum& album : list.albums) sortReleases(album);
}

} // namespace lorimel
