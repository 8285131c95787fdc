/*
 * Reads and changes the fields of an ID3v1 tag directly in its 128 bytes, which are empty while
 * there is no tag. Texts lie at fixed positions as Latin-1, the genre is one byte, and the track
 * number shares room with the comment. canHold tells beforehand whether a value would survive
 * unchanged, since store cuts or drops what does not fit.
 */
#include "tags/ID3v1Tag.h"

#include <id3v1genres.h>

#include <QString>
#include <algorithm>

#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr unsigned trackAt = 126, genreAt = 127;
constexpr unsigned char noGenre = 255;

constexpr ID3v1Tag::Field fields[] = {
    {VQTagKey_Title, 3, 30}, {VQTagKey_Artist, 33, 30},  {VQTagKey_Album, 63, 30},
    {VQTagKey_Year, 93, 4},  {VQTagKey_Comment, 97, 28},
};

const ID3v1Tag::Field* findField(VQTagKey key) {
    const auto* field = std::ranges::find(fields, key, &ID3v1Tag::Field::key);
    return field == std::end(fields) ? nullptr : field;
}

int genreNumber(const std::string& name) {
    return TagLib::ID3v1::genreIndex(TagLib::String(name, TagLib::String::UTF8));
}

} // namespace

// A comment without a track number may use its place.
unsigned ID3v1Tag::widthOf(const Field& field) const {
    // The comment starts at 97: with 28 bytes it ends before the zero at 125 and the number at
    // 126, with 30 it reaches up to the genre at 127.
    return field.width + (field.key == VQTagKey_Comment && !hasTrackNumber() ? 2 : 0);
}

std::uint32_t ID3v1Tag::format() const {
    return TagFormat_ID3v1;
}

int ID3v1Tag::fieldCount() const {
    int count = 0;
    for (std::uint32_t key = VQTagKey_Title; key <= VQTagKey_Track; ++key)
        count += !read(VQTagKey(key)).empty();
    return count;
}

std::string ID3v1Tag::read(VQTagKey key) const {
    if (m_bytes.isEmpty()) return {};
    if (key == VQTagKey_Track)
        return hasTrackNumber() ? VQIntFormat(static_cast<unsigned char>(m_bytes[trackAt])) : "";
    if (key == VQTagKey_Genre)
        return TagLib::ID3v1::genre(static_cast<unsigned char>(m_bytes[genreAt])).to8Bit(true);
    const Field* field = findField(key);
    if (!field) return {};
    const std::string text(trimBlanks(decodeTagText({m_bytes.data() + field->position, widthOf(*field)})));
    return key == VQTagKey_Year ? VQIntFormat(parseInt(text)) : text;
}

bool ID3v1Tag::canHold(VQTagKey key, const std::string& value) const {
    if (value.empty()) return true;
    // The text must come back unchanged, so 07 is not held although its number fits.
    if (key == VQTagKey_Track)
        return hasRoomForTrack() && parseInt(value) <= 255 && value == VQIntFormat(parseInt(value));
    if (key == VQTagKey_Genre) return genreNumber(value) != noGenre;
    const Field* field = findField(key);
    const auto latin1 = tagTextToLatin1(value);
    return field && latin1 && latin1->size() <= widthOf(*field) && decodeTagText(*latin1) == value;
}

void ID3v1Tag::store(VQTagKey key, const std::string& value) {
    // 3 + 124 + 1 bytes make 128, and the last one, at 127, is the genre, set to none.
    if (m_bytes.isEmpty()) m_bytes = ByteVector("TAG") + ByteVector(124, '\0') + ByteVector(1, char(noGenre));
    if (key == VQTagKey_Genre) {
        m_bytes[genreAt] = char(genreNumber(value));
        return;
    }
    if (key == VQTagKey_Track) {
        if (!hasRoomForTrack()) return;
        const std::int64_t number = parseInt(value);
        // The zero before the number marks it as a track and ends the comment.
        m_bytes[trackAt - 1] = 0;
        m_bytes[trackAt] = char(number <= 255 ? number : 0);
        return;
    }
    const Field* field = findField(key);
    if (!field) return;
    // It knows accents only as parts of their letters.
    const QString composed = QString::fromStdString(value).normalized(QString::NormalizationForm_C);
    // Text beyond Latin-1 becomes empty. The resize cuts a title of 35 bytes to 30 and fills a
    // shorter one with zeros, which also wipes what stood there before.
    std::string text = tagTextToLatin1(composed.toStdString()).value_or(std::string());
    text.resize(widthOf(*field), '\0');
    std::copy(text.begin(), text.end(), m_bytes.begin() + field->position);
}

} // namespace lorimel
