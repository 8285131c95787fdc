/*
 * Has missing audio properties read before a command goes on. Records that lack them are read as
 * songs by a job, and the results go back into the same records.
 */
#include "commands/Sound.h"

#include "commands/Reports.h"
#include "msgbox/RunJob.h"
#include "records/SongJobs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

bool showsSound(const Table& table) {
    return !table.columns.shown(&VQTagLibTableColumn::showsSound).isEmpty();
}

void withSound(Table& table, const Records& records, const std::function<void()>& next) {
    Records missing = records;
    missing.removeIf([](const VQTagLibRecordPtr& record) { return record->hasAudioProperties(); });
    if (missing.isEmpty()) return next();
    const QList<Song> songs = songsOf(missing);
    // A failure is reported and ends the command. After a stop, the songs read so far are still
    // taken, but `next` doesn't run.
    runJob(
        &table, table.page(), u"Loading audio properties..."_s,
        [songs](VQProcessInterface& job) { return readSounds(job, songs); },
        [=, &table](const Outcome<ReadSongs>& outcome) {
            if (!outcome.value)
                return Q_EMIT table.report(aboutFailure(u"Load Audio Properties"_s, outcome.error));
            takeSongs(missing, songs, outcome.value->songs);
            if (!outcome.wasStopped) next();
        });
}

} // namespace lorimel
