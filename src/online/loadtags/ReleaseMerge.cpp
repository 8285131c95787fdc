/*
 * Joins what several answers say about one album into a single record. Both entry points change
 * the album in place and mostly fill its gaps, so a value that is already there wins over later
 * ones; the year alone may be replaced, by an earlier one. mergeRelease joins two records and then
 * lets the album learn from its own editions. VQTagLibImportEnrichRelease looks the album up among
 * an artist's releases and takes over from the one it finds.
 */
#include "loadtags/ReleaseMerge.h"

#include <algorithm>
#include <cstdlib>

#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/MergeSort.h"

namespace lorimel {

namespace {

template <typename Value>
void fill(Value& value, const Value& other) {
    if (value.empty()) value = other;
}

void fillNumber(int& number, int other) {
    if (number <= 0) number = other;
}

// Zero and below mean unknown: they never replace a year, and any real year replaces them. 1998
// replaces 2001, but 0 doesn't.
void takeEarlierYear(int& year, int other) {
    if (other > 0 && (year <= 0 || other < year)) year = other;
}

void fillCommerceFields(VQTagLibNetworkRelease& release, const VQTagLibNetworkRelease& other) {
    fill(release.barcode, other.barcode);
    fill(release.asin, other.asin);
    fill(release.label, other.label);
    fill(release.catalogNumber, other.catalogNumber);
}

// Works on the base record, so it serves both a whole album and a single alternative. The year is
// only filled in here, not compared.
void fillRelease(VQTagLibNetworkRelease& release, const VQTagLibNetworkRelease& other) {
    if (!release.hasName()) release.name = other.name;
    if (!release.hasId()) release.id = other.id;
    fillCommerceFields(release, other);
    for (const auto field : {&VQTagLibNetworkRelease::status, &VQTagLibNetworkRelease::primaryType,
                             &VQTagLibNetworkRelease::secondaryType, &VQTagLibNetworkRelease::artworkURL,
                             &VQTagLibNetworkRelease::releaseGroupId, &VQTagLibNetworkRelease::format})
        fill(release.*field, other.*field);
    fill(release.genres, other.genres);
    fill(release.tags, other.tags);
    fillNumber(release.year, other.year);
    fillNumber(release.trackCount, other.trackCount);
}

void mergeAlternative(VQTagLibNetworkAlbumRelease& album, const VQTagLibNetworkRelease& alternative) {
    // Alternatives are matched by their id, so the same edition from two sources fills one entry
    // instead of standing there twice.
    const auto known = std::ranges::find_if(album.alternatives,
                                            [&](const auto& each) { return each.idEquals(alternative.id); });
    if (known == album.alternatives.end())
        album.alternatives.push_back(alternative);
    else
        fillRelease(*known, alternative);
}

} // namespace

void mergeRelease(VQTagLibNetworkAlbumRelease& album, const VQTagLibNetworkAlbumRelease& other) {
    fillRelease(album, other);
    for (const VQTagLibNetworkRelease& alternative : other.alternatives) album.addAlternative(alternative);
    // Sorting has to come before the loop below: each gap is filled by the first edition that has
    // a value, so the order decides whose label or artwork is taken. The sort is stable, so equals
    // keep their order.
    std::ranges::stable_sort(album.alternatives,
                             [](const auto& a, const auto& b) { return VQMusicBrainzCompareReleases(a, b); });

    constexpr int mostMissingTracks = 3;
    for (const VQTagLibNetworkRelease& edition : album.alternatives) {
        // For an album of 12 tracks, editions with 9 to 15 are used. Larger differences, or
        // another secondary type, point to different contents, whose year and bar code wouldn't
        // suit this album.
        if (std::abs(edition.trackCount - album.trackCount) > mostMissingTracks ||
            !equalsIgnoringCase(edition.secondaryType, album.secondaryType))
            continue;
        takeEarlierYear(album.year, edition.year);
        fillCommerceFields(album, edition);
        fill(album.genres, edition.genres);
        fill(album.tags, edition.tags);
        fill(album.artworkURL, edition.artworkURL);
    }
}

void VQTagLibImportEnrichRelease(VQTagLibNetworkAlbumRelease& album, const VQTagLibNetworkAlbum& artist) {
    const auto isOfGroup = [&](const VQTagLibNetworkRelease& other) {
        // The status has to match too, so an official album doesn't learn from an unofficial
        // release of the same group.
        return other.releaseGroupId == album.releaseGroupId && equalsIgnoringCase(other.status, album.status);
    };
    const auto found = std::ranges::find_if(artist.releases, isOfGroup);
    // Two empty group ids would be equal as well, so a match counts only if the album really has
    // one. Otherwise the search goes by names.
    const bool hasGroup = !hasNoValue(album.releaseGroupId) && found != artist.releases.end();
    const auto* known =
        hasGroup ? &*found : artist.findReleaseByNames(album, album.status, album.primaryType);
    if (!known) return;
    takeEarlierYear(album.year, known->year);
    fillCommerceFields(album, *known);
    for (const VQTagLibNetworkRelease& alternative : known->alternatives)
        mergeAlternative(album, alternative);
}

} // namespace lorimel
