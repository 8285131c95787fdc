/*
 * Takes song facts out of free text: trimmed strings, tag pairs, a year, a track number, and the
 * joined names of a credit. The parsing is left to the functions of PathReading and PathTags; the
 * code here picks from their results and puts them into the shape that callers want.
 */
#include "agreed/SongNames.h"

#include "loadtags/PathReading.h"
#include "loadtags/PathTags.h"
#include "matching/TextCleanup.h"

namespace lorimel {

std::string VQTextTrimSeparators(std::string_view text) {
    constexpr std::string_view separators = "-=,.()/% ";
    const std::size_t start = text.find_first_not_of(separators);
    if (start == text.npos) return {};
    text.remove_prefix(start);
    // A single character keeps what follows it.
    const std::size_t last = text.find_last_not_of(separators);
    // After the cut above, the text starts with a character that is no separator, so last is a
    // valid index. "A -" gives last 0 and stays as it is, whereas "Ann -" is cut to "Ann".
    return last == 0 || last + 1 == text.size() ? std::string(text) : VQTextTrim(text.substr(0, last + 1));
}

std::vector<std::pair<std::string, std::string>> VQTagLibImportTagListFromName(std::string_view name) {
    constexpr std::pair<const char*, const char*> fields[] = {{"title", "TITLE"},
                                                              {"album", "ALBUM"},
                                                              {"artist", "ARTIST"},
                                                              {"albumArtist", "ALBUMARTIST"},
                                                              {"year", "YEAR"}};
    const TagDictionary tags = VQTagLibImportTagsFromName(name);
    std::vector<std::pair<std::string, std::string>> list;
    // The dictionary must hold all five keys, with an empty value where the name tells nothing,
    // because the result of find is dereferenced directly. Empty values are left out, and the
    // pairs keep the order of fields.
    for (const auto& [key, field] : fields)
        if (const std::string& value = tags.find(key)->second; !value.empty())
            list.emplace_back(field, VQTextStripLeadingNumber(value));
    return list;
}

int VQTagLibImportYearFromNames(const PathNames& names) {
    return readNames(names).year;
}

int VQTagLibImportNumberFromPart(const std::string& fileName, const std::string& folderName) {
    return readNames({.file = fileName, .folders = {folderName}}).track;
}

std::string VQMusicBrainzJoinCreditNames(const MusicBrainzArtists& artists) {
    constexpr int mostNames = 2;
    std::string names;
    int count = 0;
    // The count grows by what VQMusicBrainzAppendName returns, so a name for which it returns 0
    // uses up neither of the two places.
    for (const VQTagLibNetworkAlbum& artist : artists)
        if (count < mostNames && isSomebody(artist)) count += VQMusicBrainzAppendName(names, artist.name);
    return names;
}

} // namespace lorimel
