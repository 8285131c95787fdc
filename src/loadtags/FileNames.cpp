/*
 * Joins the chosen values of a record in a fixed order, track number first and year last, then
 * cleans, cases and cuts the whole name.
 */
#include "loadtags/FileNames.h"

#include <algorithm>

#include "core/Characters.h"
#include "core/FileRename.h"
#include "core/TextEncoding.h"
#include "core/WordList.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"

std::string VQFileNameFromTags(const std::function<std::string(std::string_view key)>& value,
                               unsigned flags) {
    constexpr std::size_t longestName = 240; // bytes; file systems hold 255 with the extension
    constexpr std::pair<VQFileNameFlags, std::string_view> texts[] = {{kVQFileNameAlbumArtist, "albumArtist"},
                                                                      {kVQFileNameArtist, "artist"},
                                                                      {kVQFileNameAlbum, "album"},
                                                                      {kVQFileNameTitle, "title"}};
    const std::string_view separator = flags & kVQFileNameDashes ? " - " : " ";
    std::string name;
    // Skipping empty parts here keeps a missing artist from leaving two separators in a row.
    const auto append = [&](std::string_view part) {
        if (part.empty()) return;
        if (!name.empty()) name += separator;
        name += part;
    };

    // Zero or less adds nothing; 7 becomes "07", 12 stays "12".
    if (flags & kVQFileNameTrackNumber)
        if (const int number = VQToken(value("trackNumber")).number; number > 0)
            append((number < 10 ? "0" : "") + std::to_string(number));
    for (const auto& [flag, key] : texts)
        if (flags & flag) append(VQStrTrim(value(key)));
    // The year follows a space even with dashes: "Title (1999)", "Title_1999" with underscores,
    // and a bare "1999" when it is alone.
    const std::string year(flags & kVQFileNameYear ? VQStrTrim(value("year")) : "");
    if (!year.empty()) {
        const bool hasBrackets = !name.empty() && !(flags & kVQFileNameUnderscores);
        if (!name.empty()) name += ' ';
        if (hasBrackets) name += '(';
        name += year;
        if (hasBrackets) name += ')';
    }

    // Trimming has to come before the underscores, which would turn outer spaces into characters
    // that stay. The cut is last because lowercasing can change the length in bytes.
    name = VQTextTrim(VQFileNameReplaceUnsafe(name));
    if (flags & kVQFileNameUnderscores) name = VQStrReplaceChar(name, ' ', '_');
    if (flags & kVQFileNameLowercase) name = VQTextLowercase(name);
    return VQStrCopyUTF8(name, longestName + 1);
}
