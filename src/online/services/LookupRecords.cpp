#include "services/LookupRecords.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <type_traits>

#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/ChunkFormat.h"
#include "text/MergeSort.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

// The run of each record stands once below, for writing and for reading. Both forms offer the same calls;
// each answers whether to go on.

class WrittenForm {
  public:
    template <typename Record>
    using Reference = const Record&;

    bool text(std::uint16_t tag, const std::string& value) {
        m_chunks.writeText(tag, value);
        return true;
    }
    bool number(std::uint16_t tag, int value) {
        m_chunks.writeInt32(tag, value);
        return true;
    }
    bool count(std::uint16_t tag, int value) { return number(tag, value); }
    bool fraction(std::uint16_t tag, double value) {
        m_chunks.writeDouble(tag, value);
        return true;
    }
    bool nameAndId(const VQLookupValue& value) { return text(10, value.name) && text(11, value.id); }
    template <typename Item, typename Run>
    bool list(const std::vector<Item>& items, Run run) {
        number(chunkTagCount, static_cast<int>(items.size()));
        for (const Item& item : items) run(item);
        return true;
    }
    bool words(std::uint16_t tag, const std::vector<std::string>& values) {
        return list(values, [&](const std::string& word) { return text(tag, word); });
    }
    std::string finish() { return m_chunks.finish(); }

  private:
    VQChunkWriter m_chunks;
};

class ReadForm {
  public:
    template <typename Record>
    using Reference = Record&;

    explicit ReadForm(std::string_view document) : m_chunks(document) {}

    bool text(std::uint16_t tag, std::string& value) { return m_chunks.readText(tag, value); }
    bool number(std::uint16_t tag, int& value) { return m_chunks.readInt32(tag, value); }
    bool count(std::uint16_t tag, int& value) {
        if (!number(tag, value)) return false;
        value = std::max(value, 0);
        return true;
    }
    bool fraction(std::uint16_t tag, double& value) { return m_chunks.readDouble(tag, value); }
    bool nameAndId(VQLookupValue& value) {
        std::string name, id;
        if (!text(10, name) || !text(11, id)) return false;
        value.set(name, id);
        return true;
    }
    // The count only ends the loop: what is not there ends it sooner.
    template <typename Item, typename Run>
    bool list(std::vector<Item>& items, Run run) {
        int size = 0;
        if (!number(chunkTagCount, size)) return false;
        for (int i = 0; i < size; ++i)
            if (!run(items.emplace_back())) return false;
        return true;
    }
    bool words(std::uint16_t tag, std::vector<std::string>& values) {
        if (!list(values, [&](std::string& word) { return text(tag, word); })) return false;
        std::set<std::string> known;
        std::erase_if(values, [&](const std::string& word) {
            return hasNoValue(word) || !known.insert(asLowerCase(word)).second;
        });
        return true;
    }

  private:
    VQChunkReader m_chunks;
};

template <typename Form>
bool runOf(Form& form, typename Form::template Reference<VQTagLibNetworkTrack> track) {
    return form.nameAndId(track) && form.number(12, track.position) && form.count(13, track.duration) &&
           form.fraction(25, track.score) && form.fraction(26, track.durationDeviation) &&
           form.text(27, track.artist) && form.text(28, track.performer) && form.text(29, track.composer) &&
           form.text(30, track.lyricist) && form.text(31, track.isrc) && form.text(48, track.title) &&
           form.words(37, track.genres) && form.words(39, track.tags);
}

template <typename Form>
bool runOf(Form& form, typename Form::template Reference<VQTagLibNetworkRelease> release) {
    return form.nameAndId(release) &&
           form.list(release.tracks, [&](auto& track) { return runOf(form, track); }) &&
           form.text(15, release.status) && form.text(14, release.primaryType) &&
           form.text(16, release.secondaryType) && form.text(19, release.barcode) &&
           form.text(21, release.asin) && form.text(35, release.label) &&
           form.text(36, release.catalogNumber) && form.text(46, release.artworkURL) &&
           form.text(47, release.releaseGroupId) && form.text(49, release.format) &&
           form.count(17, release.year) && form.count(18, release.trackCount) &&
           form.count(32, release.discNumber) && form.count(33, release.discCount) &&
           form.words(37, release.genres) && form.words(39, release.tags);
}

template <typename Form>
bool runOf(Form& form, typename Form::template Reference<VQTagLibNetworkAlbumRelease> release) {
    return runOf(form, static_cast<typename Form::template Reference<VQTagLibNetworkRelease>>(release)) &&
           form.nameAndId(release.printed) &&
           form.list(release.alternatives, [&](auto& alternative) { return runOf(form, alternative); });
}

template <typename Form>
bool runOf(Form& form, typename Form::template Reference<VQTagLibNetworkAlbum> album) {
    return form.nameAndId(album) &&
           form.list(album.releases, [&](auto& release) { return runOf(form, release); }) &&
           form.text(40, album.type) && form.text(41, album.sortName) &&
           form.text(42, album.disambiguation) && form.text(43, album.country) &&
           form.text(44, album.lifeSpanBegin) && form.count(45, album.score) &&
           form.words(38, album.aliases) && form.words(39, album.tags) && form.words(37, album.genres);
}

template <typename Form>
bool runOf(Form& form, typename Form::template Reference<VQTagLibNetworkAlbumList> list) {
    return form.nameAndId(list) && form.list(list.albums, [&](auto& album) { return runOf(form, album); });
}

template <typename Record>
std::string documentOf(const Record& record) {
    WrittenForm form;
    runOf(form, record);
    return form.finish();
}

template <typename Record>
std::optional<Record> recordOf(std::string_view document) {
    ReadForm form(document);
    Record record;
    if (!runOf(form, record)) return std::nullopt;
    return record;
}

using Albums = std::vector<const VQTagLibNetworkAlbumRelease*>;

// Those whose names fit best; none when all are called otherwise.
Albums releasesNamed(const VQTagLibNetworkAlbum& artist, const std::string& name) {
    std::pair best(Fit::Alike, Fit::Contrary);
    Albums albums;
    for (const VQTagLibNetworkAlbumRelease& release : artist.releases) {
        const auto fitOf = [&](const std::string& known) {
            return std::pair(fitOfAlbumNames(name, known), fitOfNames(name, known));
        };
        const std::pair fit = std::max(fitOf(release.name), fitOf(release.nameWithType()));
        if (fit > best) albums.clear();
        best = std::max(best, fit);
        if (fit == best) albums.push_back(&release);
    }
    return albums;
}

} // namespace

void VQLookupValue::set(std::string_view newName, std::string_view newId) {
    constexpr std::size_t nameSize = 4096, idSize = 260;
    name = trimBlanks(VQStrCopyUTF8(newName, nameSize));
    id = trimBlanks(VQStrCopyUTF8(newId, idSize));
}

bool VQLookupValue::hasName() const {
    return !hasNoValue(name);
}

bool VQLookupValue::hasId() const {
    return !hasNoValue(id);
}

bool VQLookupValue::idEquals(std::string_view text) const {
    return equalsIgnoringCase(id, text);
}

void VQTagLibNetworkAlbumRelease::addAlternative(const VQTagLibNetworkRelease& release) {
    if (std::ranges::none_of(alternatives, [&](const auto& known) { return known.idEquals(release.id); }))
        alternatives.push_back(release);
}

const VQTagLibNetworkAlbumRelease* VQTagLibNetworkAlbum::findReleaseFrom(std::string_view wantedName,
                                                                         unsigned matchFlags,
                                                                         std::size_t& position) const {
    for (std::size_t i = position; i < releases.size(); ++i)
        if (VQStringMatchFuzzy(releases[i].name, wantedName, matchFlags)) {
            position = i + 1;
            return &releases[i];
        }
    return nullptr;
}

const VQTagLibNetworkAlbumRelease* VQTagLibNetworkAlbum::findRelease(std::string_view wantedName,
                                                                     std::string_view wantedId,
                                                                     unsigned matchFlags) const {
    std::size_t position = 0;
    if (!hasNoValue(wantedName))
        if (const auto* release = findReleaseFrom(wantedName, matchFlags, position)) return release;
    if (hasNoValue(wantedId)) return nullptr;
    const auto hasWantedId = [&](const VQLookupValue& value) { return value.idEquals(wantedId); };
    const auto found = std::ranges::find_if(releases, [&](const VQTagLibNetworkAlbumRelease& release) {
        return hasWantedId(release) || std::ranges::any_of(release.alternatives, hasWantedId);
    });
    return found == releases.end() ? nullptr : &*found;
}

const VQTagLibNetworkAlbumRelease* VQTagLibNetworkAlbum::findMatchingRelease(
    const VQTagLibNetworkAlbumRelease& release) const {
    for (const unsigned matchFlags : {StringMatchExact, StringMatchSame})
        for (const VQTagLibNetworkRelease& alternative : release.alternatives)
            if (const auto* found = findRelease(release.name, alternative.id, matchFlags)) return found;
    return nullptr;
}

const VQTagLibNetworkAlbumRelease* VQTagLibNetworkAlbum::findReleaseByNames(
    const VQTagLibNetworkAlbumRelease& release, std::string_view status, std::string_view primaryType) const {
    const auto passes = [&](const VQTagLibNetworkRelease& found) {
        return equalsIgnoringCase(found.status, status) && equalsIgnoringCase(found.primaryType, primaryType);
    };
    for (const unsigned matchFlags : {StringMatchExact, StringMatchSame}) {
        std::size_t position = 0;
        while (const auto* found = findReleaseFrom(release.name, matchFlags, position))
            if (passes(*found)) return found;
    }
    for (const VQTagLibNetworkRelease& alternative : release.alternatives) {
        const auto* found = findRelease({}, alternative.id, StringMatchExact);
        if (found && passes(*found)) return found;
    }
    return nullptr;
}

const VQTagLibNetworkAlbumRelease* VQTagLibNetworkAlbum::findReleaseByAnyName(
    const std::vector<std::string>& names) const {
    const VQTagLibNetworkAlbumRelease* found = nullptr;
    for (const std::string& name : names)
        if (const Albums albums = releasesNamed(*this, name); !albums.empty()) found = albums.front();
    return found;
}

std::vector<const VQTagLibNetworkAlbumRelease*> VQTagLibNetworkAlbum::collectReleases(
    const std::vector<std::string>& names) const {
    Albums found;
    if (std::ranges::all_of(names, hasNoValue))
        for (const VQTagLibNetworkAlbumRelease& release : releases) found.push_back(&release);
    for (const std::string& name : names)
        for (const auto* release : releasesNamed(*this, name))
            if (std::ranges::find(found, release) == found.end()) found.push_back(release);
    mergeSort(found, [](const auto* a, const auto* b) { return VQMusicBrainzCompareReleaseEntries(*a, *b); });
    return found;
}

VQTagLibNetworkAlbum& VQTagLibNetworkAlbumList::append(std::string_view newName, std::string_view newId) {
    VQTagLibNetworkAlbum& album = albums.emplace_back();
    album.set(newName, newId);
    return album;
}

const VQTagLibNetworkAlbum* VQTagLibNetworkAlbumList::findByName(std::string_view wantedName,
                                                                 unsigned matchFlags,
                                                                 std::size_t& position) const {
    for (std::size_t i = position; i < albums.size(); ++i)
        if (VQStringMatchFuzzy(albums[i].name, wantedName, matchFlags)) {
            position = i + 1;
            return &albums[i];
        }
    return nullptr;
}

std::string VQTagLibNetworkAlbum::serialize() const {
    return documentOf(*this);
}

std::optional<VQTagLibNetworkAlbum> VQTagLibNetworkAlbum::deserialize(std::string_view document) {
    return recordOf<VQTagLibNetworkAlbum>(document);
}

std::string VQTagLibNetworkAlbumList::serialize() const {
    return documentOf(*this);
}

std::optional<VQTagLibNetworkAlbumList> VQTagLibNetworkAlbumList::deserialize(std::string_view document) {
    return recordOf<VQTagLibNetworkAlbumList>(document);
}

} // namespace lorimel
