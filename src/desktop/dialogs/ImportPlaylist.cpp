/*
 * Leads from the question for a playlist to the paths of its songs. Access to the library is
 * checked first, then the user chooses a playlist, then a job reads its files, and `load` gets
 * them. Each step starts the next from its callback. A refusal, a stop or an error ends the chain
 * without calling `load`.
 */
#include <algorithm>

#include "dialogs/MusicCommands.h"
#include "dialogs/MusicPermission.h"
#include "dialogs/PlaylistChooser.h"
#include "files/FileInfo.h"
#include "msgbox/RunJob.h"
#include "music/MusicPlaylists.h"
#include "platform/Receiver.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// With those that are missing: who opens them counts them.
std::vector<std::string> songsOf(VQProcessInterface& job, const MusicPlaylist& playlist) {
    // Created unlocked, since VQLockWaitWithStatus() does the waiting. The lock is then held until
    // the paths are read and checked.
    std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
    if (!VQLockWaitWithStatus(job, lock)) return {};
    job.messageFormat(Message_Detail, "Processing \"%s\"...", qPrintable(playlist.name));
    const std::vector<std::string> songs = MusicLibrary::shared().files(playlist);
    // One existing file is enough to keep the whole list: with two of three missing, all three
    // paths are returned. With none left the list is empty, which the caller reports as an error.
    return std::ranges::any_of(songs, VQFileInfo::IsFile) ? songs : std::vector<std::string>();
}

} // namespace

void VQScriptingBridgeiTunesDialogImport_Show(QWidget* window, QObject* receiver,
                                              std::function<void(const std::vector<std::string>&)> load) {
    load = heardBy(receiver, std::move(load));
    const QString name = VQScriptingBridgeiTunesAppName(), title = u"Import from "_s + name;
    const PlaylistQuestion question{
        title,
        u"Select the "_s + name + u" playlist and press the Continue button to import playlist tracks:"_s};
    const auto import = [window, title, load = std::move(load)](const PlaylistChoice& choice) {
        runJob(
            window, window, title,
            [playlist = choice.playlist](VQProcessInterface& job) { return songsOf(job, playlist); },
            [window, title, load](const Outcome<std::vector<std::string>>& songs) {
                // Comes first, or a job that the user stopped could be reported as an error.
                if (songs.wasStopped) return;
                if (!songs.value) return showMusicError(window, title, songs.error);
                if (songs.value->empty())
                    return showMusicError(window, title,
                                          u"Could not find existing files in this playlist."_s);
                load(*songs.value);
            });
    };
    VQScriptingBridgeiTunesPermissionMessage(window, title, window,
                                             [window, question, import](bool isGranted) {
                                                 if (isGranted) choosePlaylist(window, question, import);
                                             });
}

} // namespace lorimel
