/*
 * Ranks releases and albums by preference and answers yes-or-no questions about artists and
 * releases, comparing their id, name, type, status and format texts without regard to case. The
 * comparisons build on one another: compareReleases weighs the kind, then the number of editions,
 * then the details; compareByBestTrack puts the best track before all that; compareByBestRelease
 * looks at the front release of an album. Sorting by score therefore works from the inside out,
 * because an outer comparison reads the front element of the inner list. Nothing is kept between
 * calls.
 */
#include "services/ReleaseRanking.h"

#include <algorithm>
#include <array>
#include <compare>
#include <cstdlib>
#include <tuple>

#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/MergeSort.h"

namespace lorimel {

namespace {

// A text in the order of its lower-cased bytes.
struct WithoutCase {
    std::string_view text;

    // Where one text begins the other, the shorter comes first: "Live" before "Live at". The bytes
    // are compared unsigned, because a signed char from 0x80 up would be negative and come before
    // the letters.
    std::weak_ordering operator<=>(const WithoutCase& other) const {
        const std::size_t shorter = std::min(text.size(), other.text.size());
        for (std::size_t i = 0; i < shorter; ++i) {
            const unsigned char a = VQCharToLower(text[i]), b = VQCharToLower(other.text[i]);
            if (a != b) return a <=> b;
        }
        return text.size() <=> other.text.size();
    }
    // A hand-written <=> brings no == along. This one agrees with it, so texts that differ in case
    // alone are equal.
    bool operator==(const WithoutCase& other) const { return *this <=> other == 0; }
};

// Below, what is preferred is the smaller: so "has no label" comes after "has a label".

auto kindOf(const VQTagLibNetworkRelease& release, unsigned orderFlags) {
    // Compared from the left, with false before true, so the place in the array is the weight: a
    // live EP is preferred to a remix album, because the remix flag is looked at first. With
    // ReleaseOrderWithoutTypes all stay false and the array decides nothing.
    std::array<bool, 7> isType{};
    if (!(orderFlags & ReleaseOrderWithoutTypes))
        isType = {VQTagLibNetworkReleaseIsCompilationVA(release),
                  VQReleaseIsRemix(release),
                  VQReleaseIsLive(release),
                  VQReleaseIsTypeEP(release),
                  VQReleaseIsTypeSingle(release),
                  VQReleaseIsCompilation(release),
                  !release.secondaryType.empty()};
    const int rank = orderFlags & ReleaseOrderWithoutRank ? 0 : VQMusicBrainzReleaseRank(release);
    // The unknown year must stand first: a year of 0 would otherwise count as the earliest and
    // win. Among known years the earlier one is preferred, but only after status, types and rank
    // are equal.
    return std::tuple(release.year <= 0, !VQTagLibNetworkReleaseIsOfficial(release),
                      WithoutCase{release.status}, isType, rank, release.year, release.label.empty(),
                      release.catalogNumber.empty());
}

// The last resort, so that the order does not depend on how the releases came in; more tracks go
// first through the minus sign. The tuple holds views into the release and must not outlive it.
auto detailsOf(const VQTagLibNetworkRelease& release) {
    return std::tuple(-release.trackCount, WithoutCase{release.label}, WithoutCase{release.catalogNumber},
                      WithoutCase{release.name}, WithoutCase{release.id});
}

// Only when one has at least three times as many editions.
std::weak_ordering compareEditions(std::size_t a, std::size_t b) {
    // At least 1, so that a release without editions does not cause a division by zero. The
    // division drops the remainder: 3 to 1 decides, 5 to 2 gives 2 and does not.
    a = std::max<std::size_t>(a, 1);
    b = std::max<std::size_t>(b, 1);
    if (a / b >= 3) return std::weak_ordering::less;
    if (b / a >= 3) return std::weak_ordering::greater;
    return std::weak_ordering::equivalent;
}

// The step in the middle makes this no strict order. With 1, 2 and 4 editions, the neighbours are
// alike and go by their details, while 4 beats 1 outright; details that favour the fewer editions
// then close a circle. Sorting functions that require a strict weak order must not be given it
// unless both numbers of editions are fixed.
std::weak_ordering compareReleases(const VQTagLibNetworkRelease& a, std::size_t editionsOfA,
                                   const VQTagLibNetworkRelease& b, std::size_t editionsOfB,
                                   unsigned orderFlags) {
    if (const auto order = kindOf(a, orderFlags) <=> kindOf(b, orderFlags); order != 0) return order;
    if (const auto order = compareEditions(editionsOfA, editionsOfB); order != 0) return order;
    return detailsOf(a) <=> detailsOf(b);
}

// Reads the front track alone, so the tracks must already be sorted, best first. Match values are
// negated to put the highest first, and a release without tracks gets 1, which lies behind even a
// match value of 0.
std::weak_ordering compareByBestTrack(const VQTagLibNetworkAlbumRelease& a,
                                      const VQTagLibNetworkAlbumRelease& b) {
    const auto best = [](const VQTagLibNetworkAlbumRelease& release) {
        constexpr int afterAllTracks = 1;
        return release.tracks.empty() ? afterAllTracks
                                      : -VQTagLibNetworkTrackMatchValue(release.tracks.front());
    };
    if (const auto order = best(a) <=> best(b); order != 0) return order;
    if (const auto order = compareReleases(a, a.alternatives.size(), b, b.alternatives.size(), 0); order != 0)
        return order;
    // Here the sides are swapped: the release with more matched tracks goes first.
    return b.tracks.size() <=> a.tracks.size();
}

bool compareByBestRelease(const VQTagLibNetworkAlbum& a, const VQTagLibNetworkAlbum& b) {
    // An album with releases goes before one without, and two empty ones are equal. This also
    // guards the calls of front() below.
    if (a.releases.empty() || b.releases.empty()) return a.releases.size() > b.releases.size();
    const auto order = compareByBestTrack(a.releases.front(), b.releases.front());
    return order != 0 ? order < 0 : a.releases.size() > b.releases.size();
}

} // namespace

bool VQMusicBrainzIsSpecialArtistId(std::string_view id) {
    return equalsIgnoringCase(id, VQMusicBrainzUnknownArtistId) ||
           equalsIgnoringCase(id, VQMusicBrainzVariousArtistsId);
}

bool VQIsVariousArtistsName(std::string_view name) {
    return equalsIgnoringCase(name, "[unknown]") || equalsIgnoringCase(name, "various artists") ||
           equalsIgnoringCase(name, "various");
}

// A special id rules the artist out whatever the name says. A placeholder name does so too, unless
// isNameOfSigns accepts it as a name made of signs.
bool VQMusicBrainzIsRealArtist(std::string_view name, std::string_view id) {
    return !VQMusicBrainzIsSpecialArtistId(id) && (!VQStringIsPlaceholderName(name) || isNameOfSigns(name));
}

bool VQTagLibNetworkReleaseIsOfficial(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.status, "official");
}

bool VQTagLibNetworkReleaseIsCompilationVA(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, compilationOfVariousArtists);
}

bool VQReleaseIsLive(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, "live");
}

bool VQReleaseIsCompilation(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, "compilation");
}

bool VQReleaseIsSoundtrack(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, "soundtrack");
}

bool VQReleaseIsRemix(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, "remix");
}

bool VQReleaseIsTypeAlbum(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.primaryType, "album");
}

bool VQReleaseIsTypeEP(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.primaryType, "ep");
}

bool VQReleaseIsTypeSingle(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.primaryType, "single");
}

// One match in any of the three fields is enough, so an official album on cassette is special as
// well.
bool isSpecialReleaseType(const VQTagLibNetworkRelease& release) {
    return equalsIgnoringCase(release.secondaryType, "reissue") ||
           equalsIgnoringCase(release.secondaryType, "audiobook") ||
           equalsIgnoringCase(release.status, "pseudo-release") ||
           equalsIgnoringCase(release.format, "cassette") || equalsIgnoringCase(release.format, "dvd-video");
}

// Live and compilation get a fixed spelling whatever the case of the type. Others, "CompilationVA"
// among them, are passed on as they were written.
std::string VQReleaseAlbumTypeLabel(const VQTagLibNetworkRelease& release) {
    if (VQReleaseIsLive(release)) return "Live";
    if (VQReleaseIsCompilation(release)) return "Compilation";
    return VQReleaseIsSoundtrack(release) ? std::string() : release.secondaryType;
}

// The order of the checks matters. An album stays an album even with one track, while an EP of two
// tracks counts as a single because the track count is checked before the EP type. A track count
// of 0 has the same effect.
int VQMusicBrainzReleaseRank(const VQTagLibNetworkRelease& release) {
    enum { Album, EP, Single, Other };
    constexpr int mostTracksOfSingle = 2;
    if (VQReleaseIsTypeAlbum(release)) return Album;
    if (VQReleaseIsTypeSingle(release) || release.trackCount <= mostTracksOfSingle) return Single;
    return VQReleaseIsTypeEP(release) ? EP : Other;
}

// Takes the releases in their present order, so after a sort the picture comes from the most
// preferred release that has one.
std::string VQTagLibNetworkAlbumFirstArtworkURL(const VQTagLibNetworkAlbum& album) {
    for (const VQTagLibNetworkAlbumRelease& release : album.releases)
        if (!release.artworkURL.empty()) return release.artworkURL;
    return {};
}

// With one edition on either side the step that can run in a circle is always a tie, and what
// remains is a strict order.
bool VQMusicBrainzCompareReleases(const VQTagLibNetworkRelease& a, const VQTagLibNetworkRelease& b,
                                  unsigned orderFlags) {
    return compareReleases(a, 1, b, 1, orderFlags) < 0;
}

bool VQMusicBrainzCompareReleaseEntries(const VQTagLibNetworkAlbumRelease& a,
                                        const VQTagLibNetworkAlbumRelease& b, unsigned orderFlags) {
    return compareReleases(a, a.alternatives.size(), b, b.alternatives.size(), orderFlags) < 0;
}

// Closeness in tracks outweighs closeness in year: for 12 tracks and 1994, an edition of 12 tracks
// from 2004 goes before one of 13 tracks from 1994. An edition without a year goes last, however
// well its tracks fit.
bool VQMusicBrainzCompareReleasesToWanted(const VQTagLibNetworkRelease& a, const VQTagLibNetworkRelease& b,
                                          int wantedTrackCount, int wantedYear) {
    const auto place = [&](const VQTagLibNetworkRelease& release) {
        return std::tuple(release.year <= 0, std::abs(release.trackCount - wantedTrackCount),
                          std::abs(release.year - wantedYear), release.label.empty(),
                          release.catalogNumber.empty(), release.asin.empty(), release.barcode.empty(),
                          WithoutCase{release.label}, WithoutCase{release.catalogNumber},
                          WithoutCase{release.id});
    };
    return place(a) < place(b);
}

// The duration can add up to 2000, twice what a score of 1 gives: a score of 0.5 and a deviation
// of 0.25 make 1000 * (0.5 + 1.5) = 2000. From a deviation of 1 on, the duration adds nothing
// instead of taking away.
int VQTagLibNetworkTrackMatchValue(const VQTagLibNetworkTrack& track) {
    return static_cast<int>(1000 * (track.score + std::max(0.0, 2 * (1 - track.durationDeviation))));
}

void VQTagLibNetworkAlbumListSortByScore(VQTagLibNetworkAlbumList& list) {
    for (VQTagLibNetworkAlbum& album : list.albums) {
        for (VQTagLibNetworkAlbumRelease& release : album.releases)
            std::ranges::stable_sort(release.tracks, std::greater(), VQTagLibNetworkTrackMatchValue);
        // Needs the tracks sorted above, and mergeSort rather than a standard sort, because this
        // preference can run in a circle.
        mergeSort(album.releases, [](const auto& a, const auto& b) { return compareByBestTrack(a, b) < 0; });
    }
    // Comes last, since it compares the front releases that the loop has just put in place.
    mergeSort(list.albums, compareByBestRelease);
}

} // namespace lorimel
