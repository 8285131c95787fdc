/*
 * Sifts names and tag words that say something from those that do not. The list of tags is built
 * by splitting and smoothing the words and passing each piece through the same test that artist
 * names get.
 */
#include "services/TagWords.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/WordList.h"

namespace lorimel {

bool VQArtistNameIsUsable(std::string_view name) {
    constexpr std::string_view useless[] = {"<unknown>", "albums i own", "bogus artist"};
    const auto isName = [name](std::string_view word) { return equalsIgnoringCase(name, word); };
    const auto isDigitOrBlank = [](char c) { return isDigitByte(c) || VQIsSpaceOrControl(c); };
    // An empty name fails too, since all_of is true for no characters.
    return std::ranges::none_of(useless, isName) && !std::ranges::all_of(name, isDigitOrBlank) &&
           !VQStringIsPlaceholderName(name);
}

std::vector<std::string> VQTagLibNetworkLastFMAlbumTags(const std::vector<std::string>& words) {
    std::vector<std::string> kept;
    const auto separatorLength = [](std::string_view rest) -> std::size_t { return rest[0] == ';'; };
    for (std::string word : words) {
        constexpr std::string_view blanks = "-/\\_";
        // Turns "hip-hop" and "hip_hop" into the same words before they are compared.
        std::ranges::replace_if(
            word, [&](char c) { return blanks.find(c) != blanks.npos; }, ' ');
        VQTokenizeT(std::string_view(word), kVQTokenizeSkipEmpty, separatorLength,
                    [&](std::string_view part) {
                        const std::string tag = VQStringCollapseSpaces(part);
                        // Compared with all tags kept so far, so the first spelling stays and
                        // later ones that match it are dropped.
                        const auto isSame = [&](const std::string& other) {
                            return VQStringMatchFuzzy(tag, other, StringMatchSame);
                        };
                        if (VQArtistNameIsUsable(tag) && std::ranges::none_of(kept, isSame))
                            kept.push_back(tag);
                    });
    }
    return kept;
}

} // namespace lorimel
