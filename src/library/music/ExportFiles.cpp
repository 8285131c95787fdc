/*
 * Sends songs to a playlist of the music library and reports what became of them. One object
 * serves one call: under the lock of the library it finds or creates the playlist, joins the songs
 * with tracks already in it, adds the rest, and transfers the tags of those joined. The steps
 * share one result, whose joined map decides which songs are added, which count as missing and
 * whose tags are stored. Failures end up as a message in that result instead of an exception.
 */
#include "music/ExportFiles.h"

#include <algorithm>
#include <set>

#include "files/FilePlace.h"
#include "files/Path.h"
#include "jobs/ProcessInterface.h"
#include "music/MusicPlaylists.h"
#include "text/Phrases.h"
#include "text/TextLines.h"
#include "worklist/Playlist.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using JoinedTrack = VQScriptingBridgeiTunesJoinedTrack;

namespace {

// "FLAC, OGG and WMA"
QString kindsOf(const std::vector<std::string>& files) {
    constexpr std::size_t most = 5;
    std::set<QString> kinds;
    for (const std::string& file : files) {
        QString kind = QString::fromStdString(VQFileExt::GetLowerExtension(file)).mid(1).toUpper();
        // Spellings of one format are brought together before they enter the set, so .fla and
        // .flac count as one kind. The set sorts the kinds, and once it holds five, further ones
        // are left out.
        if (kind == "FLA"_L1) kind = u"FLAC"_s;
        if (kind == "AIF"_L1) kind = u"AIFF"_s;
        if (!kind.isEmpty() && kinds.size() < most) kinds.insert(kind);
    }
    return listed({kinds.begin(), kinds.end()});
}

class Export {
  public:
    Export(VQProcessInterface& process, const QList<Song>& songs) : m_process(process), m_songs(songs) {
        for (const Song& song : songs) m_result.files.push_back(song.path());
    }

    MusicExport run(const QString& name) {
        // The lock starts out unlocked; the playlist is touched only if the wait below succeeds,
        // and the lock is then held until the result is returned.
        std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
        if (VQLockWaitWithStatus(m_process, lock)) {
            try {
                if (const auto playlist = openPlaylist(MusicLibrary::possibleName(name))) send(*playlist);
            } catch (const std::exception&) {
                // A message set before the exception is more exact than the general one, so it
                // stays.
                if (m_result.message.isEmpty()) fail();
            }
        }
        // A stop outranks any message from above, while what was joined until then stays in the
        // result.
        if (m_process.isStopRequested()) {
            m_result.stoppedByUser = true;
            m_result.message = u"The process has been stopped by the user."_s;
        }
        // A member is not moved by itself on return; afterwards the object is spent, so run works
        // once.
        return std::move(m_result);
    }

  private:
    // What could not be done, and why.
    void tell(const QString& what, const QString& why = MusicLibrary::shared().obstacle()) {
        m_result.message = what + (why.isEmpty() ? QString() : u' ' + why);
    }
    void fail(const QString& cause = {}) {
        tell(u"Could not export files to "_s + VQScriptingBridgeiTunesAppName() +
             (cause.isEmpty() ? QString() : u", "_s + cause) + u'.');
    }

    std::optional<MusicPlaylist> openPlaylist(QString name) {
        if (name.isEmpty()) {
            fail(u"empty playlist name"_s);
            return std::nullopt;
        }
        if (m_result.files.empty()) fail(u"could not find source files"_s);
        if (!MusicLibrary::shared().isUsable()) {
            fail(u"could not connect to "_s + VQScriptingBridgeiTunesAppName());
            return std::nullopt;
        }
        auto playlist = VQScriptingBridgeiTunesSrcLibUserPlaylistFind(name);
        if (!playlist) {
            name = VQScriptingBridgeiTunesSrcLibUserPlaylistUniqueName(name);
            m_process.messageFormat(Message_Detail, "Create playlist '%s'", qPrintable(name));
            if (!MusicLibrary::shared().createPlaylist(name)) {
                fail(u"could not create playlist"_s);
                return std::nullopt;
            }
            // The new playlist is looked up again because createPlaylist answers only yes or no,
            // while the caller needs the entry itself.
            playlist = VQScriptingBridgeiTunesSrcLibUserPlaylistFind(name);
            if (!playlist) fail(u"could not find created playlist"_s);
        }
        if (playlist) m_result.playlistName = playlist->name;
        return playlist;
    }

    void send(const MusicPlaylist& playlist) {
        const QString library = VQScriptingBridgeiTunesAppName();
        m_process.messageFormat(Message_Main, "Exporting %s to %s",
                                qPrintable(countPhrase(int(m_songs.size()), u"file"_s)), qPrintable(library));
        // join answers false when the job was stopped; then neither songs nor tags are sent.
        if (!join(playlist)) return;
        add(playlist);
        // Only the lack of a value counts as failure; a count of 0 passes.
        if (!VQScriptingBridgeiTunesTransferTagsToTracks(m_process, m_result.joined))
            tell(u"The tags could not be stored in "_s + library + u'.');
    }

    // With those that are in the playlist already, or whose copies are.
    bool join(const MusicPlaylist& playlist) {
        const std::string name = playlist.name.toStdString();
        m_process.messageFormat(Message_Detail, "Searching for duplicates in playlist '%s'...", name.c_str());
        auto found = VQScriptingBridgeiTunesJoinFilesToTracks(
            m_process, MusicLibrary::shared().files(playlist), m_songs);
        if (!found) return false;
        m_result.joined = std::move(found->joined);
        const int count = int(m_result.joined.size());
        if (count > 0)
            m_process.messageFormat(Message_Detail, "%s already in the playlist '%s'",
                                    qPrintable(countPhrase(count, u"file"_s)), name.c_str());
        else
            m_process.messageFormat(Message_Detail, "No duplicates found in playlist '%s'", name.c_str());
        return true;
    }

    // A new song is sent if the library takes it, a known one only if its own file is in the
    // playlist. A song joined through a copy is left out, as its recording is there already under
    // another path.
    void add(const MusicPlaylist& playlist) {
        QList<Song> own;
        JoinedTracks added;
        for (const Song& song : m_songs) {
            const std::string path = song.path();
            const auto joined = m_result.joined.find(path);
            const bool isNew = joined == m_result.joined.end();
            if (isNew ? !MusicLibrary::takes(song) : joined->second.kind != JoinedTrack::JoinByURL) continue;
            own.append(song);
            // Kept apart from joined until the playlist has been written, so that a failed write
            // leaves these songs among the missing ones.
            if (isNew) added[path] = {path, JoinedTrack::JoinByTunes, song};
        }
        bool isAdded = false;
        QString why;
        try {
            isAdded = MusicLibrary::shared().add(own, playlist);
        } catch (const FileError& error) {
            why = QString::fromUtf8(error.what());
        }
        if (isAdded) m_result.joined.merge(added);

        std::set<std::string> missing;
        // The files may name a song twice; the set lets it be reported once, in the order of the
        // songs.
        for (const std::string& file : m_result.files)
            if (!m_result.joined.contains(file) && missing.insert(file).second)
                m_result.notFound.push_back(file);
        if (m_result.notFound.empty()) return;
        // After a successful write, what is still missing was turned down by takes; otherwise the
        // write itself failed and its cause is told.
        if (isAdded) return tellRefused();
        tell(countPhrase(int(m_result.notFound.size()), u"file"_s) +
                 u" could not be added to the playlist “"_s + playlist.name + u"”."_s,
             why.isEmpty() ? MusicLibrary::shared().obstacle() : why);
    }

    void tellRefused() {
        const QString kinds = kindsOf(m_result.notFound);
        if (kinds.isEmpty()) return fail();
        m_result.message = VQScriptingBridgeiTunesAppName() + u" did not accept "_s +
                           countPhrase(int(m_result.notFound.size()), kinds + u" file"_s) + u'.';
        QStringList broken;
        for (const std::string& file : m_result.notFound)
            if (!fitsIntoPlaylist(file, VQPlaylistFormat_M3U))
                broken += QString::fromStdString(textInOneLine(VQPath::GetFullFileNameFromPath(file)));
        if (!broken.isEmpty())
            m_result.message +=
                u" Playlists cannot hold the line break in the name of "_s + listed(broken) + u'.';
    }

    VQProcessInterface& m_process;
    const QList<Song>& m_songs;
    MusicExport m_result;
};

} // namespace

MusicExport VQScriptingBridgeiTunesExportFilesToPlaylist(VQProcessInterface& process,
                                                         const QString& playlistName,
                                                         const QList<Song>& songs) {
    return Export(process, songs).run(playlistName);
}

} // namespace lorimel
