/*
 * Has the music library take in the tags of a playlist's files again. Permission, the choice of a
 * playlist, a job and a closing message follow one another, each started from the callback of the
 * one before. The job runs reload(), which lists the tracks and then transfers their tags in one
 * call; its count decides whether tellResult() shows anything.
 */
#include <stdexcept>

#include "dialogs/MusicCommands.h"
#include "dialogs/MusicPermission.h"
#include "dialogs/MusicPlayer.h"
#include "dialogs/PlaylistChooser.h"
#include "msgbox/MessageBox.h"
#include "msgbox/RunJob.h"
#include "music/MusicPlaylists.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Answers how many tracks were read again.
int reload(VQProcessInterface& job, const PlaylistChoice& choice) {
    // Held until the return, so the tracks are listed and written under one lock.
    std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
    if (!VQLockWaitWithStatus(job, lock)) return 0;
    job.messageFormat(Message_Detail, "Refreshing playlist \"%s\"...", qPrintable(choice.playlist.name));

    JoinedTracks tracks;
    // Listing the tracks does not report to the job; the transfer below does.
    VQProcessInterfaceStd nobody;
    VQScriptingBridgeiTunesUserPlaylistEnumFileTracks(nobody, choice.playlist, [&](const std::string& track) {
        // Each track is keyed by its path and joined to itself, so one that occurs twice in the
        // playlist is transferred once: a, b, a gives two entries.
        tracks[track] = {track, VQScriptingBridgeiTunesJoinedTrack::JoinByURL};
        return true;
    });
    const auto count = VQScriptingBridgeiTunesTransferTagsToTracks(
        job, tracks, {.messageKind = Message_Detail, .clearsRatings = choice.overridesDatabase});
    // Zero is a valid count, so a failure needs an exception to be told apart from it.
    if (!count) throw std::runtime_error("Could not write into the music library.");
    return *count;
}

void tellResult(QWidget* window, const QString& title, const MusicPlaylist& playlist, int count) {
    // Nothing was reloaded, as when the wait for the lock was given up, so there is no success to
    // tell.
    if (count == 0) return;
    MessageBoxOptions options;
    options.title = title;
    options.message = counted(u"%1 track%2 %3 successfully reloaded in playlist \""_s, count, haveBeen) +
                      playlist.name + u"\"."_s;
    options.defaultButton = u"Close"_s;
    options.flags = VQMessageBoxFlagOutcome;
    options.alternateButton = u"Show in "_s + VQScriptingBridgeiTunesAppName() + u"..."_s;
    VQMessageBoxRun(window, options, nullptr, [playlist](int answer, bool) {
        if (answer == VQAlertResultAlternate) showInMusicPlayer(playlist);
    });
}

} // namespace

void VQScriptingBridgeiTunesDialogReload_Show(QWidget* window) {
    const QString name = VQScriptingBridgeiTunesAppName(), title = u"Reload "_s + name;
    // The `true` offers the checkbox whose state becomes `clearsRatings` in reload().
    const PlaylistQuestion question{
        title, u"Select the "_s + name + u" playlist and press\nthe Continue button to reload its tracks:"_s,
        true};
    const auto start = [window, title](const PlaylistChoice& choice) {
        runJob(
            window, window, title, [choice](VQProcessInterface& job) { return reload(job, choice); },
            [window, title, playlist = choice.playlist](const Outcome<int>& outcome) {
                if (outcome.wasStopped) return;
                if (!outcome.value) return showMusicError(window, title, outcome.error);
                tellResult(window, title, playlist, *outcome.value);
            });
    };
    VQScriptingBridgeiTunesPermissionMessage(window, title, window,
                                             [window, question, start](bool isGranted) {
                                                 if (isGranted) choosePlaylist(window, question, start);
                                             });
}

} // namespace lorimel
