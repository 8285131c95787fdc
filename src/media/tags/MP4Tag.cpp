/*
 * Turns the bytes of an MP4 item list into named items and back, and translates between their
 * typed binary values and texts. The constructor cuts the list into items that keep their whole
 * atom, so render only has to join them again. On raw values stand data and setData; values and
 * setValues put texts on top of these, with detours for the kind of media, genres and advisories.
 * Pictures are read through data too, but storePicture edits the "covr" atoms directly, so both
 * must count the values in the same order. The file itself is not touched here.
 */
#include "tags/MP4Tag.h"

#include <id3v1genres.h>

#include <algorithm>
#include <stdexcept>

#include "tags/Bytes.h"
#include "tags/MP4Atoms.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;
using TagLib::String;

namespace {

// Four bytes of size, which counts the head too, and four of type.
constexpr unsigned headSize = 8;
constexpr std::size_t mostItems = 10'000;       // no song has that many
constexpr char ownNames[] = "com.apple.iTunes"; // whose the free names are

// Calls the visitor with the type and the place of each atom inside. Answers where they end.
template <typename Visitor>
unsigned forEachAtom(const ByteVector& bytes, unsigned position, Visitor&& visitor) {
    // The position never passes the end, so the subtraction below cannot wrap around. A size under
    // 8 must stop the loop: with 0 it would stay at the same place forever.
    while (position + headSize <= bytes.size()) {
        const unsigned size = bytes.toUInt(position);
        if (size < headSize || size > bytes.size() - position) break;
        visitor(bytes.mid(position + 4, 4), position, size);
        position += size;
    }
    return position;
}

// Skips the head of the item itself. A "data" atom has 8 bytes of head, 4 of type and 4 more
// before the value, so one of exactly 16 bytes is an empty value. The places are those in the item
// as it was at the call; a visitor that changes the item must not use later ones.
template <typename Visitor>
void forEachValue(const ByteVector& item, Visitor&& visitor) {
    const ByteVector atoms = item; // the visitor may change the item
    forEachAtom(atoms, headSize, [&](const ByteVector& part, unsigned start, unsigned length) {
        if (part == "data" && length >= 16) visitor(start, length);
    });
}

// Items that hold no texts but numbers of so many bytes, or a number and its total.
constexpr std::pair<std::string_view, unsigned> numbers[] = {
    {"tmpo", 2}, {"cpil", 1},    {"pcst", 1},    {"rtng", 1}, {"stik", 1},
    {"gnre", 2}, {"\251mvi", 2}, {"\251mvc", 2}, {"trkn", 8}, {"disk", 6}};
// Two bytes that are not read, two for the number and two for the total. "trkn" has two more
// behind them.
constexpr unsigned smallestPair = 6;

// 0 stands for a name that is not in the table, whose values are taken as text.
unsigned bytesOfNumber(std::string_view name) {
    const auto* row = std::ranges::find(numbers, name, [](const auto& row) { return row.first; });
    return row == std::end(numbers) ? 0 : row->second;
}

// Reads at most eight bytes, the highest first and without a sign: 01 02 gives 1 * 256 + 2 = 258,
// and no bytes give 0.
std::int64_t numberOf(const MP4Tag::Value& value) {
    if (value.type == MP4Tag::UTF8) return parseInt(viewOf(value.data));
    std::int64_t number = 0;
    for (const char byte : value.data.mid(0, 8)) number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

// Some programs end texts with a zero byte.
std::string_view bytesOfText(const MP4Tag::Value& value) {
    std::string_view bytes = viewOf(value.data);
    if (bytes.ends_with('\0')) bytes.remove_suffix(1);
    return bytes;
}

// Programs keep data of their own under free names.
bool isForeignData(std::string_view name, const MP4Tag::Value& value) {
    // Only a zero byte before the last place counts, as bytesOfText has already dropped one at the
    // end.
    return name.starts_with(':') && value.type == MP4Tag::Implicit &&
           bytesOfText(value).find('\0') != std::string_view::npos;
}

// The name goes before the type: a pair is read as one whatever type it claims, so 00 00 00 03 00
// 0C gives 3 and 12. What cannot be shown as text, such as a picture or foreign data, gives an
// empty text and still takes its place in the list.
std::string textOf(std::string_view name, const MP4Tag::Value& value) {
    const unsigned size = bytesOfNumber(name);
    if (size >= smallestPair)
        return value.data.size() < smallestPair
                   ? std::string()
                   : VQIntPairFormat({value.data.toUShort(2u), value.data.toUShort(4u)});
    // The list of genres begins at 0, so a stored 18 asks for 17, "Rock". A stored 0 asks for -1
    // and gives an empty text.
    if (name == "gnre") return TagLib::ID3v1::genre(int(numberOf(value)) - 1).to8Bit(true); // from 1 on
    if (size > 0 || value.type == MP4Tag::Integer) return VQIntFormat(numberOf(value));
    if (value.type == MP4Tag::UTF16) return String(value.data, String::UTF16BE).to8Bit(true);
    const bool isText = value.type == MP4Tag::UTF8 || value.type == MP4Tag::Implicit;
    return isText && !isForeignData(name, value) ? std::string(bytesOfText(value)) : std::string();
}

// The reverse of textOf, except that any name without a fixed width becomes UTF-8.
MP4Tag::Value valueOf(std::string_view name, const std::string& text) {
    const unsigned size = bytesOfNumber(name);
    if (size == 0) return {MP4Tag::UTF8, bytesOf(text)};
    const IntPair pair = VQIntPairParse(text);
    const auto bytes = [](int value, int largest) {
        return ByteVector::fromUInt(unsigned(std::min(value, largest)));
    };
    // The largest value leaves the top bit of two bytes clear. Of the four bytes rendered the last
    // ones stay: 120 for "tmpo" is 00 00 00 78, cut to 00 78.
    if (size < smallestPair) return {MP4Tag::Integer, bytes(pair.number, 0x7FFF).mid(4 - size)};
    // The number keeps its two leading zero bytes and the total loses them, so 3 of 12 becomes 00
    // 00 00 03 00 0C. Resizing adds the last two bytes of "trkn" and leaves "disk" at six.
    ByteVector data = bytes(pair.number, 0xFFFF) + bytes(pair.total, 0xFFFF).mid(2);
    return {MP4Tag::Implicit, data.resize(size, '\0')};
}

// Each name has to lead back to its own number through the words below. Otherwise storing a kind
// just as it was read would change it.
constexpr std::pair<int, const char*> mediaKinds[] = {{0, "Movie"},    {1, "Music"},       {2, "Audiobook"},
                                                      {5, "Bookmark"}, {6, "Music Video"}, {9, "Short Film"},
                                                      {10, "TV Show"}, {11, "Booklet"},    {14, "Ringtone"}};

// A text with both parts means the kind. The first row counts.
struct MediaWords {
    std::string_view first, second;
    int kind;
};
// Longer matches stand before shorter ones: with the plain "musi" row first, "Music Video" would
// become 1 instead of 6.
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
    // An empty part fits everything, so rows with one word need no case of their own.
    const auto has = [&](std::string_view part) { return part.empty() || VQStrCaseStr(text, part); };
    for (const MediaWords& row : mediaWords)
        if (has(row.first) && has(row.second)) return row.kind;
    return -1;
}

// Items named "----" get their name from the "mean" and "name" atoms inside. For the usual owner
// only the colon and the name remain, ":LABEL"; another owner stays in front, as in
// "org.example:LABEL", so that its items are not mistaken for ours.
MP4Tag::MP4Tag(const ByteVector& items) : FieldTag(&TagField::mp4) {
    const unsigned end = forEachAtom(items, 0, [&](const ByteVector& type, unsigned position, unsigned size) {
        Item item = {std::string(type.data(), type.size()), items.mid(position, size)};
        if (type == "----") {
            std::string owner, name;
            forEachAtom(item.atom, headSize, [&](const ByteVector& part, unsigned start, unsigned length) {
                // Four bytes stand between the head and the text, hence 12. A shorter atom gives
                // an empty text.
                const ByteVector text = item.atom.mid(start + 12, length > 12 ? length - 12 : 0);
                if (part == "mean") owner.assign(text.data(), text.size());
                if (part == "name") name.assign(text.data(), text.size());
            });
            item.name = (owner == ownNames ? std::string() : owner) + ':' + name;
        }
        if (m_items.size() == mostItems) throw std::length_error("Too many items");
        m_items.push_back(std::move(item));
    });
    // Keeps whatever follows the last readable item, so that render gives it back unchanged.
    m_rest = items.mid(end);
}

ByteVector MP4Tag::render(long, long) const {
    std::vector<ByteVector> atoms;
    for (const Item& item : m_items) atoms.push_back(item.atom);
    atoms.push_back(m_rest);
    return joinBytes(atoms);
}

std::vector<MP4Tag::Value> MP4Tag::data(std::string_view name) const {
    std::vector<Value> values;
    for (const Item& item : m_items) {
        if (item.name != name) continue;
        forEachValue(item.atom, [&](unsigned start, unsigned length) {
            // Only the lower three bytes tell the type; the highest one is masked out.
            values.push_back(
                {item.atom.toUInt(start + 8) & 0xFFFFFF, item.atom.mid(start + 16, length - 16)});
        });
        // Some programs give every picture an item of its own. Of anything else only the first one counts.
        if (name != "covr") break;
    }
    return values;
}

// Replaces all items of this name by a single one that holds every value. It takes the place of
// the first old one, or the end of the list when there was none. The name must not be empty, as
// its first character is looked at.
void MP4Tag::setData(std::string_view name, const std::vector<Value>& values) {
    const auto isOld = [&](const Item& item) { return item.name == name; };
    const auto first = std::find_if(m_items.begin(), m_items.end(), isOld);
    // Kept as an index because erasing makes the iterator useless. Nothing before it is removed,
    // so it still fits afterwards.
    const auto position = first - m_items.begin();
    m_items.erase(std::remove_if(first, m_items.end(), isOld), m_items.end());
    if (values.empty()) return;

    // The constructor and data read exactly this layout: four zero bytes before the texts of
    // "mean" and "name", and the type with four zero bytes before each value.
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

FieldTag::Texts MP4Tag::values(std::string_view name) const {
    if (name == "stik") return {mediaKind()};
    Texts texts;
    for (const Value& value : data(name)) texts.push_back(textOf(name, value));
    return texts;
}

// Foreign data stays as it is, even when the call has no values and would remove the item. Only
// setData replaces it.
void MP4Tag::setValues(std::string_view name, const Texts& values) {
    if (name == "stik") return setMediaKind(VQStringListJoin(values));
    const auto isForeign = [&](const Value& value) { return isForeignData(name, value); };
    if (std::ranges::any_of(this->data(name), isForeign)) return;
    std::vector<Value> data;
    // Names of genres say more than their numbers. What an advisory says is set back, and not removed.
    if (name == "rtng" && values.empty() && !this->data(name).empty()) data = {valueOf(name, "0")};
    // Texts for "gnre" are not stored: the list stays empty, and setData removes the item.
    if (name != "gnre")
        for (const std::string& value : values) data.push_back(valueOf(name, value));
    setData(name, data);
}

// The text, unless it means another kind than the number beside it.
std::string MP4Tag::mediaKind() const {
    const std::string text = this->text(":MEDIA");
    const std::vector<Value> number = data("stik");
    if (number.empty()) return text;
    const int kind = int(numberOf(number.front()));
    // With the number 2, "Audio Book" is returned as written, but "Podcast" means no known kind
    // and gives way to "Audiobook".
    return VQMP4MediaKindParse(text) == kind ? text : VQMP4MediaKindName(kind);
}

// A text that means no known kind, such as "Lecture", removes the number. Then nothing contradicts
// the text, and mediaKind returns it as it is.
void MP4Tag::setMediaKind(const std::string& text) {
    const int kind = VQMP4MediaKindParse(text);
    setData("stik", kind < 0 ? std::vector<Value>() : std::vector{valueOf("stik", std::to_string(kind))});
    setValues(":MEDIA", text.empty() ? Texts() : Texts{text});
}

// The year stands in the same item as the date, and stays.
void MP4Tag::store(VQTagKey key, const std::string& value) {
    FieldTag::store(key, key == VQTagKey_ReleaseDate && value.empty() ? read(VQTagKey_Year) : value);
}

std::uint32_t MP4Tag::format() const {
    return TagFormat_MP4;
}

// They have no titles, and nobody knows what they show.
std::vector<TagPicture> MP4Tag::pictures() const {
    std::vector<TagPicture> pictures;
    int place = 0;
    for (const Value& value : data("covr")) {
        TagPicture picture;
        picture.data = value.data;
        // Counts values that are no known image as well, since storePicture counts them too.
        // Otherwise a later picture would replace the wrong value.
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
    // Data of any other kind is marked as JPEG.
    const Type type = mimeType == "image/png"   ? PNG
                      : mimeType == "image/gif" ? GIF
                      : mimeType == "image/bmp" ? BMP
                                                : JPEG;
    // Without data there is no atom, so the joining below that replaces a picture also removes it.
    const ByteVector atom =
        data.isEmpty() ? ByteVector()
                       : MP4Atoms::makeAtom("data", ByteVector::fromUInt(type) + ByteVector(4, '\0') + data);
    if (!old) {
        const auto item = std::find_if(m_items.begin(), m_items.end(), isCover);
        if (item == m_items.end())
            m_items.push_back({"covr", MP4Atoms::makeAtom("covr", atom)});
        else
            item->atom = MP4Atoms::makeAtom("covr", item->atom.mid(headSize) + atom);
        // A new picture goes behind those in the first "covr" item. The old head is cut off
        // because makeAtom writes one with the new size.
        return;
    }
    // The list may hold more than pictures.
    int place = 0;
    // The count runs on across all "covr" items, in the order in which data lists them.
    for (Item& item : m_items) {
        if (!isCover(item)) continue;
        forEachValue(item.atom, [&](unsigned start, unsigned length) {
            // Only one value can match, so the places are not used again once the item has
            // changed.
            if (place++ != old->place) return;
            item.atom = MP4Atoms::makeAtom(
                "covr", item.atom.mid(headSize, start - headSize) + atom + item.atom.mid(start + length));
        });
    }
    // Drops an item whose last content was removed, leaving the bare head of 8 bytes.
    std::erase_if(m_items,
                  [](const Item& item) { return item.name == "covr" && item.atom.size() == headSize; });
}

} // namespace lorimel
