#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <optional>
#include <string>

#include "jobs/LockWait.h"
#include "music/MusicLibrary.h"

namespace lorimel {

// What the jobs share that work with the music library.

// The name of the library in texts.
QString VQScriptingBridgeiTunesAppName();

// Keeps whole jobs apart, so that one does not change a playlist under another. The library itself is safe
// without it. Jobs take it with VQLockWaitWithStatus; the main thread never waits for it.
VQMutex& VQScriptingBridgeiTunesMutex();
bool VQScriptingBridgeiTunesIsBusy();

// Calls `visit` for each playlist, or for each track whose file exists, until it answers false. False when
// the job was stopped.
bool VQScriptingBridgeiTunesSrcLibUserPlaylistEnum(VQProcessInterface& process,
                                                   const std::function<bool(const MusicPlaylist&)>& visit);
bool VQScriptingBridgeiTunesUserPlaylistEnumFileTracks(
    VQProcessInterface& process, const MusicPlaylist& playlist,
    const std::function<bool(const std::string& track)>& visit);

// Of the plain playlists, which take songs.
QStringList VQScriptingBridgeiTunesSrcLibUserPlaylistNames();
std::optional<MusicPlaylist> VQScriptingBridgeiTunesSrcLibUserPlaylistFind(const QString& name);
// The name, or the name with a number that no playlist and no folder of playlists has.
QString VQScriptingBridgeiTunesSrcLibUserPlaylistUniqueName(const QString& name);

} // namespace lorimel
