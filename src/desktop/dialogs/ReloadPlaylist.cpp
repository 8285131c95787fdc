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
    std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
    if (!VQLockWaitWithStatus(job, lock)) return 0;
    job.messageFormat(Message_Detail, "Refreshing playlist \"%s\"...", qPrintable(choice.playlist.name));

    VQProcessInterfaceRange refreshing(job, 0, choice.overridesDatabase ? 0.5 : 1),
        transferring(job, 0.5, 0.5);
    std::vector<std::string> tracks;
    VQProcessInterfaceStd nobody;
    VQScriptingBridgeiTunesUserPlaylistEnumFileTracks(nobody, choice.playlist, [&](const std::string& track) {
        tracks.push_back(track);
        return true;
    });
    JoinedTracks joined;
    bool isKept = MusicLibrary::shared().refresh(refreshing, tracks, [&](int at, bool isRead) {
        if (at == 0) refreshing.endIndeterminate();
        refreshing.setProgress((at + 1.) / double(tracks.size()));
        if (isRead) joined[tracks[at]] = {tracks[at], VQScriptingBridgeiTunesJoinedTrack::JoinByURL, true};
    });
    if (choice.overridesDatabase && !job.isStopRequested())
        isKept &= VQScriptingBridgeiTunesTransferTagsToTracks(
            transferring, joined, {.messageKind = Message_Detail, .ignoreLimitedProperties = true});
    if (!isKept) throw std::runtime_error("Could not write into the music library.");
    return int(joined.size());
}

void tellResult(QWidget* window, const QString& title, const MusicPlaylist& playlist, int count) {
    if (count == 0) return;
    MessageBoxOptions options;
    options.title = title;
    options.message = counted(u"%1 track%2 %3 successfully reloaded in playlist \""_s, count, haveBeen) +
                      playlist.name + u"\"."_s;
    options.defaultButton = u"Close"_s;
    options.alternateButton = u"Show in "_s + VQScriptingBridgeiTunesAppName() + u"..."_s;
    VQMessageBoxRun(window, options, nullptr, [playlist](int answer, bool) {
        if (answer == VQAlertResultAlternate) showInMusicPlayer(playlist);
    });
}

} // namespace

void VQScriptingBridgeiTunesDialogReload_Show(QWidget* window) {
    const QString name = VQScriptingBridgeiTunesAppName(), title = u"Reload "_s + name;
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
