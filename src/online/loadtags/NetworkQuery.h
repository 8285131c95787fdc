#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "loadtags/TagValues.h"
#include "songs/Fields.h"

namespace lorimel {

// What is known of a song before it is looked up: the names it may be found under, the likeliest first.
struct VQTagLibImportNetworkQuery {
    std::vector<std::string> artists, albums, titles;
    std::string wholeTitle, wholeAlbum; // as they are written, which tells apart what is called alike
    std::string recordingId;            // when the sound told it
    int year = 0;
    int trackNumber = 0, discNumber = 0, tracksTotal = 0, discsTotal = 0;
    int seconds = 0; // 0: nobody knows how long it is

    // What is asked for only when somebody wants it.
    bool wantsYear = false, wantsGenre = false, wantsTags = false;

    bool hasNames() const { return !artists.empty() || !albums.empty() || !titles.empty(); }
    bool hasTitle() const { return !titles.empty() || !wholeTitle.empty(); }
    bool isFull() const { return !artists.empty() && !albums.empty() && !titles.empty(); }
    // False for an album named after its artist.
    bool artistDiffersFromAlbum() const;
};

// Whether both look for the same names.
bool VQTagLibImportNetworkQueryEquals(const VQTagLibImportNetworkQuery& a,
                                      const VQTagLibImportNetworkQuery& b);

VQTagLibImportNetworkQuery VQTagLibImportNetworkQueryFromTags(const TagDictionary& values,
                                                              const Fields& wanted);

} // namespace lorimel
