/*
 * Reads missing audio properties in a job before going on to the next step; when no record lacks
 * them, next runs at once.
 */
#include "commands/Sound.h"

#include "msgbox/RunJob.h"
#include "records/SongJobs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void withSound(Table& table, const VQTagLibRecordArrayController::Records& records,
               const std::function<void()>& next) {
    VQTagLibRecordArrayController::Records missing = records;
    missing.removeIf([](const VQTagLibRecordPtr& record) { return record->hasAudioProperties(); });
    if (missing.isEmpty()) return next();
    const QList<Song> songs = songsOf(missing);
    runJob(
        &table, table.page(), u"Loading audio properties..."_s,
        [songs](VQProcessInterface& job) { return readSounds(job, songs); },
        [=](const Outcome<ReadSongs>& outcome) {
            // A failed read ends here, without next.
            if (!outcome.value) return;
            // Songs read before a stop are still kept, so a later attempt has fewer to read.
            takeSongs(missing, songs, outcome.value->songs);
            if (!outcome.wasStopped) next();
        });
}

} // namespace lorimel
