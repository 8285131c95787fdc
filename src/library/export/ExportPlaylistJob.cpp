/*
 * Turns the songs of an export context into a playlist file. Each song becomes an entry, with its
 * audio properties read first if durations are wanted and missing; entries the format cannot hold
 * are set aside, paths are made relative on request, and the text is rendered and written in one
 * go. A stop is checked before rendering, and the context's result is set only after a successful
 * write.
 */
#include <algorithm>

#include "audio/AudioProperties.h"
#include "export/ExportJobs.h"
#include "files/Path.h"
#include "files/WriteWholeFile.h"
#include "jobs/Job.h"
#include "text/Characters.h"
#include "text/TextLines.h"
#include "worklist/PlaylistPaths.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

VQPlaylistEntry entryOf(const Song& song, bool withDuration) {
    const auto text = [&](Field field) { return song.text(field).toStdString(); };
    VQPlaylistEntry entry;
    entry.location = song.path();
    entry.isPath = true;
    entry.artist = text("artist");
    entry.album = text("album");
    entry.setTitle(text("title"));
    entry.setTitleFromPath();
    entry.trackNumber = numberAtStart(song.text("trackNumber").toStdString());
    // Whole seconds, rounded down: 215400 gives 215. A value that is no number gives 0, and a
    // negative one is raised to 0.
    if (withDuration) entry.duration = std::max(0, song.fact(u"durationSortValue"_s).toInt() / 1000);
    return entry;
}

void leaveOutWhatDoesNotFit(VQPlaylist& playlist, ExportContext& context) {
    std::erase_if(playlist.entries, [&](const VQPlaylistEntry& entry) {
        if (fitsIntoPlaylist(entry.location, playlist.format)) return false;
        context.leftOut.append(
            QString::fromStdString(textInOneLine(VQPath::GetFullFileNameFromPath(entry.location))));
        return true;
    });
}

} // namespace

void VQExportPlaylistJob(VQProcessInterface& process, ExportContext& context) {
    const int count = int(context.songs.size());
    // The share of the progress bar for reading: half when files may have to be opened for
    // durations, a fifth otherwise.
    const double split = context.saveDurations ? 0.5 : 0.2;
    VQPlaylist playlist;
    playlist.format = context.playlistFormat;
    // Sized beforehand, so that the call for song i fills slot i and the order of the table is
    // kept.
    playlist.entries.resize(count);

    process.endIndeterminate();
    VQProcessInterfaceRange reading(process, 0, split), writing(process, split, 1 - split);
    const bool readsFiles = context.saveDurations && std::ranges::any_of(context.songs, [](const Song& song) {
                                return !song.hasSound();
                            });
    const QString verb = readsFiles ? u"Loading audio properties of"_s : u"Processing"_s;
    const SharedSqlite::Batch sounds = audioPropertiesBatch();
    // Taking the pointer detaches the shared list once, here, and not from within the calls below.
    Song* const songs = context.songs.data();
    inOrder(
        process, count,
        [&](int i) {
            if (readsFiles && !songs[i].hasSound()) songs[i].readSound(process);
            playlist.entries[i] = entryOf(songs[i], context.saveDurations);
        },
        [&](int i) { tellProgress(reading, verb, i, count); }, readsFiles ? Work::Files : Work::Quick);

    leaveOutWhatDoesNotFit(playlist, context);
    process.setMessage(context.progressTitle().toStdString(), Message_Main);
    if (context.useRelativePaths)
        VQPlaylistMakeRelative(process, playlist, VQPath::GetFolderFromPath(context.resultPath));
    // Returning here leaves the result as it was, 0 by default, which means that no file was
    // written.
    if (process.isStopRequested() || playlist.entries.empty()) return;
    const std::optional<std::string> text = VQPlaylistRender(writing, playlist, playlist.format);
    // Counts what is in the file: of 5 songs with 2 left out the result is 3.
    if (text && writeWholeFile(context.resultPath, *text)) context.result = int(playlist.entries.size());
}

} // namespace lorimel
