/*
 * Runs a song through the chosen sources and reports the values that differ from its own. A `Step`
 * is made for one song and gathers the result in `m_tags` and `m_picture`: path first, then music
 * library, then network, so that a later source overrules an earlier one. A picture, in contrast,
 * is kept once found. Steps in several threads share the run's flags, services and two picture
 * caches.
 */
#include "loadtags/TagImport.h"

#include <algorithm>
#include <utility>

#include "core/Characters.h"
#include "core/Path.h"
#include "core/Unicode.h"
#include "loadtags/LocalArtwork.h"
#include "loadtags/NetworkSource.h"
#include "matching/TextCleanup.h"

namespace lorimel {

namespace {

using Keys = std::vector<std::string>;

constexpr std::string_view pictureKey = "image";

// Empty values are left out, so the size of the result tells how many of the keys are filled;
// `isComplete` counts on this.
VQTagDictionary only(const Keys& keys, const VQTagDictionary& tags) {
    VQTagDictionary some;
    for (const std::string& key : keys)
        if (const std::string& value = valueOf(tags, key); !value.empty()) some[key] = value;
    return some;
}

// What the file is called says nothing about the song.
void dropFileNameTitle(VQTagDictionary& tags, const std::string& path) {
    const auto title = tags.find("title");
    if (title != tags.end() && VQStringUnicodeLowercase(title->second) ==
                                   VQStringUnicodeLowercase(VQPath::GetFileNameFromPath(path)))
        tags.erase(title);
}

} // namespace

// This lock covers just the look-up. The slow work runs in `get` under the entry's own lock, so a
// search in one folder does not hold up the others. An empty answer is remembered as well.
std::shared_ptr<SharedPictures::Entry> SharedPictures::entryOf(const std::string& key) {
    const std::lock_guard lock(m_mutex);
    std::shared_ptr<Entry>& entry = m_entries[key];
    if (!entry) entry = std::make_shared<Entry>();
    return entry;
}

// One song on its way through the sources. Each finds less important values before it: those of the song, the
// path, the music library, the network.
class TagImport::Step {
  public:
    Step(TagImport& run, VQProcessInterface& process, const Song& song, const Keys& identifiers)
        : m_run(run), m_process(process), m_song(song) {
        // Going through the supported keys rather than the caller's drops unknown ones and
        // duplicates.
        const Keys supported = VQTagLibImportSupportedIdentifiers(run.m_importFlags);
        for (const std::string& key : supported) {
            if (std::ranges::find(identifiers, key) == identifiers.end()) continue;
            const bool isPicture = key == pictureKey;
            const bool isFilled = isPicture ? song.hasPicture : !valueOf(song.tags, key).empty();
            if (isFilled && has(kVQTagLibImportMissingOnly)) continue;
            if (isPicture)
                m_wantsPicture = true;
            else
                m_wanted.push_back(key);
        }
    }

    Found load() {
        if (m_wanted.empty() && !m_wantsPicture) return {};
        unsigned pathFlags = kVQTagLibImportPathAll;
        if (has(kVQTagLibImportCapitalize)) pathFlags |= kVQTagLibImportPathCapitalize;
        // Needed even when the path is not a source: the network step takes these values as
        // guesses and, at the end, as names for the cover.
        m_pathTags = VQTagLibImportTagsFromPath(m_song.path, pathFlags);
        m_tags = only(m_wanted, m_song.tags);
        if (has(kVQTagLibImportPaths)) loadFromPath();
        if (has(kVQTagLibImportMusicLibrary)) loadFromMusicLibrary();
        if (has(kVQTagLibImportNetwork) && !(has(kVQTagLibImportMissingOnly) && isComplete()))
            loadFromNetwork();
        return {changedTags(), std::move(m_picture)};
    }

  private:
    bool has(unsigned importFlag) const { return m_run.m_importFlags & importFlag; }
    bool needsPicture() const { return m_wantsPicture && m_picture.isEmpty(); }
    bool isComplete() const { return only(m_wanted, m_tags).size() == m_wanted.size() && !needsPicture(); }

    void loadFromPath() {
        if (m_wantsPicture) {
            const std::string folder = VQPath::GetFolderFromPath(m_song.path);
            m_picture = m_run.m_folderPictures.get(
                folder, [&] { return VQTagLibImportLocalArtworkSearch(m_process, folder); });
        }
        merge(m_tags, only(m_wanted, m_pathTags),
              has(kVQTagLibImportMissingOnly) ? Merge::FillGaps : Merge::Replace);
    }

    void loadFromMusicLibrary() {
        const VQTagLibImportMusicLibrary& library = VQTagLibImportRegisteredMusicLibrary();
        const auto take = [&](const auto& source, const auto& what) {
            if (!source) return;
            QImage picture;
            // A null picture tells the source that one has been found already or is not wanted, so
            // a cover from the folder wins.
            VQTagDictionary tags = source(m_process, what, needsPicture() ? &picture : nullptr);
            dropFileNameTitle(tags, m_song.path);
            merge(m_tags, tags, Merge::Replace);
            if (!picture.isNull()) m_picture = VQTagLibImportArtworkImageNormalize(picture);
        };
        take(library.tagsOfFile, m_song.path);
        if (!has(kVQTagLibImportUseTags)) return;
        // The song's own names win over those found so far. What the similar track says then
        // replaces the values from `tagsOfFile`.
        VQTagDictionary known = m_tags;
        merge(known, only({"artist", "album", "title"}, m_song.tags), Merge::Replace);
        take(library.tagsOfSimilarTrack, known);
    }

    void loadFromNetwork() {
        // Both stay empty without the use-tags option, which leaves the sound of the file to
        // identify it.
        VQTagDictionary known, guessed;
        if (has(kVQTagLibImportUseTags)) {
            known = only({"artist", "album", "title", "trackNumber"}, m_song.tags);
            guessed = m_pathTags;
        }
        const VQTagLibImportNetworkResult result =
            VQTagLibImportNetworkSource({m_process, m_run.m_services}, known, guessed, m_wanted, m_song.path);
        // An album of many artists has none of its own, whatever a folder is called.
        if (!result.tags.empty() && valueOf(m_tags, "albumArtist") == valueOf(m_pathTags, "albumArtist"))
            m_tags["albumArtist"] = valueOf(m_song.tags, "albumArtist");
        // When the network has answered, an album artist equal to the path's has just given way to
        // the song's own, so from here only the network's value can change it.
        merge(m_tags, result.tags, Merge::Replace);
        if (!needsPicture()) return;

        // Up to three pairs of names are tried until one brings a cover: those found, with gaps
        // filled from the song; then the song's own put over them; then those of the path, without
        // the cover details of the network's answer.
        const VQTagDictionary own = only({"artist", "album"}, m_song.tags);
        VQTagDictionary album = m_tags;
        merge(album, own, Merge::FillGaps);
        loadCover(album, result.cover);
        merge(album, own, Merge::Replace);
        loadCover(album, result.cover);
        if (!has(kVQTagLibImportUseTags)) return;
        album = m_pathTags;
        merge(album, own, Merge::FillGaps);
        loadCover(album, {});
    }

    void loadCover(const VQTagDictionary& album, CoverQuery query) {
        query.artist = valueOf(album, "artist");
        query.album = valueOf(album, "album");
        if (!needsPicture() || (query.artist.empty() && query.album.empty())) return;
        // Names that differ only in upper and lower case share a key, and the query of the first
        // to ask decides for all of them.
        m_picture = m_run.m_albumCovers.get(VQStringUnicodeLowercase(query.artist + "_" + query.album), [&] {
            return VQTagLibImportArtworkImageNormalize(m_run.m_services.cover(m_process, query));
        });
    }

    VQTagDictionary changedTags() const {
        VQTagDictionary changed;
        for (const std::string& key : m_wanted) {
            const std::string value = VQTextTrim(valueOf(m_tags, key), key == "comment" || key == "lyrics");
            // An empty value is not reported, so an import cannot clear a tag.
            if (!value.empty() && value != valueOf(m_song.tags, key)) changed[key] = value;
        }
        return changed;
    }

    TagImport& m_run;
    VQProcessInterface& m_process;
    const Song& m_song;
    Keys m_wanted;
    bool m_wantsPicture = false;
    VQTagDictionary m_pathTags, m_tags;
    QByteArray m_picture;
};

TagImport::Found TagImport::load(VQProcessInterface& process, const Song& song, const Keys& identifiers) {
    return Step(*this, process, song, identifiers).load();
}

} // namespace lorimel
