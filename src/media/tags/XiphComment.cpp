/*
 * Turns the bytes of a Vorbis comment into a vendor text and a flat list of entries, and back
 * again. Text fields and pictures share that one list: values() and setValues() pick entries by
 * name, while pictures() decodes the picture entries and marks each result with its index.
 * storePicture() uses that index to find the entry again, so it needs a picture that was read
 * since the list last changed.
 */
#include "tags/XiphComment.h"

#include <algorithm>

#include "tags/FLACPicture.h"
#include "tags/TagFormats.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr char pictureName[] = "METADATA_BLOCK_PICTURE", oldPictureName[] = "COVERART";

std::string_view nameOf(std::string_view entry) {
    return entry.substr(0, entry.find('='));
}

// The size is compared first because the character behind the name is looked at next. "TITLE="
// matches and has an empty value; "TITLES=x" does not match "TITLE".
bool isNamed(std::string_view entry, std::string_view name) {
    return entry.size() > name.size() && entry[name.size()] == '=' &&
           equalsIgnoringCase(entry.substr(0, name.size()), name);
}

} // namespace

XiphComment::XiphComment(const ByteVector& data) : FieldTag(&TagField::vorbis) {
    unsigned position = 0;
    const auto readNumber = [&]() -> unsigned {
        // With fewer than four bytes left the number is 0 and position stays put. So position
        // never passes the end, and the subtraction in readString cannot wrap around.
        if (position + 4 > data.size()) return 0;
        position += 4;
        return data.toUInt(position - 4, false);
    };
    const auto readString = [&]() -> std::string {
        const unsigned wanted = readNumber(), length = std::min(wanted, data.size() - position);
        position += length;
        return {data.data() + (position - length), length};
    };
    m_vendor = readString();
    // The count comes from the data and may be too large, so the loop also ends once no further
    // length fits.
    for (unsigned count = readNumber(); count > 0 && position + 4 <= data.size(); --count)
        m_entries.push_back(readString());
}

ByteVector XiphComment::render(long, long) const {
    ByteVector data;
    const auto append = [&](const std::string& text) {
        data.append(ByteVector::fromUInt(unsigned(text.size()), false));
        data.append(ByteVector(text.data(), unsigned(text.size())));
    };
    append(m_vendor);
    data.append(ByteVector::fromUInt(unsigned(m_entries.size()), false));
    for (const std::string& entry : m_entries) append(entry);
    return data;
}

std::vector<std::string> XiphComment::values(std::string_view name) const {
    std::vector<std::string> values;
    for (const std::string& entry : m_entries)
        if (isNamed(entry, name)) values.push_back(entry.substr(name.size() + 1));
    return values;
}

void XiphComment::setValues(std::string_view name, const std::vector<std::string>& values) {
    const auto isOld = [&](const std::string& entry) { return isNamed(entry, name); };
    const auto first = std::find_if(m_entries.begin(), m_entries.end(), isOld);
    // Copied before anything is erased. With "Title=a", "ARTIST=b", "TITLE=c" and the new value
    // "d" for "title", the list becomes "Title=d", "ARTIST=b".
    const std::string start(first == m_entries.end() ? name : nameOf(*first)); // in its letter case
    std::vector<std::string> entries;
    for (const std::string& value : values) entries.push_back(start + '=' + value);
    // An index, since erasing invalidates the iterator. Without an old entry it is the end of the
    // list, so new values are appended.
    const auto position = first - m_entries.begin();
    m_entries.erase(std::remove_if(first, m_entries.end(), isOld), m_entries.end());
    m_entries.insert(m_entries.begin() + position, entries.begin(), entries.end());
}

std::uint32_t XiphComment::format() const {
    return TagFormat_Vorbis;
}

// Pictures in Base64: whole blocks of a FLAC file, and bare ones of older programs.
std::vector<TagPicture> XiphComment::pictures() const {
    std::vector<TagPicture> pictures;
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        const bool isBlock = isNamed(m_entries[i], pictureName);
        if (!isBlock && !isNamed(m_entries[i], oldPictureName)) continue;
        const std::string_view value = std::string_view(m_entries[i]).substr(m_entries[i].find('=') + 1);
        const ByteVector bytes = ByteVector::fromBase64(ByteVector(value.data(), unsigned(value.size())));
        FLACPicture found;
        if (isBlock)
            found = FLACPicture::parse(bytes).value_or(found);
        else
            found.replace(bytes, nullptr);
        found.picture.place = int(i);
        if (found.canBeShown()) pictures.push_back(std::move(found.picture));
    }
    return pictures;
}

void XiphComment::storePicture(const TagPicture* old, const ByteVector& data,
                               const VQTagLibPropertyImageAttributes* attributes) {
    if (!old) return;
    std::string& entry = m_entries[std::size_t(old->place)];
    if (data.isEmpty()) {
        // Later entries move down by one, which outdates the places of pictures read before.
        m_entries.erase(m_entries.begin() + old->place);
        return;
    }
    FLACPicture picture = {.picture = *old};
    picture.replace(data, attributes);
    // The entry keeps its form: a named block gets a whole rendered block, the older kind only the
    // picture's bytes, since pictures() decodes by the name.
    const ByteVector text = (isNamed(entry, pictureName) ? picture.render() : data).toBase64();
    entry.resize(entry.find('=') + 1);
    entry.append(text.data(), text.size());
}

} // namespace lorimel
