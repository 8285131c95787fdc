/*
 * Splits the bytes of an INFO list into entries of an id and raw bytes, and render joins them
 * again in the same order. Whatever stops the reading is kept as it is and goes back behind the
 * entries. Texts are decoded only when values asks for them.
 */
#include "tags/RIFFInfo.h"

#include <algorithm>

#include "tags/Bytes.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr unsigned headSize = 8;

template <typename Entries>
auto findEntry(Entries& entries, std::string_view id) {
    return std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry.id == id; });
}

} // namespace

RIFFInfo::RIFFInfo(const ByteVector& content) : FieldTag(&TagField::info) {
    const auto isId = [](const ByteVector& id) {
        return std::all_of(id.begin(), id.end(), [](char byte) { return byte > 32 && byte < 127; });
    };
    unsigned position = 0;
    while (position + headSize <= content.size()) {
        const ByteVector id = content.mid(position, 4);
        const unsigned size = content.toUInt(position + 4, false),
                       rest = content.size() - position - headSize;
        // A cut-off entry is taken with the bytes that are left, but only behind others and under
        // a new name. Otherwise it goes into the rest.
        const bool isLast = size > rest; // and cut off
        const std::string name(id.data(), id.size());
        // Of two with one name others read the last.
        if (!isId(id) || (isLast && (m_entries.empty() || findEntry(m_entries, name) != m_entries.end())))
            break;
        m_entries.push_back({name, content.mid(position + headSize, size)});
        // The fill byte is not part of the size: an entry of 5 bytes at 0 puts the next one at 14.
        // At the end of the list that byte may be missing.
        position = isLast ? content.size() : std::min(position + headSize + size + size % 2, content.size());
    }
    m_rest = content.mid(position);
}

ByteVector RIFFInfo::render(long, long) const {
    ByteVector content;
    for (const Entry& entry : m_entries) {
        content.append(ByteVector(entry.id.data(), 4));
        // Counts the bytes at hand, so a cut-off entry gets a size that fits.
        content.append(ByteVector::fromUInt(entry.bytes.size(), false));
        content.append(entry.bytes);
        if (entry.bytes.size() % 2 != 0) content.append('\0');
    }
    return content + m_rest;
}

FieldTag::Texts RIFFInfo::values(std::string_view id) const {
    const auto entry = findEntry(m_entries, id);
    return entry == m_entries.end() ? Texts() : Texts{decodeTagText(viewOf(entry->bytes))};
}

void RIFFInfo::setValues(std::string_view id, const Texts& values) {
    auto entry = findEntry(m_entries, id);
    if (values.empty()) {
        if (entry != m_entries.end()) m_entries.erase(entry);
        return;
    }
    if (entry == m_entries.end()) entry = m_entries.insert(entry, {std::string(id), {}});
    // The closing zero counts: a text of 4 bytes is stored as 5, and render fills it up to 6.
    entry->bytes = bytesOf(VQStringListJoin(values) + '\0');
}

std::uint32_t RIFFInfo::format() const {
    return TagFormat_Info;
}

} // namespace lorimel
