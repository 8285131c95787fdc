/*
 * Takes the tags of joined songs over into the tracks of the music library, as one batch. For each
 * song, read() prepares the tags and the cover, and write() hands them to the library and reports
 * progress. The result is the number of songs handed over, or nothing if the library failed to
 * keep any of them or the batch.
 */
#include "jobs/Job.h"
#include "jobs/ProcessInterface.h"
#include "music/ExportFiles.h"
#include "music/MusicPlaylists.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

std::optional<int> VQScriptingBridgeiTunesTransferTagsToTracks(VQProcessInterface& process,
                                                               const JoinedTracks& joined,
                                                               const TransferOptions& options) {
    MusicLibrary& library = MusicLibrary::shared();
    auto together = library.batch();
    bool isKept = true;
    int transferred = 0;
    std::vector<std::pair<std::string, VQScriptingBridgeiTunesJoinedTrack>> songs(joined.begin(),
                                                                                  joined.end());
    const int count = int(songs.size());
    // What read() finds out beside the tags waits here for write(), under the number of the song.
    std::vector<QVariantMap> others(count);
    const auto read = [&](int at) {
        Song& song = songs[at].second.song;
        if (song.path().empty()) song = Song::read(songs[at].first);
        others[at][u"cover"_s] = library.keepCover(song.picture().packed().file());
        if (options.clearsRatings && !song.has("rating")) others[at][u"rating"_s] = 0;
    };
    const auto write = [&](int at) {
        process.messageFormat(options.messageKind, "Transferring tags from %s to %s",
                              qPrintable(countPhrase(count - at, u"file"_s)),
                              qPrintable(VQScriptingBridgeiTunesAppName()));
        if (at == 0) process.endIndeterminate();
        process.setProgress((at + 1.) / count);
        // Empties the place in the list, so a song's memory is freed as soon as it is done.
        const VQScriptingBridgeiTunesJoinedTrack track = std::exchange(songs[at].second, {});
        // An unreadable song is passed over and not counted, but does not make the whole transfer
        // fail.
        if (track.song.readError() != Song::ReadError::None) return;
        isKept &= library.takeOver(track.track, track.song, others[at]);
        ++transferred;
    };
    inOrder(process, count, read, write);
    // Only after the last song, when each new cover has reached its track; those of songs passed
    // over go as well.
    library.removeUnusedCovers();
    process.setProgress(1);
    return together.store() && isKept ? std::optional(transferred) : std::nullopt;
}

} // namespace lorimel
