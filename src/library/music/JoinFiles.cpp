/*
 * Matches the user's songs with tracks of the music library in three passes, from the surest
 * evidence to the weakest: the same file on disk, equal size and digest, then equal tags with
 * agreeing numbers and length. The passes share the lists of files and tracks not joined yet,
 * which shrink after each, and caches of digests and songs, so costly reading is left to what
 * remains. The later two collect candidates for a song, and the choice by name and size settles
 * which one it gets. A stop noticed during a pass discards the whole result.
 */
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
#include "music/TrackProperties.h"
#include "text/Characters.h"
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

// Takes off track numbers at either end: "01 INTRO" becomes "INTRO" and "TRACK 01" becomes
// "TRACK", but "99" becomes empty, which callers must allow for.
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

// insert tells whether the path was new, so the first of equal paths stays and the order is kept.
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
    Join(VQProcessInterface& process, const Paths& tracks, const QList<Song>& songs)
        : m_process(process), m_tracks(only(eachOnce(tracks), VQFileInfo::IsFile)) {
        for (const Song& song : songs)
            if (m_songs.emplace(song.path(), song).second) m_files.push_back(song.path());
    }

    std::optional<JoinedTracks> run() {
        std::map<FileStamp::Id, std::string> tracks;
        // Where two tracks are links to one file, emplace keeps the first.
        for (const std::string& track : m_tracks) tracks.emplace(FileStamp::of(track).id(), track);
        // The chain ends at the first pass that was stopped. An empty list of files or tracks
        // counts as done, so the slower passes are skipped.
        const bool isDone = pass(JoinedTrack::JoinByURL,
                                 [&](const std::string& file) {
                                     const auto found = tracks.find(FileStamp::of(file).id());
                                     return found == tracks.end() ? std::string() : found->second;
                                 }) &&
                            (isOver() || passBySize()) && (isOver() || passByNames());
        return isDone ? std::optional(std::move(m_joined)) : std::nullopt;
    }

  private:
    bool isOver() const { return m_files.empty() || m_tracks.empty(); }

    // `find` answers the track of a file, or an empty path.
    bool pass(JoinedTrack::Kind kind, const std::function<std::string(const std::string&)>& find) {
        for (const std::string& file : m_files) {
            if (m_process.isStopRequested()) return false;
            const std::string track = find(file);
            if (track.empty()) continue;
            // Of several names of its own file each leads to it.
            if (m_taken.insert(track).second || kind == JoinedTrack::JoinByURL)
                m_joined[file] = {track, kind, m_songs[file]};
        }
        // The lists are cut only after the loop, as erasing from m_files while walking it would
        // break the loop; until then m_taken tells which tracks are gone.
        std::erase_if(m_files, [&](const std::string& file) { return m_joined.contains(file); });
        std::erase_if(m_tracks, [&](const std::string& track) { return m_taken.contains(track); });
        return true;
    }

    // m_taken is asked before isSame, so a track that was joined earlier in the same pass costs no
    // digest or reading of sound.
    std::string choose(const std::string& file, const Paths& candidates,
                       const std::function<bool(const std::string&)>& isSame) {
        return VQScriptingBridgeiTunesChooseTrackByName(file, only(candidates, [&](const std::string& track) {
                                                            return !m_taken.contains(track) && isSame(track);
                                                        }));
    }

    bool passBySize() {
        std::unordered_map<std::uint64_t, Paths> bySize;
        // Files of different size cannot have the same content, so grouping by size spares the
        // digest of tracks whose size no song has.
        for (const std::string& track : m_tracks) bySize[VQFileSizeOfPath(track)].push_back(track);
        return pass(JoinedTrack::JoinBySizeDigest, [&](const std::string& file) {
            const std::uint64_t size = VQFileSizeOfPath(file);
            const auto candidates = bySize.find(size);
            // Empty files are all alike and prove nothing, so they are not joined by content.
            if (size == 0 || candidates == bySize.end()) return std::string();
            const std::string digest = quickDigest(file);
            if (digest.empty()) return digest;
            return choose(file, candidates->second,
                          [&](const std::string& track) { return quickDigest(track) == digest; });
        });
    }

    // The library knows most titles without a look at the files; what it finds is then compared with the
    // file.
    bool passByNames() {
        MusicLibrary& library = MusicLibrary::shared();
        MusicPlaylist everything;
        everything.specialKind = MusicPlaylist::AllSongs;
        const Paths known = library.files(everything);
        const std::unordered_set<std::string> inLibrary(known.begin(), known.end()),
            inPlaylist(m_tracks.begin(), m_tracks.end());
        std::unordered_map<std::string, Paths> unknown; // by their names
        for (const std::string& track : m_tracks) {
            if (m_process.isStopRequested()) return false;
            // Tracks of the playlist that the library does not list cannot be counted on to turn
            // up in its search, so their tags are read here and grouped by digest.
            if (!inLibrary.contains(track)) unknown[contentDigest(track)].push_back(track);
        }
        return pass(JoinedTrack::JoinByContentDigestProc, [&](const std::string& file) {
            const std::string digest = contentDigest(file);
            if (digest.empty()) return digest;
            Paths candidates = unknown[digest];
            // The search goes through the library by title alone; choose then keeps only paths in
            // the playlist whose traits match.
            for (const Track track : library.search(MusicLibrary::SearchIn::Name, songOf(file).text("title")))
                candidates.push_back(library.properties(track)[u"path"_s].toByteArray().toStdString());
            return choose(file, candidates, [&](const std::string& track) {
                return inPlaylist.contains(track) && traitsOf(track).couldBe(traitsOf(file));
            });
        });
    }

    const std::string& quickDigest(const std::string& path) {
        constexpr std::uint32_t bytesAtEachEnd = 16'384;
        // try_emplace first makes an empty entry, so even an empty digest is remembered and the
        // file is not read again.
        const auto [digest, isNew] = m_quickDigests.try_emplace(path);
        if (isNew) digest->second = VQMD5HexDigestOfFile(m_process, path, bytesAtEachEnd);
        return digest->second;
    }

    Song& songOf(const std::string& path) {
        const auto [song, isNew] = m_songs.try_emplace(path);
        // Songs given by the caller are in the map from the start; other files are read here at
        // their first use.
        if (isNew) song->second = Song::read(path);
        return song->second;
    }

    std::string contentDigest(const std::string& path) {
        return VQScriptingBridgeiTunesTagContentDigest(path, textsOf(songOf(path)));
    }

    // Only of songs with the same names: it takes a look at the sound.
    SongTraits traitsOf(const std::string& path) {
        Song& song = songOf(path);
        // The song is a reference into the cache, so the sound read here is there for the next
        // comparison with the same file.
        if (!song.hasSound()) song.readSound();
        const auto number = [&](Field field) {
            return numberAtStart(song.text(field).trimmed().toStdString());
        };
        return {.names = contentDigest(path),
                .disc = number("discNumber"),
                .place = number("trackNumber"),
                .length = song.fact(u"durationSortValue"_s).toLongLong()};
    }

    VQProcessInterface& m_process;
    Paths m_files, m_tracks; // not joined yet
    JoinedTracks m_joined;
    std::unordered_set<std::string> m_taken;
    std::unordered_map<std::string, std::string> m_quickDigests;
    std::unordered_map<std::string, Song> m_songs; // as far as they are known
};

} // namespace

std::optional<JoinResult> VQScriptingBridgeiTunesJoinFilesToTracks(VQProcessInterface& process,
                                                                   const Paths& tracks,
                                                                   const QList<Song>& songs) {
    std::optional<JoinedTracks> joined = Join(process, tracks, songs).run();
    if (!joined) return std::nullopt;
    Paths notFound;
    for (const Song& song : songs)
        if (!joined->contains(song.path())) notFound.push_back(song.path());
    return JoinResult{std::move(*joined), std::move(notFound)};
}

bool SongTraits::couldBe(const SongTraits& other) const {
    constexpr qint64 longestDifference = 3'000;
    const auto agree = [](qint64 one, qint64 another, qint64 difference = 0) {
        // An unknown value agrees with everything. Lengths may differ by up to 3000 ms: 180000 and
        // 182500 agree, 180000 and 184000 do not.
        return one == 0 || another == 0 || std::abs(one - another) <= difference;
    };
    return !names.empty() && names == other.names && agree(disc, other.disc) && agree(place, other.place) &&
           agree(length, other.length, longestDifference);
}

std::string VQScriptingBridgeiTunesTagContentDigest(const std::string& path, const TagDictionary& tags) {
    // A hex MD5 digest has 32 characters, so a text of at most 31 can never be mistaken for one.
    constexpr std::size_t longest = 31;
    const auto value = [&](std::string_view key) {
        const auto found = tags.find(key);
        return found == tags.end() ? QString() : QString::fromStdString(found->second).toUpper();
    };
    if (value("title").isEmpty()) return {};
    // The album artist stands in where a song names no artist.
    const QString artist = value("artist").isEmpty() ? value("albumArtist") : value("artist");
    const std::string extension = VQFileExt::GetLowerExtension(path);

    std::string text = std::to_string(VQAudioFormatOfFile(path, extension)) + "\t\n" + extension + "\t\n";
    for (const QString& part :
         {value("title"), value("album"), artist, value("isCompilation").isEmpty() ? u"C"_s : QString()})
        text += part.toStdString() + "\t\n";
    return text.size() > longest ? VQMD5HexDigest(text) : text;
}

std::string VQScriptingBridgeiTunesChooseTrackByName(const std::string& file, const Paths& candidates) {
    // Below this line there are at least two candidates, and narrowed never makes an empty list of
    // a filled one, so min_element at the end has something to point to.
    if (candidates.size() < 2) return candidates.empty() ? std::string() : candidates.front();
    const QString name = nameOf(file), bareName = withoutDigits(name);
    const auto containsOther = [&](const QString& other) {
        // Every string contains the empty one, so without these two checks an empty name would
        // match everything.
        return !name.isEmpty() && !other.isEmpty() && (name.contains(other) || other.contains(name));
    };
    // "01 INTRO" and "INTRO" pass the strict test, as one contains the other. "01 INTRO" and "07
    // INTRO" pass only the relaxed one, where the track is cut to "INTRO".
    const Paths similar = narrowed(
        candidates, [&](const std::string& path) { return containsOther(nameOf(path)); },
        [&](const std::string& path) { return containsOther(withoutDigits(nameOf(path))); });
    const Paths same = narrowed(
        similar, [&](const std::string& path) { return nameWithBlanks(path) == name; },
        [&](const std::string& path) {
            const QString bare = withoutDigits(nameOf(path));
            return !bare.isEmpty() && (bare == name || bare == bareName);
        });
    // The sizes are signed so that a smaller track gives a negative difference instead of a huge
    // one. On a tie the first candidate wins.
    const auto size = std::int64_t(VQFileSizeOfPath(file));
    return *std::ranges::min_element(same, {}, [&](const std::string& path) {
        return std::abs(std::int64_t(VQFileSizeOfPath(path)) - size);
    });
}

} // namespace lorimel
