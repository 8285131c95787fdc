#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// The genre names the program knows.
std::span<const std::string_view> VQGenreTableDiscogsGenres();
std::span<const std::string_view> VQGenreTableDiscogsStyles();
std::span<const std::string_view> VQGenreTableMusicBrainzGenres();
std::span<const std::string_view> VQGenreTableID3v1Genres();

// Which tables know a word. The larger the number, the more general the genre.
enum VQGenreClassFlags : unsigned {
    kVQGenreClassDiscogsStyle = 0x0001,
    kVQGenreClassMusicBrainzGenre = 0x0010,
    kVQGenreClassID3v1Genre = 0x0100,
    kVQGenreClassDiscogsGenre = 0x1000,
};
struct GenreClass {
    unsigned flags = 0;
    std::string_view name; // as the tables write it; empty when none knows the word
};
GenreClass VQGenreClassify(std::string_view word);

// "Drum & Bass" for "drum n bass"; empty when the word is no other name of a genre.
std::string_view VQGenreResolveAlias(std::string_view word);

// The main genre that a style or tag belongs to; empty for a main genre itself and for unknown words.
std::string_view VQGenreFromStyle(std::string_view word);

enum VQGenreNormalizeFlags : unsigned {
    kVQGenreNormalizeClassifiedOnly = 1,     // leave out words that no table knows
    kVQGenreNormalizeFallbackAll = 2,        // unless nothing else is there
    kVQGenreNormalizeAddMainGenre = 4,       // add the main genre of a style when the list has none
    kVQGenreNormalizeAddMainGenreAlways = 8, // with the one above: also when the list has one
};
// Each genre once, as the tables write it, the most general first.
std::vector<std::string> VQGenreNormalize(const std::vector<std::string>& words, unsigned normalizeFlags);

// For completion while the user types, in alphabetical order.
std::vector<std::string_view> VQGenreFindByPrefix(std::string_view prefix);
std::vector<std::string_view> VQGenreAllNames();

} // namespace lorimel
