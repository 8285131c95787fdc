#include "tags/MP4Tag.h"

#include <id3v1genres.h>

#include <algorithm>
#include <array>
#include <stdexcept>

#include "tags/Bytes.h"
#include "tags/MP4Atoms.h"
#include "tags/TagDates.h"
#include "tags/TagFormats.h"
#include "tags/TagPlaces.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;
using TagLib::String;
using Values = std::vector<MP4Tag::Value>;

namespace {

constexpr unsigned headSize = 8;
constexpr std::size_t mostItems = 10'000;       // no song has that many
constexpr char ownNames[] = "com.apple.iTunes"; // whose the free names are

enum class Form { Text, Values, Number, Flag, Pair };

struct Mapping {
    VQTagKey key;
    Form form;
    std::array<const char*, 4> names;
};
// The keys that are missing here have rules of their own.
constexpr Mapping mappings[] = {
    {VQTagKey_Title, Form::Text, {"\251nam"}},
    {VQTagKey_Artist, Form::Values, {"\251ART"}},
    {VQTagKey_Album, Form::Text, {"\251alb"}},
    {VQTagKey_Comment, Form::Text, {"\251cmt"}},
    {VQTagKey_Track, Form::Pair, {"trkn"}},
    {VQTagKey_Disc, Form::Pair, {"disk"}},
    {VQTagKey_AlbumArtist, Form::Text, {"aART"}},
    {VQTagKey_Tempo, Form::Number, {"tmpo"}},
    {VQTagKey_InitialKey, Form::Text, {":initialkey"}},
    {VQTagKey_Grouping, Form::Values, {"\251grp"}},
    {VQTagKey_Copyright, Form::Text, {"cprt"}},
    {VQTagKey_IsCompilation, Form::Flag, {"cpil"}},
    {VQTagKey_IsPodcast, Form::Flag, {"pcst"}},
    {VQTagKey_IsClassical, Form::Text, {":IS_CLASSICAL"}},
    {VQTagKey_Composer, Form::Values, {"\251wrt"}},
    {VQTagKey_Performer, Form::Values, {":Performer", ":PERFORMER_NAME"}},
    {VQTagKey_Conductor, Form::Values, {":CONDUCTOR"}},
    {VQTagKey_Ensemble, Form::Text, {":Ensemble"}},
    {VQTagKey_Choir, Form::Text, {":CHOR"}},
    {VQTagKey_Orchestra, Form::Text, {":ORCHESTRA"}},
    {VQTagKey_Instrument, Form::Text, {":INSTRUMENT"}},
    {VQTagKey_ClassicalNickname, Form::Text, {":CLASSICAL_NICKNAME"}},
    {VQTagKey_ClassicalCatalog, Form::Text, {":CLASSICAL_CATALOG"}},
    {VQTagKey_Movement, Form::Text, {"\251mvn"}},
    {VQTagKey_Part, Form::Text, {":PART"}},
    {VQTagKey_PartType, Form::Text, {":PART_TYPE"}},
    {VQTagKey_PartNumber, Form::Text, {":PARTNUMBER"}},
    {VQTagKey_Work, Form::Values, {"\251wrk"}},
    {VQTagKey_WorkType, Form::Text, {":WORK_TYPE"}},
    {VQTagKey_WorkOverall, Form::Text, {":OVERALL_WORK"}},
    {VQTagKey_Opus, Form::Text, {":OPUS"}},
    {VQTagKey_Ranking, Form::Text, {":RANKING"}},
    {VQTagKey_SortChoir, Form::Text, {":CHOIR_SORT"}},
    {VQTagKey_SortComposer, Form::Text, {"soco"}},
    {VQTagKey_SortConductor, Form::Text, {":CONDUCTOR_SORT"}},
    {VQTagKey_SortEnsemble, Form::Text, {":Ensemble Sort"}},
    {VQTagKey_SortOrchestra, Form::Text, {":ORCHESTRA_SORT"}},
    {VQTagKey_SortPerformer, Form::Text, {":PERFORMER_NAME_SORT"}},
    {VQTagKey_EnergyLevel, Form::Text, {":energylevel"}},
    {VQTagKey_Tags, Form::Values, {":TAGS"}},
    {VQTagKey_ISRC, Form::Text, {":ISRC"}},
    {VQTagKey_Label, Form::Text, {":LABEL"}},
    {VQTagKey_AmazonId, Form::Text, {":ASIN"}},
    {VQTagKey_BarCode, Form::Text, {":BARCODE"}},
    {VQTagKey_Lyricist, Form::Values, {":LYRICIST"}},
    {VQTagKey_Remixer, Form::Values, {":REMIXER"}},
    {VQTagKey_Mixer, Form::Text, {":MIXER"}},
    {VQTagKey_DJMixer, Form::Text, {":DJMIXER"}},
    {VQTagKey_Producer, Form::Text, {":PRODUCER"}},
    {VQTagKey_Engineer, Form::Text, {":ENGINEER"}},
    {VQTagKey_Arranger, Form::Text, {":ARRANGER"}},
    {VQTagKey_SortTitle, Form::Text, {"sonm"}},
    {VQTagKey_SortArtist, Form::Text, {"soar"}},
    {VQTagKey_SortAlbumArtist, Form::Text, {"soaa"}},
    {VQTagKey_SortAlbum, Form::Text, {"soal"}},
    {VQTagKey_SortArranger, Form::Text, {":ARRANGER_SORT"}},
    {VQTagKey_SortLyricist, Form::Text, {":LYRICIST_SORT"}},
    {VQTagKey_Language, Form::Text, {":LANGUAGE"}},
    {VQTagKey_Mood, Form::Values, {"mood", ":MOOD"}},
    {VQTagKey_PodcastCategory, Form::Values, {"catg"}},
    {VQTagKey_PodcastId, Form::Text, {"pcid"}},
    {VQTagKey_PodcastDescription, Form::Text, {"desc"}},
    {VQTagKey_PodcastURL, Form::Text, {"purl"}},
    {VQTagKey_CatalogNumber, Form::Text, {":CATALOGNUMBER", "cat#"}},
    {VQTagKey_Lyrics, Form::Text, {"\251lyr"}},
    {VQTagKey_OriginalArtist, Form::Text, {"\251ope", ":ORIGINALARTIST", ":ORIGINAL ARTIST"}},
    {VQTagKey_OriginalLyricist, Form::Text, {"olyr", ":ORIGINALLYRICIST", ":ORIGINAL LYRICIST"}},
    {VQTagKey_RadioStationName, Form::Text, {"rnam"}},
    {VQTagKey_EncodedBy, Form::Text, {"\251too", ":tool", ":cdec", ":Encoding Params"}},
    {VQTagKey_PlayCounter, Form::Text, {":PLAYCOUNTER", ":PLAY_COUNTER"}},
    {VQTagKey_TrackSubtitle, Form::Text, {":SUBTITLE"}},
    {VQTagKey_DiscSubtitle, Form::Text, {":DISCSUBTITLE"}},
};

std::span<const char* const> placesOf(const Mapping& mapping) {
    return {mapping.names.begin(), std::find(mapping.names.begin(), mapping.names.end(), nullptr)};
}

// Calls the visitor with the type and the place of each atom inside. Answers where they end.
template <typename Visitor>
unsigned forEachAtom(const ByteVector& bytes, unsigned position, Visitor&& visitor) {
    while (position + headSize <= bytes.size()) {
        const unsigned size = bytes.toUInt(position);
        if (size < headSize || size > bytes.size() - position) break;
        visitor(bytes.mid(position + 4, 4), position, size);
        position += size;
    }
    return position;
}

template <typename Visitor>
void forEachValue(const ByteVector& item, Visitor&& visitor) {
    const ByteVector atoms = item; // the visitor may change the item
    forEachAtom(atoms, headSize, [&](const ByteVector& part, unsigned start, unsigned length) {
        if (part == "data" && length >= 16) visitor(start, length);
    });
}

// Values

std::string textOf(const MP4Tag::Value& value) {
    if (value.type == MP4Tag::UTF16) return String(value.data, String::UTF16BE).to8Bit(true);
    if (value.type != MP4Tag::UTF8 && value.type != MP4Tag::Implicit) return {};
    return std::string(value.data.data(), value.data.size());
}

std::int64_t numberOf(const MP4Tag::Value& value) {
    if (value.type == MP4Tag::UTF8) return parseInt(textOf(value));
    std::int64_t number = 0;
    for (const char byte : value.data.mid(0, 8)) number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

std::string readText(const MP4Tag& tag, const char* name) {
    std::string text;
    for (const MP4Tag::Value& value : tag.values(name)) {
        const std::string part = textOf(value);
        if (!text.empty() && !part.empty()) text += ' ';
        text += part;
    }
    return text;
}

std::string readValues(const MP4Tag& tag, const char* name) {
    std::vector<std::string> texts;
    for (const MP4Tag::Value& value : tag.values(name)) texts.push_back(textOf(value));
    return VQStringListJoin(texts);
}

std::int64_t readNumber(const MP4Tag& tag, const char* name) {
    const Values values = tag.values(name);
    return values.empty() ? 0 : numberOf(values.front());
}

IntPair readPair(const MP4Tag& tag, const char* name) {
    const Values values = tag.values(name);
    if (values.empty() || values.front().data.size() < 6) return {};
    const ByteVector& data = values.front().data;
    return {data.toUShort(2u), data.toUShort(4u)};
}

void writeText(MP4Tag& tag, const char* name, const std::string& text) {
    tag.setValues(name, text.empty() ? Values() : Values{{MP4Tag::UTF8, bytesOf(text)}});
}

void writeValues(MP4Tag& tag, const char* name, const std::string& text) {
    Values values;
    for (const std::string& value : VQStringTokenize(text)) values.push_back({MP4Tag::UTF8, bytesOf(value)});
    tag.setValues(name, values);
}

void writeNumber(MP4Tag& tag, const char* name, std::int64_t number) {
    const int clamped = int(std::min<std::int64_t>(number, 0x7FFF));
    tag.setValues(name,
                  number <= 0 ? Values() : Values{{MP4Tag::Integer, ByteVector::fromShort(short(clamped))}});
}

void writeByte(MP4Tag& tag, const char* name, int number) {
    tag.setValues(name, {{MP4Tag::Integer, ByteVector(1, char(number))}});
}

void writePair(MP4Tag& tag, const char* name, IntPair pair) {
    if (pair == IntPair()) return tag.setValues(name, {});
    const auto number = [](int value) {
        return ByteVector::fromUInt(unsigned(std::min(value, 0xFFFF))).mid(2);
    };
    ByteVector data = ByteVector(2, '\0') + number(pair.number) + number(pair.total);
    if (std::string_view(name) == "trkn") data.append(ByteVector(2, '\0'));
    tag.setValues(name, {{MP4Tag::Implicit, data}});
}

std::string readField(const MP4Tag& tag, const char* name, Form form) {
    switch (form) {
        case Form::Values:
            return readValues(tag, name);
        case Form::Number:
        case Form::Flag:
            return VQIntFormat(readNumber(tag, name));
        case Form::Pair:
            return VQIntPairFormat(readPair(tag, name));
        default:
            return readText(tag, name);
    }
}

void writeField(MP4Tag& tag, const char* name, Form form, const std::string& value) {
    switch (form) {
        case Form::Values:
            return writeValues(tag, name, value);
        case Form::Number:
            return writeNumber(tag, name, parseInt(value));
        case Form::Flag:
            return value.empty() ? tag.setValues(name, {}) : writeByte(tag, name, 1);
        case Form::Pair:
            return writePair(tag, name, VQIntPairParse(value));
        default:
            return writeText(tag, name, value);
    }
}

// Fields with rules of their own

std::string readGenre(const MP4Tag& tag) {
    const std::string genre = readValues(tag, "\251gen");
    const std::int64_t number = readNumber(tag, "gnre"); // as in ID3v1, but from 1 on
    if (!genre.empty() || number < 1 || number > 255) return genre;
    return TagLib::ID3v1::genre(int(number) - 1).to8Bit(true);
}

std::string readRating(const MP4Tag& tag) {
    const int stars = VQRatingToStars(int(readNumber(tag, ":rating wmp")), 255);
    return VQIntFormat(stars > 0 ? stars : VQRatingToStars(int(readNumber(tag, "rate")), 100));
}

std::string readMedia(const MP4Tag& tag) {
    const std::string text = readText(tag, ":MEDIA");
    if (tag.values("stik").empty()) return text;
    const int kind = int(readNumber(tag, "stik"));
    return VQMP4MediaKindParse(text) == kind ? text : VQMP4MediaKindName(kind);
}

void writeMedia(MP4Tag& tag, const std::string& text) {
    const int kind = VQMP4MediaKindParse(text);
    kind < 0 ? tag.setValues("stik", {}) : writeByte(tag, "stik", kind);
    writeText(tag, ":MEDIA", text);
}

constexpr std::pair<int, const char*> mediaKinds[] = {{0, "Movie"},    {1, "Music"},       {2, "Audiobook"},
                                                      {5, "Bookmark"}, {6, "Music Video"}, {9, "Short Film"},
                                                      {10, "TV Show"}, {11, "Booklet"},    {14, "Ringtone"}};

// A text with both parts means the kind. The first row counts.
struct MediaWords {
    std::string_view first, second;
    int kind;
};
constexpr MediaWords mediaWords[] = {
    {"musi", "vid", 6}, {"audio", "book", 2}, {"book", "mark", 5}, {"tv", "sho", 10}, {"ring", "tone", 14},
    {"shor", "fil", 9}, {"musi", "", 1},      {"norma", "", 1},    {"bookl", "", 11}, {"mov", "", 0}};

} // namespace

std::string VQMP4MediaKindName(int kind) {
    for (const auto& [number, name] : mediaKinds)
        if (number == kind) return name;
    return {};
}

int VQMP4MediaKindParse(std::string_view text) {
    const auto has = [&](std::string_view part) { return part.empty() || VQStrCaseStr(text, part); };
    for (const MediaWords& row : mediaWords)
        if (has(row.first) && has(row.second)) return row.kind;
    return -1;
}

MP4Tag::MP4Tag(const ByteVector& items) {
    const unsigned end = forEachAtom(items, 0, [&](const ByteVector& type, unsigned position, unsigned size) {
        Item item = {std::string(type.data(), type.size()), items.mid(position, size)};
        if (type == "----") {
            std::string owner, name;
            forEachAtom(item.atom, headSize, [&](const ByteVector& part, unsigned start, unsigned length) {
                const ByteVector text = item.atom.mid(start + 12, length > 12 ? length - 12 : 0);
                if (part == "mean") owner.assign(text.data(), text.size());
                if (part == "name") name.assign(text.data(), text.size());
            });
            item.name = (owner == ownNames ? std::string() : owner) + ':' + name;
        }
        if (m_items.size() == mostItems) throw std::length_error("Too many items");
        m_items.push_back(std::move(item));
    });
    m_rest = items.mid(end);
}

ByteVector MP4Tag::render(long, long) const {
    std::vector<ByteVector> atoms;
    for (const Item& item : m_items) atoms.push_back(item.atom);
    atoms.push_back(m_rest);
    return joinBytes(atoms);
}

Values MP4Tag::values(std::string_view name) const {
    Values values;
    for (const Item& item : m_items) {
        if (item.name != name) continue;
        forEachValue(item.atom, [&](unsigned start, unsigned length) {
            values.push_back(
                {item.atom.toUInt(start + 8) & 0xFFFFFF, item.atom.mid(start + 16, length - 16)});
        });
        // Some programs give every picture an item of its own. Of anything else only the first one counts.
        if (name != "covr") break;
    }
    return values;
}

void MP4Tag::setValues(std::string_view name, const Values& values) {
    const auto isOld = [&](const Item& item) { return item.name == name; };
    const auto first = std::find_if(m_items.begin(), m_items.end(), isOld);
    const auto position = first - m_items.begin();
    m_items.erase(std::remove_if(first, m_items.end(), isOld), m_items.end());
    if (values.empty()) return;

    ByteVector content;
    const bool isFree = name.front() == ':';
    if (isFree) {
        content.append(MP4Atoms::makeAtom("mean", ByteVector(4, '\0') + bytesOf(ownNames)));
        content.append(MP4Atoms::makeAtom("name", ByteVector(4, '\0') + bytesOf(name.substr(1))));
    }
    for (const Value& value : values)
        content.append(
            MP4Atoms::makeAtom("data", ByteVector::fromUInt(value.type) + ByteVector(4, '\0') + value.data));
    m_items.insert(m_items.begin() + position,
                   {std::string(name), MP4Atoms::makeAtom(isFree ? "----" : name, content)});
}

std::uint32_t MP4Tag::format() const {
    return TagFormat_MP4;
}

std::string MP4Tag::read(VQTagKey key) const {
    return VQMP4TagRead(*this, key);
}

void MP4Tag::store(VQTagKey key, const std::string& value) {
    VQMP4TagWrite(*this, key, value);
}

// They have no titles, and nobody knows what they show.
std::vector<TagPicture> MP4Tag::pictures() const {
    std::vector<TagPicture> pictures;
    int place = 0;
    for (const Value& value : values("covr")) {
        TagPicture picture;
        picture.data = value.data;
        picture.place = place++;
        picture.attributes.type = 0;
        picture.attributes.mimeType = VQImageMimeTypeOfData(viewOf(value.data));
        if (!picture.attributes.mimeType.empty()) pictures.push_back(std::move(picture));
    }
    return pictures;
}

void MP4Tag::storePicture(const TagPicture* old, const ByteVector& data,
                          const VQTagLibPropertyImageAttributes*) {
    const auto isCover = [](const Item& item) { return item.name == "covr"; };
    const std::string mimeType = VQImageMimeTypeOfData(viewOf(data));
    const Type type = mimeType == "image/png"   ? PNG
                      : mimeType == "image/gif" ? GIF
                      : mimeType == "image/bmp" ? BMP
                                                : JPEG;
    const ByteVector atom =
        data.isEmpty() ? ByteVector()
                       : MP4Atoms::makeAtom("data", ByteVector::fromUInt(type) + ByteVector(4, '\0') + data);
    if (!old) {
        const auto item = std::find_if(m_items.begin(), m_items.end(), isCover);
        if (item == m_items.end())
            m_items.push_back({"covr", MP4Atoms::makeAtom("covr", atom)});
        else
            item->atom = MP4Atoms::makeAtom("covr", item->atom.mid(headSize) + atom);
        return;
    }
    // The list may hold more than pictures.
    int place = 0;
    for (Item& item : m_items) {
        if (!isCover(item)) continue;
        forEachValue(item.atom, [&](unsigned start, unsigned length) {
            if (place++ != old->place) return;
            item.atom = MP4Atoms::makeAtom(
                "covr", item.atom.mid(headSize, start - headSize) + atom + item.atom.mid(start + length));
        });
    }
    std::erase_if(m_items,
                  [](const Item& item) { return item.name == "covr" && item.atom.size() == headSize; });
}

std::string VQMP4TagRead(const MP4Tag& tag, VQTagKey key) {
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) {
        return readPlaces(placesOf(*mapping),
                          [&](const char* name) { return readField(tag, name, mapping->form); });
    }
    switch (key) {
        case VQTagKey_Genre:
            return readGenre(tag);
        case VQTagKey_Year:
            return VQIntFormat(parseInt(readText(tag, "\251day")));
        case VQTagKey_ReleaseDate:
            return VQDateNormalize(readText(tag, "\251day"));
        case VQTagKey_Rating:
            return readRating(tag);
        case VQTagKey_Media:
            return readMedia(tag);
        case VQTagKey_MovementNumber:
            return VQIntPairFormat({int(readNumber(tag, "\251mvi")), int(readNumber(tag, "\251mvc"))});
        case VQTagKey_Advisory:
            return VQIntFormat(std::min<std::int64_t>(readNumber(tag, "rtng"), 2));
        default:
            return {};
    }
}

void VQMP4TagWrite(MP4Tag& tag, VQTagKey key, const std::string& text) {
    const std::string value = VQTagValueNormalize(text, key);
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) {
        for (const char* name : placesOf(*mapping)) writeField(tag, name, mapping->form, value);
        return;
    }
    const IntPair pair = VQIntPairParse(value);
    switch (key) {
        case VQTagKey_Genre:
            writeValues(tag, "\251gen", value);
            return tag.setValues("gnre", {});
        case VQTagKey_Year:
            return writeText(tag, "\251day", value);
        case VQTagKey_ReleaseDate:
            // The year stands in the same item, and stays.
            return writeText(tag, "\251day", value.empty() ? VQMP4TagRead(tag, VQTagKey_Year) : value);
        case VQTagKey_Rating:
            writeText(tag, "rate", VQIntFormat(VQRatingFromStars(pair.number, 100)));
            return writeText(tag, ":rating wmp", VQIntFormat(VQRatingFromStars(pair.number, 255)));
        case VQTagKey_Media:
            return writeMedia(tag, value);
        case VQTagKey_MovementNumber:
            writeNumber(tag, "\251mvi", pair.number);
            return writeNumber(tag, "\251mvc", pair.total);
        case VQTagKey_Advisory:
            if (pair.number > 0 || !tag.values("rtng").empty()) writeByte(tag, "rtng", pair.number);
            return;
        default:
            return;
    }
}

} // namespace lorimel
