#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "loadtags/PathTags.h"

namespace lorimel {

class VQProcessInterface;

// A song of the user that is the same recording as a track of the music library.
struct VQScriptingBridgeiTunesJoinedTrack {
    enum Kind : unsigned {
        JoinByTunes = 1, // was just added
        JoinByURL = 2,   // is the track's own file
        JoinBySizeDigest = 4,
        JoinByContentDigestProc = 8, // the same names in the tags
    };
    std::string track;
    Kind kind = JoinByURL;
    bool tunesTrackRefreshed = false; // the library has read the file again
};

// By the path of the song.
using JoinedTracks = std::map<std::string, VQScriptingBridgeiTunesJoinedTrack>;

struct JoinResult {
    JoinedTracks joined;
    std::vector<std::string> notFound; // in the order of the files
};

// Finds the songs among the tracks: by their paths, by the same content, and by the same names in their tags.
// Each track is joined once. Nothing when the job was stopped.
std::optional<JoinResult> VQScriptingBridgeiTunesJoinFilesToTracks(VQProcessInterface& process,
                                                                   const std::vector<std::string>& tracks,
                                                                   const std::vector<std::string>& files);

// One of several files that could each be the song: that with the most similar name, else the nearest size.
// Empty without any.
std::string VQScriptingBridgeiTunesChooseTrackByName(const std::string& file,
                                                     const std::vector<std::string>& candidates);

} // namespace lorimel
