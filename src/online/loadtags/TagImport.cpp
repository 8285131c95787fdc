/*
 * Fills a song's tags and picture from its path, the music library and the network. SongImport
 * starts from the song's own values, lets the sources run in that order over one shared set of
 * tags, and writes to the song only at the end. A source that throws is noted and the next one
 * goes on. The TagImport run is shared between songs: it holds the flags, the services, the
 * pictures already looked up and the failures, the last two behind locks.
 */
#include "loadtags/TagImport.h"

#include <algorithm>
#include <exception>

#include "files/Path.h"
#include "loadtags/LocalArtwork.h"
#include "loadtags/NetworkSource.h"
#include "loadtags/PathMerge.h"
#include "loadtags/PathTags.h"
#include "matching/Spelling.h"
#include "matching/TextCleanup.h"
#include "net/Pacing.h"
#include "platform/Library.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr Field pictureField = "image";

// Empty values are dropped, so the size of the result tells how many of the fields are really
// known; isComplete counts on that.
TagDictionary only(const Fields& fields, const TagDictionary& tags) {
    TagDictionary some;
    for (const Field field : fields)
        if (const std::string& value = valueOf(tags, field); !value.empty()) some[field] = value;
    return some;
}

TagDictionary tagsOf(const Song& song, const Fields& fields) {
    TagDictionary tags;
    for (const Field field : fields)
        if (song.has(field)) tags[field] = VQStringUTF16ToUTF8(song.text(field));
    return tags;
}

int secondsOf(VQProcessInterface& process, Song song) {
    if (!song.hasSound()) song.readSound(process);
    // Milliseconds are cut to whole seconds: 215900 gives 215. A missing value gives 0, which
    // KnownSong takes as unknown.
    return song.fact(u"durationSortValue"_s).toInt() / 1000;
}

// What the file is called says nothing about the song.
void dropFileNameTitle(TagDictionary& tags, const std::string& path) {
    const auto title = tags.find("title");
    if (title != tags.end() && VQStringUnicodeLowercase(title->second) ==
                                   VQStringUnicodeLowercase(VQPath::GetFileNameFromPath(path)))
        tags.erase(title);
}

// One song on its way through the sources. Each finds less important values before it: those of the song, the
// path, the music library, the network.
class SongImport {
  public:
    SongImport(VQProcessInterface& process, TagImport& run, Song& song, const Fields& fields)
        : m_process(process), m_run(run), m_song(song), m_path(song.path()) {
        // Fields outside the supported ones are ignored. With ImportMissingOnly, those the song
        // already has aren't wanted either, so store can't touch them.
        for (const Field field : fields& VQTagLibImportSupportedIdentifiers(run.importFlags))
            if (!song.has(field) || !has(ImportMissingOnly)) m_wanted.insert(field);
        m_wantsPicture = m_wanted.contains(pictureField);
        // The picture is taken out because it isn't text and is handled apart. From here on an
        // empty m_wanted means that no text field is to be loaded.
        m_wanted.remove(pictureField);
    }

    int load() {
        if (m_wanted.isEmpty() && !m_wantsPicture) return 0;
        unsigned pathFlags = ImportPathAll;
        if (has(ImportCapitalize)) pathFlags |= ImportPathCapitalize;
        // Read even if the path isn't a chosen source, since the network step uses it to check its
        // answers.
        m_pathTags = VQTagLibImportTagsFromPath(m_song.pathToBe(), pathFlags);
        m_tags = tagsOf(m_song, m_wanted);
        if (has(ImportPaths)) attempt(&SongImport::loadFromPath);
        if (has(ImportMusicLibrary)) attempt(&SongImport::loadFromMusicLibrary);
        // Must come last: it is skipped if only gaps are to be filled and the earlier sources have
        // left none.
        if (has(ImportNetwork) && !(has(ImportMissingOnly) && isComplete()))
            attempt(&SongImport::loadFromNetwork);
        // After a stop nothing is written, unless the network had already delivered tags; then
        // they are stored rather than lost.
        return m_process.isStopRequested() && !m_isFound ? 0 : store();
    }

  private:
    bool has(unsigned importFlag) const { return m_run.importFlags & importFlag; }
    bool needsPicture() const { return m_wantsPicture && m_picture.isNull(); }
    bool isComplete() const {
        return int(only(m_wanted, m_tags).size()) == m_wanted.count() && !needsPicture();
    }

    // A source that breaks down leaves what the others know.
    void attempt(void (SongImport::*load)()) {
        try {
            (this->*load)();
        } catch (const std::exception& exception) {
            m_process.setError(exception.what());
        }
    }

    void loadFromPath() {
        if (m_wantsPicture) {
            // Keyed by folder, so that the songs of one folder share a single entry instead of
            // each asking for its own search.
            const std::string folder = VQPath::GetFolderFromPath(m_song.place());
            m_picture = m_run.folderPictures.get(
                folder, [&] { return VQTagLibImportLocalArtworkSearch(m_process, folder); });
        }
        // A copy, because loadFromNetwork still needs the full path tags. They are weighed against
        // the song's own values, including fields that aren't wanted.
        TagDictionary tags = m_pathTags;
        dropWorseTags(tags, tagsOf(m_song, {"title", "artist", "album", "albumArtist", "year", "trackNumber",
                                            "discNumber"}));
        merge(m_tags, only(m_wanted, tags), has(ImportMissingOnly) ? Merge::FillGaps : Merge::Replace);
    }

    void loadFromMusicLibrary() {
        const MusicLibrarySource& library = registeredMusicLibrarySource();
        const auto take = [&](const auto& source, const auto& what) {
            // No library need be registered; an empty source is passed over.
            if (!source) return;
            Picture picture;
            TagDictionary tags = source(m_process, what, needsPicture() ? &picture : nullptr);
            dropFileNameTitle(tags, m_path);
            merge(m_tags, tags, Merge::Replace);
            if (!picture.isNull()) m_picture = VQTagLibImportArtworkImageNormalize(picture);
        };
        take(library.tagsOfFile, m_path);
        if (!has(ImportUseTags)) return;
        TagDictionary known = m_tags;
        // The song's own artist, album and title go over what was found so far, so that the search
        // for a similar track follows the song itself.
        merge(known, tagsOf(m_song, {"artist", "album", "title"}), Merge::Replace);
        take(library.tagsOfSimilarTrack, known);
    }

    void loadFromNetwork() {
        KnownSong known;
        known.seconds = secondsOf(m_process, m_song);
        // Without ImportUseTags the known song holds only its length, so neither tags nor path are
        // held against the answers. With it all tags are passed on, not just the wanted ones.
        if (has(ImportUseTags)) {
            known.tags = tagsOf(m_song, Fields::all());
            known.guessed = m_pathTags;
            // A name such as "07" holds no title, and comparing it with a found one would only
            // speak against a right answer.
            if (!VQTextHasLetter(VQPath::GetFileNameFromPath(m_path))) known.guessed["title"].clear();
        }
        const NetworkResult result =
            VQTagLibImportNetworkSource({m_process, m_run.services}, known, m_wanted, m_path);
        // An album of many artists has none of its own, whatever a folder is called.
        if (result.tags.contains("album") &&
            valueOf(m_tags, "albumArtist") == valueOf(m_pathTags, "albumArtist"))
            m_tags["albumArtist"] = VQStringUTF16ToUTF8(m_song.text("albumArtist"));
        merge(m_tags, result.tags, Merge::Replace);
        m_isFound = !result.tags.empty();
        if (needsPicture() && !result.cover.album.empty()) loadCover(result.cover);
    }

    void loadCover(const ArtworkWish& wish) {
        // Songs of one album share the cover: by its first id if there is one, else by names, as
        // in "ann_salt" for the album "Salt" by "Ann".
        const std::string key = wish.albumIDs.empty() ? wish.artist + '_' + wish.album : wish.albumIDs[0];
        m_picture = m_run.albumCovers.get(VQStringUnicodeLowercase(key),
                                          [&] { return m_run.services.cover(m_process, wish); });
    }

    // Whoever asks for all tags keeps a cover of the same album that is as large.
    bool isPictureWanted(const std::string& albumBefore) const {
        const auto areaOf = [](QSize size) { return size.width() * size.height(); };
        // Called after the texts were stored, so the song's album is the new one here. A song that
        // had no album before counts as unchanged.
        const bool isOfOtherAlbum =
            !albumBefore.empty() &&
            fitOfTitles(albumBefore, VQStringUTF16ToUTF8(m_song.text("album"))) < Fit::Alike;
        // If only the picture is wanted, size doesn't matter. Otherwise a cover of the same album
        // must be strictly larger: 500 by 500 doesn't replace 500 by 500.
        const bool isBetter = !m_song.hasPicture() || m_wanted.isEmpty() || isOfOtherAlbum ||
                              areaOf(m_picture.size()) > areaOf(m_song.pictureSize());
        return !m_picture.isNull() && isBetter && !looksLikeSameArtwork(m_picture, m_song.picture());
    }

    int store() {
        int changes = 0;
        // Taken before the loop below overwrites it, since isPictureWanted needs the old name.
        const std::string albumBefore = VQStringUTF16ToUTF8(m_song.text("album"));
        for (const Field field : m_wanted) {
            const bool hasLines = field == Field("comment") || field == Field("lyrics");
            const std::string text = VQTextTrim(valueOf(m_tags, field), hasLines);
            // A total alone says nothing: "0/12".
            const bool isWithoutNumber = (field == Field("tracksTotal") && !m_song.has("trackNumber")) ||
                                         (field == Field("discsTotal") && !m_song.has("discNumber"));
            // An empty value is never written, so an import can't clear a field. Each accepted
            // change adds to the count that the caller gets back.
            if (!text.empty() && !isWithoutNumber) changes += m_song.set(field, VQStringUTF8ToUTF16(text));
        }
        if (isPictureWanted(albumBefore)) changes += m_song.setPicture(m_picture);
        return changes;
    }

    VQProcessInterface& m_process;
    TagImport& m_run;
    Song& m_song;
    const std::string m_path;
    Fields m_wanted;
    bool m_wantsPicture = false, m_isFound = false;
    TagDictionary m_pathTags, m_tags;
    Picture m_picture;
};

// Passes the whole range of progress through to the caller's process and differs only in also
// collecting the errors for the run.
class FailureNotes : public VQProcessInterfaceRange {
  public:
    FailureNotes(VQProcessInterface& process, ImportFailures& failures)
        : VQProcessInterfaceRange(process, 0, 1), m_failures(failures) {}

    void setError(std::string_view text) override {
        m_failures.add(text);
        m_target.setError(text);
    }

  private:
    ImportFailures& m_failures;
};

} // namespace

TagImport::TagImport(unsigned importFlags, LookupServices services)
    : importFlags(VQLibraryFlagOnline() ? importFlags : importFlags & ~unsigned(ImportNetwork)),
      services(std::move(services)) {
    if (importFlags & ImportNetwork) VQNetworkPacing::beginLookup(!(importFlags & ImportOffline));
}

// The lock covers only finding or creating the entry. The shared pointer keeps the entry valid
// after that, even if other threads add more.
std::shared_ptr<SharedPictures::Entry> SharedPictures::entryOf(const std::string& key) {
    const std::lock_guard lock(m_mutex);
    std::shared_ptr<Entry>& entry = m_entries[key];
    if (!entry) entry = std::make_shared<Entry>();
    return entry;
}

void ImportFailures::add(std::string_view text) {
    const std::lock_guard lock(m_mutex);
    // The same failure often returns for song after song; it is kept once, in the order of first
    // appearance.
    if (std::ranges::find(m_texts, text) == m_texts.end()) m_texts.emplace_back(text);
}

std::vector<std::string> ImportFailures::all() const {
    const std::lock_guard lock(m_mutex);
    // Returns a copy made under the lock, so the caller can read it while other songs still add
    // failures.
    return m_texts;
}

int VQTagLibImportEx(VQProcessInterface& process, TagImport& run, Song& song, const Fields& fields) {
    // Returns the number of changes, so 0 stands for a song that can't be edited as well as for
    // one that gained nothing.
    if (!song.isEditable()) return 0;
    FailureNotes notes(process, run.failures);
    return SongImport(notes, run, song, fields).load();
}

} // namespace lorimel
