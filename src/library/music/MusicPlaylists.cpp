/*
 * Lets jobs walk through the playlists and tracks of the shared music library, and answers
 * questions about playlists by name. Both walks go through visitInOrder and work on a list fetched
 * beforehand, so a visitor may change the library without disturbing the walk. The name functions
 * fetch the playlists anew on each call, so an answer can be outdated once it is used. None of
 * them takes the mutex; a job that needs the answers to hold keeps it over the whole sequence.
 */
#include "music/MusicPlaylists.h"

#include <algorithm>

#include "files/FileInfo.h"
#include "jobs/ProcessInterface.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Also true when `visit` ends the walk early; false stands for a stop request alone. With 4 items
// the progress goes 0.25, 0.5, 0.75, 1; an empty list sets none.
template <typename Item>
bool visitInOrder(VQProcessInterface& process, const std::vector<Item>& items,
                  const std::function<bool(const Item&)>& visit) {
    for (std::size_t at = 0; at < items.size(); ++at) {
        if (process.isStopRequested()) return false;
        if (!visit(items[at])) return true;
        process.setProgress(double(at + 1) / double(items.size()));
    }
    return true;
}

bool isSame(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

} // namespace

QString VQScriptingBridgeiTunesAppName() {
    return u"Music"_s;
}

VQMutex& VQScriptingBridgeiTunesMutex() {
    static constinit VQMutex mutex;
    return mutex;
}

bool VQScriptingBridgeiTunesIsBusy() {
    return VQScriptingBridgeiTunesMutex().owner() != 0;
}

bool VQScriptingBridgeiTunesSrcLibUserPlaylistEnum(VQProcessInterface& process,
                                                   const std::function<bool(const MusicPlaylist&)>& visit) {
    return visitInOrder(process, MusicLibrary::shared().playlists(), visit);
}

bool VQScriptingBridgeiTunesUserPlaylistEnumFileTracks(VQProcessInterface& process,
                                                       const MusicPlaylist& playlist,
                                                       const std::function<bool(const std::string&)>& visit) {
    // A track without a file counts as visited, so the walk goes on and the progress stays right.
    // The item type is spelled out because it cannot be deduced from a lambda.
    return visitInOrder<std::string>(
        process, MusicLibrary::shared().files(playlist),
        [&](const std::string& track) { return !VQFileInfo::IsFile(track) || visit(track); });
}

QStringList VQScriptingBridgeiTunesSrcLibUserPlaylistNames() {
    QStringList names;
    for (const MusicPlaylist& playlist : MusicLibrary::shared().playlists())
        if (playlist.isPlain()) names.append(playlist.name);
    return names;
}

std::optional<MusicPlaylist> VQScriptingBridgeiTunesSrcLibUserPlaylistFind(const QString& name) {
    for (const MusicPlaylist& playlist : MusicLibrary::shared().playlists())
        if (playlist.isPlain() && isSame(playlist.name, name)) return playlist;
    return std::nullopt;
}

// Looks at all playlists, not just the plain ones, and ignores case: with "Mix" and "mix 2" taken,
// "Mix" becomes "Mix 3".
QString VQScriptingBridgeiTunesSrcLibUserPlaylistUniqueName(const QString& name) {
    const std::vector<MusicPlaylist> playlists = MusicLibrary::shared().playlists();
    const auto isTaken = [&](const QString& candidate) {
        return std::ranges::any_of(playlists, [&](const MusicPlaylist& playlist) {
            return isSame(playlist.name, candidate) || isSame(playlist.folderName, candidate);
        });
    };
    QString candidate = name;
    for (int number = 2; isTaken(candidate); ++number) candidate = name + u' ' + QString::number(number);
    return candidate;
}

} // namespace lorimel
