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
        if (kind == "FLA"_L1) kind = u"FLAC"_s;
        if (kind == "AIF"_L1) kind = u"AIFF"_s;
        if (!kind.isEmpty() && kinds.size() < most) kinds.insert(kind);
    }
    return listed({kinds.begin(), kinds.end()});
}

class Export {
  public:
    Export(VQProcessInterface& process, const std::vector<std::string>& files) : m_process(process) {
        m_result.files = files;
    }

    MusicExport run(const QString& name) {
        std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
        if (VQLockWaitWithStatus(m_process, lock)) {
            try {
                if (const auto playlist = openPlaylist(MusicLibrary::possibleName(name))) send(*playlist);
            } catch (const std::exception&) {
                if (m_result.message.isEmpty()) fail();
            }
        }
        if (m_process.isStopRequested()) {
            m_result.stoppedByUser = true;
            m_result.message = u"The process has been stopped by the user."_s;
        }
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
            playlist = VQScriptingBridgeiTunesSrcLibUserPlaylistFind(name);
            if (!playlist) fail(u"could not find created playlist"_s);
        }
        if (playlist) m_result.playlistName = playlist->name;
        return playlist;
    }

    void send(const MusicPlaylist& playlist) {
        VQProcessInterfaceRange sending(m_process, 0, 0.5), transferring(m_process, 0.5, 0.5);
        if (!join(playlist)) return;
        const bool hasRefreshed = refresh(sending);
        if (m_process.isStopRequested()) return;
        VQProcessInterfaceRange adding(sending, hasRefreshed ? 0.5 : 0, hasRefreshed ? 0.5 : 1);
        add(adding, playlist);
        if (m_process.isStopRequested()) return;
        if (!VQScriptingBridgeiTunesTransferTagsToTracks(transferring, m_result.joined))
            tell(u"The tags could not be stored in "_s + VQScriptingBridgeiTunesAppName() + u'.');
    }

    bool join(const MusicPlaylist& playlist) {
        const std::string name = playlist.name.toStdString();
        tellLeft(m_result.files.size());
        m_process.messageFormat(Message_Detail, "Searching for duplicates in playlist '%s'...", name.c_str());
        auto found = VQScriptingBridgeiTunesJoinFilesToTracks(
            m_process, MusicLibrary::shared().tracks(playlist), m_result.files);
        if (!found) return false;
        m_result.joined = std::move(found->joined);
        for (auto& [file, joined] : m_result.joined)
            joined.track = MusicLibrary::shared().trackOf(joined.track);
        m_result.notFound = std::move(found->notFound);
        const std::size_t count = m_result.joined.size();
        if (count > 0)
            m_process.messageFormat(Message_Detail, "%s already in the playlist '%s'",
                                    qPrintable(countPhrase(int(count), u"file"_s)), name.c_str());
        else
            m_process.messageFormat(Message_Detail, "No duplicates found in playlist '%s'", name.c_str());
        return true;
    }

    // The tags of songs that are in the playlist themselves may have changed.
    bool refresh(VQProcessInterface& process) {
        std::vector<std::string> tracks;
        for (auto& [file, joined] : m_result.joined) {
            if (joined.kind != JoinedTrack::JoinByURL) continue;
            joined.tunesTrackRefreshed = true;
            tracks.push_back(joined.track);
        }
        const int count = int(tracks.size());
        MusicLibrary::shared().refresh(process, tracks, [&](int at, bool) {
            const QString track = VQScriptingBridgeiTunesAppName() + " track"_L1;
            process.messageFormat(Message_Main, "Refreshing %s",
                                  qPrintable(countPhrase(std::max(count - at - 1, 1), track)));
            process.setProgress((at + 1.) / count / 2);
        });
        return count > 0;
    }

    void add(VQProcessInterface& process, const MusicPlaylist& playlist) {
        // The list may hold a song twice.
        std::vector<std::string> files;
        std::set<std::string> seen;
        std::ranges::copy_if(m_result.notFound, std::back_inserter(files),
                             [&](const std::string& file) { return seen.insert(file).second; });
        const auto begin = [&](int at) {
            if (at == 0) process.endIndeterminate();
            tellLeft(files.size() - at);
            process.setProgress((at + 1.) / double(files.size()));
        };
        std::optional<std::vector<std::string>> added;
        QString why;
        try {
            added = MusicLibrary::shared().add(process, files, playlist, begin);
        } catch (const FileError& error) {
            why = QString::fromUtf8(error.what());
        }
        for (const std::string& file : added.value_or(std::vector<std::string>()))
            m_result.joined[file] = {MusicLibrary::shared().trackOf(file), JoinedTrack::JoinByTunes};
        if (process.isStopRequested()) return;

        std::erase_if(files, [&](const std::string& file) { return m_result.joined.contains(file); });
        m_result.notFound = std::move(files);
        if (!added && !m_result.notFound.empty())
            tell(countPhrase(int(m_result.notFound.size()), u"file"_s) +
                     u" could not be added to the playlist “"_s + playlist.name + u"”."_s,
                 why.isEmpty() ? MusicLibrary::shared().obstacle() : why);
        else if (!m_result.notFound.empty())
            tellRefused();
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

    void tellLeft(std::size_t count) {
        m_process.messageFormat(Message_Main, "Exporting %s to %s",
                                qPrintable(countPhrase(int(count), u"file"_s)),
                                qPrintable(VQScriptingBridgeiTunesAppName()));
    }

    VQProcessInterface& m_process;
    MusicExport m_result;
};

} // namespace

MusicExport VQScriptingBridgeiTunesExportFilesToPlaylist(VQProcessInterface& process,
                                                         const QString& playlistName,
                                                         const std::vector<std::string>& files) {
    return Export(process, files).run(playlistName);
}

} // namespace lorimel
