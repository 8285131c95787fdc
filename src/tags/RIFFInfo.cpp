/*
 * Takes the bytes of an INFO list apart into entries of an id and raw bytes, and puts them
 * together again. A text is decoded only when it is asked for and encoded only when it is set, so
 * an untouched entry goes out with the bytes it came in with. The functions at the end find the
 * ids for a field of a song in one table, which reading and writing share, and convert numbers and
 * ratings on the way.
 */
#include "tags/RIFFInfo.h"

#include <algorithm>
#include <array>

#include "tags/TagLibText.h"
#include "tags/TagText.h"
#include "tags/TextHandlers.h"

using TagLib::ByteVector;

namespace {

constexpr unsigned headSize = 8;

enum class Form { Text, Number, Stars };

struct Mapping {
    VQTagKey key;
    // A row that names one id leaves the second pointer null, so loops over the ids have to test
    // each.
    std::array<const char*, 2> ids;
    Form form = Form::Text;
};
constexpr Mapping mappings[] = {
    {VQTagKey_Title, {"INAM"}},
    {VQTagKey_Artist, {"IART", "ISTR"}},
    {VQTagKey_Album, {"IPRD"}},
    {VQTagKey_Genre, {"IGNR"}},
    {VQTagKey_Year, {"ICRD"}, Form::Number},
    {VQTagKey_Comment, {"ICMT"}},
    {VQTagKey_Track, {"ITRK", "IPRT"}}, // the second one without the total
    {VQTagKey_Disc, {"IFRM"}},
    {VQTagKey_AlbumArtist, {"iaar", "ISBJ"}},
    {VQTagKey_Tempo, {"IBPM"}},
    {VQTagKey_Grouping, {"ISRF"}},
    {VQTagKey_Copyright, {"ICOP"}},
    {VQTagKey_Rating, {"IRTD", "ISHP"}, Form::Stars},
    {VQTagKey_Composer, {"IMUS"}},
    {VQTagKey_Conductor, {"ITCH"}},
    {VQTagKey_ISRC, {"ISRC"}},
    {VQTagKey_Label, {"ICMS"}},
    {VQTagKey_Lyricist, {"IWRI"}},
    {VQTagKey_Remixer, {"IEDT"}},
    {VQTagKey_Producer, {"IPRO"}},
    {VQTagKey_EncodedBy, {"IENC", "ISFT"}},
};

std::string readForm(const std::string& text, Form form) {
    switch (form) {
        case Form::Text:
            return text;
        case Form::Number:
            return VQIntFormat(VQIntParse(text));
        case Form::Stars:
            return VQIntFormat(VQRatingToStars(int(VQIntParse(text)), 100));
    }
    return {};
}

std::string writeForm(const std::string& value, Form form) {
    switch (form) {
        case Form::Text:
            return value;
        case Form::Number:
            return VQIntFormat(VQIntParse(value));
        case Form::Stars:
            return VQIntFormat(VQRatingFromStars(int(VQIntParse(value)), 100));
    }
    return {};
}

template <typename Entries>
auto findEntry(Entries& entries, std::string_view id) {
    // Finds the first entry with the id. Where an id stands twice, the later entry is neither read
    // nor changed.
    return std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry.id == id; });
}

} // namespace

VQRIFFInfo::VQRIFFInfo(const ByteVector& content) {
    for (std::size_t position = 0; position + headSize <= content.size();) {
        // A size that claims more than is left gives an entry with the bytes that are there, since
        // `mid` stops at the end; the next position then lies behind the content and ends the
        // loop.
        const std::size_t size = content.toUInt(unsigned(position) + 4, false);
        m_entries.push_back({std::string(content.data() + position, 4),
                             content.mid(unsigned(position) + headSize, unsigned(size))});
        // The size does not count the byte that fills up an odd content: with 5 bytes at position
        // 0 the next entry begins at 8 + 5 + 1 = 14.
        position += headSize + size + size % 2;
    }
}

ByteVector VQRIFFInfo::render() const {
    ByteVector content;
    for (const Entry& entry : m_entries) {
        content.append(ByteVector(entry.id.data(), 4));
        content.append(ByteVector::fromUInt(entry.bytes.size(), false));
        content.append(entry.bytes);
        // Added after the size was written, which must not count it; the constructor skips it in
        // the same way.
        if (entry.bytes.size() % 2 != 0) content.append('\0');
    }
    return content;
}

std::string VQRIFFInfo::text(std::string_view id) const {
    const auto entry = findEntry(m_entries, id);
    return entry == m_entries.end() ? std::string()
                                    : VQTagLibStringToStdString(VQTagTextDecode(entry->bytes));
}

void VQRIFFInfo::setText(std::string_view id, const std::string& text) {
    auto entry = findEntry(m_entries, id);
    if (text.empty()) {
        if (entry != m_entries.end()) m_entries.erase(entry);
        return;
    }
    // Here `entry` is the end, so a new text goes behind all others. The insertion invalidates the
    // old iterator, hence the assignment.
    if (entry == m_entries.end()) entry = m_entries.insert(entry, {std::string(id), {}});
    // The closing zero is stored and counted: "abc" takes 4 bytes.
    entry->bytes = ByteVector(text.c_str(), unsigned(text.size()) + 1);
}

void VQRIFFInfo::merge(const VQRIFFInfo& other) {
    // The search also sees what this loop has added, so of two equal ids in `other` only the first
    // is taken.
    for (const Entry& entry : other.m_entries)
        if (findEntry(m_entries, entry.id) == m_entries.end()) m_entries.push_back(entry);
}

bool VQRIFFInfoHolds(VQTagKey key) {
    return VQTagKeyFindRow(mappings, key) != nullptr;
}

std::string VQRIFFInfoTagRead(const VQRIFFInfo& info, VQTagKey key) {
    const Mapping* mapping = VQTagKeyFindRow(mappings, key);
    if (!mapping) return {};
    for (const char* id : mapping->ids) {
        // Converted before the test, so that the second id also gets its turn when the first one
        // converts to nothing.
        const std::string text = id ? readForm(info.text(id), mapping->form) : std::string();
        if (!text.empty()) return text;
    }
    return {};
}

void VQRIFFInfoTagWrite(VQRIFFInfo& info, VQTagKey key, const std::string& text) {
    const Mapping* mapping = VQTagKeyFindRow(mappings, key);
    if (!mapping) return;
    const std::string value =
        VQTagLibStringToStdString(VQTagValueNormalize(VQTagLibStringFromUTF8(text), key));
    for (const char* id : mapping->ids)
        if (id) info.setText(id, writeForm(value, mapping->form));
    // Must come after the loop, which has put the whole value into this id too: of "3/12" only the
    // 3 stays here.
    if (key == VQTagKey_Track) info.setText("IPRT", VQIntFormat(VQIntPairParse(value).number));
}
