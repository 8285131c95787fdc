/*
 * Sorts extensions into media, image, text and other by looking them up in constant sorted tables.
 * Each lookup first brings the extension into the form of the table keys with tableKey, then
 * searches by halves. VQIsFileExtension adds stricter checks of the text before it asks the same
 * four tables.
 */
#include "filetypes/FileTypes.h"

#include <algorithm>

#include "filetypes/FileTypeTables.h"
#include "text/Characters.h"

namespace lorimel {

// The searches below rely on this order; a row out of place could be missed without any error.
static_assert(std::ranges::is_sorted(mediaFormats, {}, &MediaFormat::extension));
static_assert(std::ranges::is_sorted(imageExtensions));
static_assert(std::ranges::is_sorted(textExtensions));
static_assert(std::ranges::is_sorted(otherExtensions));

namespace {

std::string tableKey(std::string_view extension) {
    // For a text of dots alone, find_first_not_of gives npos, and the minimum turns that into the
    // whole length. "..MP3" becomes "mp3", and ".." becomes empty.
    extension.remove_prefix(std::min(extension.find_first_not_of('.'), extension.size()));
    return asLowerCase(extension);
}

const MediaFormat* findMediaFormat(std::string_view extension) {
    const std::string key = tableKey(extension);
    const auto row = std::ranges::lower_bound(mediaFormats, key, {}, &MediaFormat::extension);
    // lower_bound gives the first row not less than the key, which may be a different extension or
    // the end, so equality is still to be checked.
    return row != std::end(mediaFormats) && row->extension == key ? row : nullptr;
}

} // namespace

bool VQFileTypeIsMedia(std::string_view extension) {
    return findMediaFormat(extension) != nullptr;
}

bool VQFileTypeIsImage(std::string_view extension) {
    return std::ranges::binary_search(imageExtensions, tableKey(extension));
}

bool VQFileTypeIsText(std::string_view extension) {
    return std::ranges::binary_search(textExtensions, tableKey(extension));
}

bool VQFileTypeIsOther(std::string_view extension) {
    return std::ranges::binary_search(otherExtensions, tableKey(extension));
}

bool VQIsFileExtension(std::string_view text) {
    constexpr std::size_t longest = 5;
    if (text.starts_with('.')) text.remove_prefix(1);
    const auto isLetterOrDigit = [](char c) { return isLetterByte(c) || isDigitByte(c); };
    if (text.size() > longest || !std::ranges::all_of(text, isLetterOrDigit)) return false;
    // A single letter is more often part of a name than the extension of a source text.
    return VQFileTypeIsMedia(text) ||
           (text.size() > 1 &&
            (VQFileTypeIsImage(text) || VQFileTypeIsText(text) || VQFileTypeIsOther(text)));
}

std::string VQFileTypeDescription(std::string_view format) {
    const MediaFormat* row = findMediaFormat(format);
    return row ? std::string(row->description) : std::string();
}

} // namespace lorimel
