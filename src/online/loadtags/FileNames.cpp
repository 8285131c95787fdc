/*
 * Joins a song's values, asked for by key through a callback, into one file name. The flags choose
 * the parts, but their order is fixed: track number, the texts in the order of their table, then
 * the year. Characters are replaced, trimmed, lowercased and cut only once the whole name stands,
 * so these steps also cover the separators.
 */
#include "loadtags/FileNames.h"

#include <algorithm>

#include "files/FileRename.h"
#include "loadtags/PathTags.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

// The order of the rows is the order in the file name. The keys also serve to find out whether the
// old name begins with one of these texts.
constexpr std::pair<FileNameFlags, std::string_view> texts[] = {{FileNameAlbumArtist, "albumArtist"},
                                                                {FileNameArtist, "artist"},
                                                                {FileNameAlbum, "album"},
                                                                {FileNameTitle, "title"}};

// "1 song" could be a title, but this one has another.
int numberInFront(const std::string& name) {
    // "7 Song" and "7_Song" give 7 right here; "12 Song" has no blank in second place and goes to
    // the path parser.
    const bool isOneDigit = name.size() > 1 && isDigitByte(name[0]) && (name[1] == ' ' || name[1] == '_');
    return isOneDigit ? name[0] - '0'
                      : numberOf(VQTagLibImportTagsFromName(name, ImportPathNumbers), "trackNumber");
}

// Without a tag it is the one in front of the old name, so that an album keeps its order.
int trackNumber(const std::function<std::string(std::string_view key)>& value) {
    const std::string tag = value("trackNumber"), oldName = value("filename");
    if (!tag.empty()) return VQToken(tag).number;
    // An old name "99 Luftballons" with that same title must not lend its 99 as a track number.
    const bool belongsToText = std::ranges::any_of(texts, [&](const auto& text) {
        const std::string name = value(text.second);
        return !name.empty() && startsIgnoringCase(oldName, name);
    });
    return belongsToText ? 0 : numberInFront(oldName);
}

} // namespace

std::string VQFileNameFromTags(const std::function<std::string(std::string_view key)>& value,
                               unsigned flags) {
    constexpr std::size_t longestName = 240; // bytes; file systems hold 255 with the extension
    // The old name may be the only title that there is.
    if (flags & FileNameTitle && trimBlanks(value("title")).empty()) return {};
    const std::string_view separator = flags & FileNameDashes ? " - " : " ";
    std::string name;
    const auto append = [&](std::string_view part) {
        if (part.empty()) return;
        if (!name.empty()) name += separator;
        name += part;
    };

    // A number of 0 or less adds nothing, not even a separator; 7 becomes "07" and 12 stays "12".
    if (flags & FileNameTrackNumber)
        if (const int number = trackNumber(value); number > 0)
            append((number < 10 ? "0" : "") + std::to_string(number));
    for (const auto& [flag, key] : texts)
        if (flags & flag) append(trimBlanks(value(key)));
    const std::string year(flags & FileNameYear ? trimBlanks(value("year")) : "");
    // The year never gets the dashes: "Title (1999)", with underscores "Title_1999", and a bare
    // "1999" when no other part came before it.
    if (!year.empty()) {
        const bool hasBrackets = !name.empty() && !(flags & FileNameUnderscores);
        if (!name.empty()) name += ' ';
        if (hasBrackets) name += '(';
        name += year;
        if (hasBrackets) name += ')';
    }

    name = VQTextTrim(VQFileNameReplaceUnsafe(name));
    // Comes after the trimming, or blanks at the ends would turn into underscores and stay.
    if (flags & FileNameUnderscores) name = VQStrReplaceChar(name, ' ', '_');
    if (flags & FileNameLowercase) name = VQTextLowercase(name);
    return VQStrCopyUTF8(name, longestName + 1);
}

} // namespace lorimel
