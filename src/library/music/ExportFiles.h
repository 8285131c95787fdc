#pragma once

#include <QString>
#include <string>
#include <vector>

#include "music/JoinFiles.h"

namespace lorimel {

class VQProcessInterface;

// What became of songs that were sent to a playlist of the music library.
struct MusicExport {
    std::vector<std::string> files; // all of them
    JoinedTracks joined;            // those in the playlist now
    std::vector<std::string> notFound;
    QString playlistName; // the one that was used; empty when there is none
    QString message;      // what went wrong
    bool stoppedByUser = false;
};

// Puts the songs that are not in the playlist yet at its end, and the tags and covers of all into the music
// library, as they are known here. Makes the playlist when there is none.
MusicExport VQScriptingBridgeiTunesExportFilesToPlaylist(VQProcessInterface& process,
                                                         const QString& playlistName,
                                                         const QList<Song>& songs);

struct TransferOptions {
    int messageKind = 0;        // where the job shows how far it is
    bool clearsRatings = false; // that only the library knows
};
// Writes the tags of the songs into the tracks that they were joined with, and their covers. Answers of how
// many; nothing when the library could not keep them.
std::optional<int> VQScriptingBridgeiTunesTransferTagsToTracks(VQProcessInterface& process,
                                                               const JoinedTracks& joined,
                                                               const TransferOptions& options = {});

} // namespace lorimel
