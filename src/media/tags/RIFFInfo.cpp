#include "tags/RIFFInfo.h"

#include <algorithm>
#include <array>

#include "tags/TagFormats.h"
#include "tags/TagPlaces.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr unsigned headSize = 8;

enum class Form { Text, Number, Stars };

struct Mapping {
    VQTagKey key;
    std::array<std::string_view, 2> ids;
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
    {VQTagKey_AlbumArtist, {"iaar"}},
    {VQTagKey_Tempo, {"IBPM"}},
    {VQTagKey_Copyright, {"ICOP"}},
    {VQTagKey_Rating, {"IRTD"}, Form::Stars},
    {VQTagKey_Composer, {"IMUS"}},
    {VQTagKey_ISRC, {"ISRC"}},
    {VQTagKey_Lyricist, {"IWRI"}},
    {VQTagKey_Producer, {"IPRO"}},
    {VQTagKey_EncodedBy, {"IENC", "ISFT"}},
};

std::string readForm(const std::string& text, Form form) {
    switch (form) {
        case Form::Text:
            return text;
        case Form::Number:
            return VQIntFormat(parseInt(text));
        case Form::Stars:
            return VQIntFormat(VQRatingToStars(int(parseInt(text)), 100));
    }
    return {};
}

std::string writeForm(const std::string& value, Form form) {
    switch (form) {
        case Form::Text:
            return value;
        case Form::Number:
            return VQIntFormat(parseInt(value));
        case Form::Stars:
            return VQIntFormat(VQRatingFromStars(int(parseInt(value)), 100));
    }
    return {};
}

template <typename Entries>
auto findEntry(Entries& entries, std::string_view id) {
    return std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry.id == id; });
}

} // namespace

RIFFInfo::RIFFInfo(const ByteVector& content) {
    const auto isId = [](const ByteVector& id) {
        return std::all_of(id.begin(), id.end(), [](char byte) { return byte > 32 && byte < 127; });
    };
    unsigned position = 0;
    while (position + headSize <= content.size()) {
        const ByteVector id = content.mid(position, 4);
        const unsigned size = content.toUInt(position + 4, false),
                       rest = content.size() - position - headSize;
        const bool isLast = size > rest; // and cut off
        const std::string name(id.data(), id.size());
        // Of two with one name others read the last.
        if (!isId(id) || (isLast && (m_entries.empty() || findEntry(m_entries, name) != m_entries.end())))
            break;
        m_entries.push_back({name, content.mid(position + headSize, size)});
        position = isLast ? content.size() : std::min(position + headSize + size + size % 2, content.size());
    }
    m_rest = content.mid(position);
}

ByteVector RIFFInfo::render(long, long) const {
    ByteVector content;
    for (const Entry& entry : m_entries) {
        content.append(ByteVector(entry.id.data(), 4));
        content.append(ByteVector::fromUInt(entry.bytes.size(), false));
        content.append(entry.bytes);
        if (entry.bytes.size() % 2 != 0) content.append('\0');
    }
    return content + m_rest;
}

std::string RIFFInfo::text(std::string_view id) const {
    const auto entry = findEntry(m_entries, id);
    return entry == m_entries.end() ? std::string()
                                    : decodeTagText({entry->bytes.data(), entry->bytes.size()});
}

void RIFFInfo::setText(std::string_view id, const std::string& text) {
    auto entry = findEntry(m_entries, id);
    if (text.empty()) {
        if (entry != m_entries.end()) m_entries.erase(entry);
        return;
    }
    if (entry == m_entries.end()) entry = m_entries.insert(entry, {std::string(id), {}});
    entry->bytes = ByteVector(text.c_str(), unsigned(text.size()) + 1);
}

std::uint32_t RIFFInfo::format() const {
    return TagFormat_Info;
}

std::string RIFFInfo::read(VQTagKey key) const {
    return VQRIFFInfoTagRead(*this, key);
}

bool RIFFInfo::canHold(VQTagKey key, const std::string& value) const {
    return value.empty() || findRowOfTagKey(mappings, key);
}

void RIFFInfo::store(VQTagKey key, const std::string& value) {
    VQRIFFInfoTagWrite(*this, key, value);
}

std::string VQRIFFInfoTagRead(const RIFFInfo& info, VQTagKey key) {
    const Mapping* mapping = findRowOfTagKey(mappings, key);
    if (!mapping) return {};
    return readPlaces<std::string_view>(
        mapping->ids, [&](std::string_view id) { return readForm(info.text(id), mapping->form); });
}

void VQRIFFInfoTagWrite(RIFFInfo& info, VQTagKey key, const std::string& text) {
    const Mapping* mapping = findRowOfTagKey(mappings, key);
    if (!mapping) return;
    const std::string value = VQTagValueNormalize(text, key);
    for (const std::string_view id : mapping->ids)
        if (!id.empty()) info.setText(id, writeForm(value, mapping->form));
    if (key == VQTagKey_Track) info.setText("IPRT", VQIntFormat(VQIntPairParse(value).number));
}

} // namespace lorimel
