#include "agreed/SongNames.h"

#include "matching/TextCleanup.h"

namespace lorimel {

std::string VQTextTrimSeparators(std::string_view text) {
    constexpr std::string_view separators = "-=,.()/% ";
    const std::size_t start = text.find_first_not_of(separators);
    if (start == text.npos) return {};
    text.remove_prefix(start);
    // A single character keeps what follows it.
    const std::size_t last = text.find_last_not_of(separators);
    return last == 0 || last + 1 == text.size() ? std::string(text) : VQTextTrim(text.substr(0, last + 1));
}

std::string VQMusicBrainzJoinCreditNames(const MusicBrainzArtists& artists) {
    constexpr int mostNames = 2;
    std::string names;
    int count = 0;
    for (const VQTagLibNetworkAlbum& artist : artists)
        if (count < mostNames && isSomebody(artist)) count += VQMusicBrainzAppendName(names, artist.name);
    return names;
}

} // namespace lorimel
