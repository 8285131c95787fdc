/*
 * Reads the items of an APE tag from bytes, changes them in memory and renders the whole tag anew.
 * sizeOf tells from the foot alone how long the tag is, and parse fills the item list that the
 * other methods share. Texts and pictures are changed only in items that are there already; none
 * is added. The version and the flags of the items carry over from parse to render.
 */
#include "tags/APETag.h"

#include <tbytevectorlist.h>

#include <algorithm>

#include "tags/Bytes.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr std::uint32_t hasHeadFlag = 0x80000000, isHeadFlag = 0x20000000;

ByteVector number(std::uint32_t value) {
    return ByteVector::fromUInt(value, false);
}

} // namespace

long APETag::sizeOf(const ByteVector& foot) {
    if (foot.size() != footSize || !foot.startsWith("APETAGEX")) return 0;
    // The stored size counts the foot but not the head: 100 with the flag for a head gives 132
    // bytes in all.
    const long size = foot.toUInt(12u, false);
    return size < footSize ? 0 : foot.toUInt(20u, false) & hasHeadFlag ? size + footSize : size;
}

void APETag::parse(const ByteVector& bytes) {
    m_hasHead = bytes.startsWith("APETAGEX");
    unsigned position = m_hasHead ? footSize : 0;
    // The bytes must include the foot, as with fewer than 32 this would wrap.
    const unsigned end = bytes.size() - footSize;
    m_version = bytes.toUInt(end + 8, false);
    while (position < end) {
        const int nameEnd = position + 8 < end ? bytes.find('\0', position + 8) : -1;
        // Both checks on the name come before the subtraction, which is unsigned and would wrap.
        // With end at 100 and the name ending at 59, 40 bytes are left: a size of 40 passes, 41
        // does not.
        const std::uint32_t size = bytes.toUInt(position, false), flags = bytes.toUInt(position + 4, false);
        // A damaged tag is left alone.
        if (nameEnd < 0 || unsigned(nameEnd) >= end || size > end - unsigned(nameEnd) - 1) return clear();
        m_items.push_back({std::string(bytes.data() + position + 8, bytes.data() + nameEnd), flags,
                           bytes.mid(unsigned(nameEnd) + 1, size)});
        position = unsigned(nameEnd) + 1 + size;
    }
}

FieldTag::Texts APETag::values(std::string_view name) const {
    Texts values;
    for (const Item& item : m_items) {
        if (!equalsIgnoringCase(item.name, name)) continue;
        for (const ByteVector& value : TagLib::ByteVectorList::split(item.value, ByteVector(1, '\0')))
            values.emplace_back(viewOf(value));
    }
    return values;
}

void APETag::setValues(std::string_view name, const Texts& values) {
    const auto item =
        std::ranges::find_if(m_items, [&](const Item& item) { return equalsIgnoringCase(item.name, name); });
    if (item == m_items.end()) return;
    if (values.empty())
        m_items.erase(item);
    else
        item->value = bytesOf(VQStringListJoin(values, std::string_view("\0", 1)));
}

// The name of a file, a zero byte and the picture.
std::vector<TagPicture> APETag::pictures() const {
    std::vector<TagPicture> pictures;
    for (const Item& item : m_items) {
        if (!asLowerCase(item.name).starts_with("cover art")) continue;
        TagPicture picture;
        // Without a zero byte find gives -1, so the whole value counts as the picture.
        picture.data = item.value.mid(unsigned(item.value.find('\0') + 1));
        picture.attributes.mimeType = VQImageMimeTypeOfData(viewOf(picture.data));
        picture.place = int(&item - m_items.data());
        if (!picture.attributes.mimeType.empty()) pictures.push_back(std::move(picture));
    }
    return pictures;
}

void APETag::storePicture(const TagPicture* old, const ByteVector& data,
                          const VQTagLibPropertyImageAttributes*) {
    if (!old) return;
    // The place is an index into the items as pictures() saw them, so none before it may be erased
    // in between.
    Item& item = m_items[std::size_t(old->place)];
    // The picture ends the value, so all before it stays: 1010 bytes with an old picture of 1000
    // keep their first 10.
    if (data.isEmpty())
        m_items.erase(m_items.begin() + old->place);
    else
        item.value = item.value.mid(0, item.value.size() - old->data.size()) + data;
}

ByteVector APETag::render(long, long) const {
    std::vector<ByteVector> parts;
    long size = footSize;
    for (const Item& item : m_items) {
        parts.push_back(number(item.value.size()) + number(item.flags) +
                        ByteVector(item.name.c_str(), unsigned(item.name.size()) + 1));
        parts.push_back(item.value);
        // An item named Title with 4 bytes adds 8 + 5 + 1 + 4 = 18, so it alone makes the size 50.
        // The head is not counted.
        size += long(parts.end()[-2].size() + item.value.size());
    }
    const auto end = [&](std::uint32_t flag) {
        return ByteVector("APETAGEX") + number(m_version) + number(std::uint32_t(size)) +
               number(std::uint32_t(m_items.size())) + number((m_hasHead ? hasHeadFlag : 0) | flag) +
               ByteVector(8, '\0');
    };
    if (m_hasHead) parts.insert(parts.begin(), end(isHeadFlag));
    parts.push_back(end(0));
    return joinBytes(parts);
}

} // namespace lorimel
