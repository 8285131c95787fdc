#pragma once

#include <QList>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "loadtags/TagValues.h"
#include "songs/Song.h"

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
    std::string track; // the path of its file
    Kind kind = JoinByURL;
    Song song = {}; // read when it is needed, unless a table has it
};

// By the path of the song.
using JoinedTracks = std::map<std::string, VQScriptingBridgeiTunesJoinedTrack>;

struct JoinResult {
    JoinedTracks joined;
    std::vector<std::string> notFound; // paths, in the order of the songs
};

// Finds the songs among the tracks: by their paths, by the same content, and by the same names in their tags.
// Each track is joined once. Nothing when the job was stopped.
std::optional<JoinResult> VQScriptingBridgeiTunesJoinFilesToTracks(VQProcessInterface& process,
                                                                   const std::vector<std::string>& tracks,
                                                                   const QList<Song>& songs);

// What tells one song from another. Names alone prove nothing: an album has two parts called "Intro", and a
// folder without tags many called "Track 01". 0 is unknown.
struct SongTraits {
    std::string names; // with the kind of file; empty without a title
    int disc = 0, place = 0;
    qint64 length = 0; // in milliseconds

    bool couldBe(const SongTraits& other) const;
};

// Tells songs apart by the format, title, album and artist; empty for a song without a title.
std::string VQScriptingBridgeiTunesTagContentDigest(const std::string& path, const TagDictionary& tags);

// One of several files that could each be the song: that with the most similar name, else the nearest size.
// Empty without any.
std::string VQScriptingBridgeiTunesChooseTrackByName(const std::string& file,
                                                     const std::vector<std::string>& candidates);

} // namespace lorimel
