/*
 * Carries values between TagLib's strings and UTF-8 and gives the value of each key its stored
 * form. Text on its way into a generic tag passes through VQTagValueNormalize first, while
 * VQTagValueIsSame compares by a coarser form, so that a fuller stored value can count as
 * unchanged. The remaining functions turn ratings into stars and back, and edit flat lists in
 * which roles and persons alternate. Nothing here keeps state between calls.
 */
#include "tags/TagLibText.h"

#include <QString>
#include <algorithm>

#include "tags/TagDates.h"
#include "tags/TagText.h"

using TagLib::String;
using TagLib::StringList;

namespace {

// An empty text is blank too, and so are tabs and control characters.
bool isBlank(const String& text) {
    return std::all_of(text.begin(), text.end(), [](wchar_t c) { return c <= 32; });
}

std::string normalizeYear(const std::string& text) {
    const std::int64_t year = VQIntParse(text);
    if (year > 9999) return VQIntFormat(year % 10000);
    // A text that starts with a usable number is kept whole, so "2019-05-01" retains its month and
    // day; "unknown" parses as 0 and becomes empty.
    return year > 0 ? text : std::string();
}

// What the record of a song keeps of a value: "2019" of "2019-05-01", "3" of "03".
std::string recordText(VQTagKey key, const String& value) {
    const std::string text = VQTagLibStringToStdString(value);
    switch (key) {
        case VQTagKey_Year:
        case VQTagKey_Rating:
        case VQTagKey_PlayCounter:
        case VQTagKey_IsCompilation:
        case VQTagKey_IsPodcast:
        case VQTagKey_IsClassical:
        case VQTagKey_Advisory:
            // Formatting the parsed number drops what follows it and makes "0" equal to an empty
            // value.
            return VQIntFormat(VQIntParse(text));
        case VQTagKey_Track:
        case VQTagKey_Disc:
        case VQTagKey_MovementNumber:
            return VQIntPairFormat(VQIntPairParse(text));
        default:
            return text;
    }
}

// Steps over whole pairs, so that a person whose name equals a role is not taken for one. The
// inner check keeps the iterator from passing the end of a list with an odd count.
template <typename People>
auto findRole(People& people, const String& role) {
    const String name = role.upper();
    auto it = people.begin();
    while (it != people.end() && it->upper() != name)
        if (++it != people.end()) ++it;
    return it;
}

} // namespace

std::string VQTagLibStringToStdString(const String& text) {
    if (text.isEmpty()) return {};
    std::string utf8 = text.to8Bit(true);
    // TagLib gives up on half characters.
    if (utf8.empty()) utf8 = QString::fromWCharArray(text.toCWString()).toStdString();
    return utf8;
}

String VQTagLibStringFromUTF8(std::string_view text) {
    return String(std::string(text), String::UTF8);
}

StringList VQTagLibStringSplit(const String& text) {
    StringList values;
    for (const std::string& value : VQStringTokenize(VQTagLibStringToStdString(text)))
        values.append(VQTagLibStringFromUTF8(value));
    return values;
}

String VQTagLibStringListJoin(const StringList& values) {
    String text;
    for (const String& value : values) {
        // "A", "" and "B" give "A; B", without a doubled separator.
        if (value.isEmpty()) continue;
        if (!text.isEmpty()) text += "; ";
        text += value;
    }
    return text;
}

String VQTagValueNormalize(const String& value, VQTagKey key) {
    // Blanks alone count as no value for every key, titles included. Other free text comes back
    // unchanged, with any blanks around it.
    if (isBlank(value)) return {};
    const std::string text = VQTagLibStringToStdString(value);
    switch (key) {
        case VQTagKey_Year:
            return normalizeYear(text);
        case VQTagKey_Track:
        case VQTagKey_Disc:
        case VQTagKey_MovementNumber:
            return VQIntPairFormat(VQIntPairParse(text));
        case VQTagKey_Tempo:
            return VQDoubleFormat(VQDoubleParse(text));
        case VQTagKey_Rating:
        case VQTagKey_PlayCounter:
            return VQIntFormat(VQIntParse(text));
        case VQTagKey_IsCompilation:
        case VQTagKey_IsPodcast:
        case VQTagKey_IsClassical:
            // A flag that is off is stored as no value: "0" and "yes" both parse as 0 and become
            // empty.
            return VQIntParse(text) != 0 ? "1" : "";
        case VQTagKey_ReleaseDate:
            return VQDateNormalize(text);
        case VQTagKey_Advisory:
            return VQIntFormat(std::min<std::int64_t>(VQIntParse(text), 2));
        default:
            return value;
    }
}

bool VQTagValueIsSame(const String& a, const String& b, VQTagKey key) {
    return recordText(key, a) == recordText(key, b);
}

String VQGenericTagRead(const TagLib::Tag& tag, VQTagKey key) {
    switch (key) {
        case VQTagKey_Title:
            return tag.title();
        case VQTagKey_Artist:
            return tag.artist();
        case VQTagKey_Album:
            return tag.album();
        case VQTagKey_Genre:
            return tag.genre();
        case VQTagKey_Year:
            // TagLib answers 0 for a missing year, which VQIntFormat turns into an empty text.
            return VQIntFormat(tag.year());
        case VQTagKey_Comment:
            return tag.comment();
        case VQTagKey_Track:
            return VQIntFormat(tag.track());
        default:
            return {};
    }
}

void VQGenericTagWrite(TagLib::Tag& tag, VQTagKey key, const String& text) {
    const String value = VQTagValueNormalize(text, key);
    switch (key) {
        case VQTagKey_Title:
            return tag.setTitle(value);
        case VQTagKey_Artist:
            return tag.setArtist(value);
        case VQTagKey_Album:
            return tag.setAlbum(value);
        case VQTagKey_Genre:
            return tag.setGenre(value);
        case VQTagKey_Year:
            // toInt reads the leading digits, 2019 of "2019-05-01"; an empty value gives 0, which
            // clears the year.
            return tag.setYear(value.toInt());
        case VQTagKey_Comment:
            return tag.setComment(value);
        case VQTagKey_Track:
            return tag.setTrack(value.toInt());
        default:
            return;
    }
}

int VQRatingToStars(int rating, int scale) {
    // Part stars are cut off: 70 on a scale of 100 is 70 / 20 = 3.5, hence 3 stars. The scale must
    // be above 0.
    return std::clamp(int(rating / (float(scale) / 5)), 0, 5);
}

int VQRatingFromStars(int stars, int scale) {
    // Multiplying first keeps precision: 3 stars on a scale of 255 are 765 / 5 = 153.
    // VQRatingToStars gives the same stars back when the scale is a multiple of 5.
    return std::clamp(stars, 0, 5) * scale / 5;
}

String VQStringListPairGet(const StringList& people, const String& role) {
    const auto it = findRole(people, role);
    return it != people.end() && std::next(it) != people.end() ? *std::next(it) : String();
}

void VQStringListPairSet(StringList& people, const String& role, const String& person) {
    const auto it = findRole(people, role);
    if (it == people.end()) people.append(role);
    // Appending to a list leaves its end iterator valid, so `it` still equals end() after a new
    // role was added and the person lands right behind it. A role that stood last without a person
    // is completed in the same way.
    if (it == people.end() || std::next(it) == people.end())
        people.append(person);
    else
        *std::next(it) = person;
}

bool VQStringListPairRemove(StringList& people, const String& role) {
    bool removed = false;
    // Searches from the start again because the erased positions are no longer valid. Repeated
    // entries of a role go as well, each with its person.
    for (auto it = findRole(people, role); it != people.end(); it = findRole(people, role)) {
        it = people.erase(it);
        if (it != people.end()) people.erase(it);
        removed = true;
    }
    return removed;
}
