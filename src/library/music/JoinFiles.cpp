#include "music/JoinFiles.h"

#include <algorithm>
#include <functional>
#include <unordered_map>
#include <unordered_set>

#include "files/FileBytes.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "jobs/ProcessInterface.h"
#include "music/MusicLibrary.h"
#include "music/SameSong.h"
#include "music/TrackProperties.h"
#include "text/Codecs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using JoinedTrack = VQScriptingBridgeiTunesJoinedTrack;

namespace {

using Paths = std::vector<std::string>;

QString nameWithBlanks(const std::string& path) {
    return QString::fromStdString(VQPath::GetFileNameFromPath(path)).toUpper();
}

QString nameOf(const std::string& path) {
    return nameWithBlanks(path).trimmed();
}

QString withoutDigits(QString name) {
    while (!name.isEmpty() && name.front().isDigit()) name.remove(0, 1);
    while (!name.isEmpty() && name.back().isDigit()) name.chop(1);
    return name.trimmed();
}

Paths only(const Paths& paths, const std::function<bool(const std::string&)>& test) {
    Paths passed;
    std::ranges::copy_if(paths, std::back_inserter(passed), test);
    return passed;
}

Paths eachOnce(const Paths& paths) {
    std::unordered_set<std::string> seen;
    return only(paths, [&](const std::string& path) { return seen.insert(path).second; });
}

// Those that pass the strict test, else those that pass the relaxed one, else all.
Paths narrowed(const Paths& paths, const std::function<bool(const std::string&)>& strict,
               const std::function<bool(const std::string&)>& relaxed) {
    for (const auto& test : {strict, relaxed})
        if (Paths passed = only(paths, test); !passed.empty()) return passed;
    return paths;
}

// One search for the songs among the tracks. A file is read once, however many it is compared with.
class Join {
  public:
    Join(VQProcessInterface& process, const Paths& tracks, const Paths& files)
        : m_process(process),
          m_files(eachOnce(files)),
          m_tracks(only(eachOnce(tracks), VQFileInfo::IsFile)) {}

    std::optional<JoinedTracks> run() {
        std::map<std::pair<quint64, quint64>, std::string> tracks;
        const auto numberOf = [](const std::string& path) {
            const FileState file = FileState::of(path);
            return std::pair(file.device, file.number);
        };
        for (const std::string& track : m_tracks) tracks.emplace(numberOf(track), track);
        const bool isDone = pass(JoinedTrack::JoinByURL,
                                 [&](const std::string& file) {
                                     const auto found = tracks.find(numberOf(file));
                                     return found == tracks.end() ? std::string() : found->second;
                                 }) &&
                            passBySize() && passByNames();
        return isDone ? std::optional(std::move(m_joined)) : std::nullopt;
    }

  private:
    // `find` answers the track of a file, or an empty path.
    bool pass(JoinedTrack::Kind kind, const std::function<std::string(const std::string&)>& find) {
        for (const std::string& file : m_files) {
            if (m_process.isStopRequested()) return false;
            const std::string track = find(file);
            if (track.empty()) continue;
            // Of several names of its own file each leads to it.
            if (m_taken.insert(track).second || kind == JoinedTrack::JoinByURL)
                m_joined[file] = {track, kind};
        }
        std::erase_if(m_files, [&](const std::string& file) { return m_joined.contains(file); });
        std::erase_if(m_tracks, [&](const std::string& track) { return m_taken.contains(track); });
        return true;
    }

    std::string choose(const std::string& file, const Paths& candidates,
                       const std::function<bool(const std::string&)>& isSame) {
        return VQScriptingBridgeiTunesChooseTrackByName(file, only(candidates, [&](const std::string& track) {
                                                            return !m_taken.contains(track) && isSame(track);
                                                        }));
    }

    bool passBySize() {
        if (m_files.empty()) return true;
        std::unordered_map<std::uint64_t, Paths> bySize;
        for (const std::string& track : m_tracks) bySize[VQFileSizeOfPath(track)].push_back(track);
        return pass(JoinedTrack::JoinBySizeDigest, [&](const std::string& file) {
            const std::uint64_t size = VQFileSizeOfPath(file);
            const auto candidates = bySize.find(size);
            if (size == 0 || candidates == bySize.end()) return std::string();
            const std::string digest = quickDigest(file);
            if (digest.empty()) return digest;
            return choose(file, candidates->second,
                          [&](const std::string& track) { return quickDigest(track) == digest; });
        });
    }

    // The library knows most names without a look at the files; what it finds is then compared with the file.
    bool passByNames() {
        if (m_files.empty()) return true;
        std::unordered_map<std::string, Paths> byNames;
        for (const std::string& track : m_tracks) {
            if (m_process.isStopRequested()) return false;
            const auto known = VQTunesTrackToTagDictionary(MusicLibrary::shared().properties(track));
            byNames[known ? VQScriptingBridgeiTunesTagContentDigest(track, *known) : contentDigest(track)]
                .push_back(track);
        }
        return pass(JoinedTrack::JoinByContentDigestProc, [&](const std::string& file) {
            const std::string digest = contentDigest(file);
            if (digest.empty()) return digest;
            return choose(file, byNames[digest], [&](const std::string& track) {
                return sameness(traits(track), traits(file)) != Sameness::None;
            });
        });
    }

    const std::string& quickDigest(const std::string& path) {
        constexpr std::uint32_t bytesAtEachEnd = 16'384;
        const auto [digest, isNew] = m_quickDigests.try_emplace(path);
        if (isNew) digest->second = VQMD5HexDigestOfFile(m_process, path, bytesAtEachEnd);
        return digest->second;
    }

    const std::string& contentDigest(const std::string& path) {
        const auto [digest, isNew] = m_contentDigests.try_emplace(path);
        if (!isNew) return digest->second;
        if (const auto tags = SongTags::read(path))
            digest->second = VQScriptingBridgeiTunesTagContentDigest(path, tags->texts);
        return digest->second;
    }

    // Only of songs with the same names: it takes a look at the sound.
    const SongTraits& traits(const std::string& path) {
        const auto [traits, isNew] = m_traits.try_emplace(path);
        if (!isNew) return traits->second;
        if (const auto tags = SongTags::read(path, SongTags::WithLength))
            traits->second = SongTraits::of(path, *tags);
        return traits->second;
    }

    VQProcessInterface& m_process;
    Paths m_files, m_tracks; // not joined yet
    JoinedTracks m_joined;
    std::unordered_set<std::string> m_taken;
    std::unordered_map<std::string, std::string> m_quickDigests, m_contentDigests;
    std::unordered_map<std::string, SongTraits> m_traits;
};

} // namespace

std::optional<JoinResult> VQScriptingBridgeiTunesJoinFilesToTracks(VQProcessInterface& process,
                                                                   const Paths& tracks, const Paths& files) {
    std::optional<JoinedTracks> joined = Join(process, tracks, files).run();
    if (!joined) return std::nullopt;
    Paths notFound = only(files, [&](const std::string& file) { return !joined->contains(file); });
    return JoinResult{std::move(*joined), std::move(notFound)};
}

std::string VQScriptingBridgeiTunesChooseTrackByName(const std::string& file, const Paths& candidates) {
    if (candidates.size() < 2) return candidates.empty() ? std::string() : candidates.front();
    const QString name = nameOf(file), bareName = withoutDigits(name);
    const auto containsOther = [&](const QString& other) {
        return !name.isEmpty() && !other.isEmpty() && (name.contains(other) || other.contains(name));
    };
    const Paths similar = narrowed(
        candidates, [&](const std::string& path) { return containsOther(nameOf(path)); },
        [&](const std::string& path) { return containsOther(withoutDigits(nameOf(path))); });
    const Paths same = narrowed(
        similar, [&](const std::string& path) { return nameWithBlanks(path) == name; },
        [&](const std::string& path) {
            const QString bare = withoutDigits(nameOf(path));
            return !bare.isEmpty() && (bare == name || bare == bareName);
        });
    const auto size = std::int64_t(VQFileSizeOfPath(file));
    return *std::ranges::min_element(same, {}, [&](const std::string& path) {
        return std::abs(std::int64_t(VQFileSizeOfPath(path)) - size);
    });
}

} // namespace lorimel
