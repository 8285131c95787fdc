#pragma once

#include <string>
#include <string_view>

#include "services/LookupRecords.h"

namespace lorimel {

// Which artists and releases are what they seem, and which ones are preferred.

inline constexpr std::string_view VQMusicBrainzUnknownArtistId = "125ec42a-7229-4250-afc5-e057484327fe";
inline constexpr std::string_view VQMusicBrainzVariousArtistsId = "89ad4ac3-39f7-470e-963a-56509c546377";

bool VQMusicBrainzIsSpecialArtistId(std::string_view id);
bool VQIsVariousArtistsName(std::string_view name);
bool VQMusicBrainzIsRealArtist(std::string_view name, std::string_view id);

// The secondary type of a release that is credited to various artists.
inline constexpr std::string_view compilationOfVariousArtists = "CompilationVA";

bool VQTagLibNetworkReleaseIsOfficial(const VQTagLibNetworkRelease& release);
bool VQTagLibNetworkReleaseIsCompilationVA(const VQTagLibNetworkRelease& release);
bool VQReleaseIsLive(const VQTagLibNetworkRelease& release);
bool VQReleaseIsCompilation(const VQTagLibNetworkRelease& release);
bool VQReleaseIsSoundtrack(const VQTagLibNetworkRelease& release);
bool VQReleaseIsRemix(const VQTagLibNetworkRelease& release);
bool VQReleaseIsTypeAlbum(const VQTagLibNetworkRelease& release);
bool VQReleaseIsTypeEP(const VQTagLibNetworkRelease& release);
bool VQReleaseIsTypeSingle(const VQTagLibNetworkRelease& release);
// Reissues, audiobooks, pseudo-releases, cassettes and video discs, which no search takes.
bool isSpecialReleaseType(const VQTagLibNetworkRelease& release);

// "Live", "Compilation", or the secondary type as it is; nothing for a soundtrack.
std::string VQReleaseAlbumTypeLabel(const VQTagLibNetworkRelease& release);
// 0 for an album, then EP, single and the rest.
int VQMusicBrainzReleaseRank(const VQTagLibNetworkRelease& release);

std::string VQTagLibNetworkAlbumFirstArtworkURL(const VQTagLibNetworkAlbum& album);

// Whether `a` is preferred to `b`. The preference of entries can run in a circle: sort with `mergeSort`.
enum ReleaseOrderFlags : unsigned {
    ReleaseOrderWithoutRank = 1,
    ReleaseOrderWithoutTypes = 2,
};
bool VQMusicBrainzCompareReleases(const VQTagLibNetworkRelease& a, const VQTagLibNetworkRelease& b,
                                  unsigned orderFlags = 0);
bool VQMusicBrainzCompareReleaseEntries(const VQTagLibNetworkAlbumRelease& a,
                                        const VQTagLibNetworkAlbumRelease& b, unsigned orderFlags = 0);
// For editions of one album: those of about so many tracks and that year first.
bool VQMusicBrainzCompareReleasesToWanted(const VQTagLibNetworkRelease& a, const VQTagLibNetworkRelease& b,
                                          int wantedTrackCount, int wantedYear);

// How well a track's sound and duration fit the file, 0 to 3000.
int VQTagLibNetworkTrackMatchValue(const VQTagLibNetworkTrack& track);
// Albums, releases and tracks, those whose sound fits best first.
void VQTagLibNetworkAlbumListSortByScore(VQTagLibNetworkAlbumList& list);

} // namespace lorimel
