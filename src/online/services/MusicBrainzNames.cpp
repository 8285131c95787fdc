/*
 * Prepares names and titles for a MusicBrainz search and decides which credited artist in a reply
 * is the wanted one. On the way out, a name is first stripped to what is worth looking for, and
 * text is escaped so that the search syntax leaves it alone. On the way back, names are compared
 * fuzzily, with the name, sort name and aliases on an equal footing, and a matching id goes before
 * a matching name.
 */
#include "services/MusicBrainzNames.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

std::string VQMusicBrainzQueryName(std::string_view name, bool isArtist) {
    unsigned stripFlags = StringStripPunctuation;
    // Only titles lose the digits at their end, and not when they have nothing else: "1999" would
    // leave an empty search.
    if (!isArtist && !VQTextIsDigitsSpacesOrPunctuation(name)) stripFlags |= StringStripTrailingDigits;
    std::string query = VQStringMatchVariants(name, stripFlags);
    std::erase(query, '"');
    // "!!!" and "+/-" are nothing but punctuation.
    if (hasNoValue(query)) query = VQStringUnicodeNormalize(name);
    return std::string(trimBlanks(query));
}

std::string musicBrainzQueryText(std::string_view text) {
    constexpr std::string_view special = "+-&|!(){}[]^\"~*?:\\/";
    std::string escaped;
    std::size_t wordStart = 0;
    const auto endWord = [&](std::size_t end) {
        const std::string_view word = text.substr(wordStart, end - wordStart);
        // These three are operators only as whole words in capitals, so text is escaped word by
        // word: "AC/DC OR" becomes "AC\/DC \OR".
        if (word == "AND" || word == "OR" || word == "NOT") escaped += '\\';
        for (const char c : word) {
            if (special.find(c) != special.npos) escaped += '\\';
            escaped += c;
        }
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (!VQIsSpaceOrControl(text[i])) continue;
        endWord(i);
        escaped += ' ';
        wordStart = i + 1;
    }
    // The last word has no blank behind it that would have ended it in the loop.
    endWord(text.size());
    return escaped;
}

std::optional<std::string> VQMusicBrainzTitleWithoutBrackets(std::string_view title) {
    const std::size_t bracket = title.find_first_of("()[]");
    if (bracket == title.npos) return std::nullopt;
    const std::string_view rest = trimBlanks(title.substr(0, bracket));
    return rest.empty() ? std::nullopt : std::optional<std::string>(rest);
}

bool isCalled(const VQTagLibNetworkAlbum& artist, std::string_view name, unsigned matchFlags) {
    const auto fits = [&](const std::string& known) { return VQStringMatchFuzzy(known, name, matchFlags); };
    return fits(artist.name) || fits(artist.sortName) || std::ranges::any_of(artist.aliases, fits);
}

const VQTagLibNetworkAlbum* VQMusicBrainzCreditArtist(const MusicBrainzArtists& artists,
                                                      std::string_view wantedName,
                                                      std::string_view wantedId) {
    const auto first = [&](auto test) -> const VQTagLibNetworkAlbum* {
        const auto found = std::ranges::find_if(artists, test);
        return found == artists.end() ? nullptr : &*found;
    };
    const auto firstCalled = [&](unsigned matchFlags) {
        return first([&](const auto& artist) { return isCalled(artist, wantedName, matchFlags); });
    };
    // With nothing wanted, the first credit will do. The result points into `artists` and lives no
    // longer than that.
    if (wantedName.empty() && wantedId.empty()) return artists.empty() ? nullptr : &artists.front();
    if (!wantedId.empty())
        if (const auto* artist = first([&](const auto& each) { return each.idEquals(wantedId); }))
            return artist;
    if (wantedName.empty()) return nullptr;
    if (const auto* artist = firstCalled(StringMatchSame)) return artist;
    // Once an id was given and not found, the name has to match strictly; a merely related name
    // counts only without an id.
    return wantedId.empty() ? firstCalled(StringMatchRelated) : nullptr;
}

} // namespace lorimel
