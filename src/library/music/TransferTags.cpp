#include <algorithm>

#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "jobs/Job.h"
#include "jobs/ProcessInterface.h"
#include "music/ExportFiles.h"
#include "music/MusicPlaylists.h"
#include "music/SongTags.h"
#include "music/TrackProperties.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using JoinedTrack = VQScriptingBridgeiTunesJoinedTrack;

namespace {

constexpr std::string_view limitedProperties[] = {
    "album",      "albumArtist", "composer", "media",           "playCounter",        "rating",
    "discNumber", "discsTotal",  "comment",  "podcastCategory", "podcastDescription", "genre",
    "work",       "year",        "movement", "sortAlbum"};

std::set<std::string_view> otherProperties() {
    std::set<std::string_view> names;
    for (const auto& row : trackPropertyTable)
        if (std::ranges::find(limitedProperties, row.tagLibPropertyName) == std::end(limitedProperties))
            names.insert(row.tagLibPropertyName);
    return names;
}

// The library reads the tags of some formats well enough by itself.
bool isReadByLibrary(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    VQAudioFormat format = VQAudioFormatOfFile(path, extension);
    if (format == VQAudioFormat_Unknown) format = VQAudioFormatFromExtension(extension);
    return format == VQAudioFormat_MP3 || format == VQAudioFormat_MP4 || format == VQAudioFormat_FLAC ||
           format == VQAudioFormat_VOB;
}

TrackApplyOptions whatToWrite(const std::string& song, const TagDictionary& tags, const JoinedTrack& joined,
                              bool ignoreLimited) {
    const bool isSameFile = joined.kind == JoinedTrack::JoinByURL || joined.kind == JoinedTrack::JoinByTunes;
    TrackApplyOptions options{.skipGenre = isSameFile && isReadByLibrary(song)};
    if (!ignoreLimited)
        options.names =
            options.skipGenre && joined.tunesTrackRefreshed ? otherProperties() : recordKeysToldBy(tags);
    return options;
}

} // namespace

bool VQScriptingBridgeiTunesTransferTagsToTracks(VQProcessInterface& process, const JoinedTracks& joined,
                                                 const TransferOptions& options) {
    MusicLibrary& library = MusicLibrary::shared();
    auto together = library.batch();
    bool isKept = true;
    const std::vector<std::pair<std::string, JoinedTrack>> songs(joined.begin(), joined.end());
    const int count = int(songs.size());
    std::vector<std::optional<SongTags>> read(count);
    inOrder(
        process, count, [&](int at) { read[at] = SongTags::read(songs[at].first, SongTags::WithCover); },
        [&](int at) {
            process.messageFormat(options.messageKind, "Transferring tags from %s to %s",
                                  qPrintable(countPhrase(count - at, u"file"_s)),
                                  qPrintable(VQScriptingBridgeiTunesAppName()));
            if (at == 0) process.endIndeterminate();
            process.setProgress((at + 1.) / count);
            const std::optional<SongTags> tags = std::exchange(read[at], std::nullopt);
            if (!tags) return;
            const auto& [song, track] = songs[at];
            const QVariantMap changes =
                VQTunesTrackApplyTags(library.properties(track.track), tags->texts,
                                      whatToWrite(song, tags->texts, track, options.ignoreLimitedProperties));
            isKept &= library.change(track.track, changes) && library.setCover(track.track, tags->cover);
        });
    process.setProgress(1);
    return together.store() && isKept;
}

} // namespace lorimel
