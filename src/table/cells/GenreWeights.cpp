/*
 * Turns the genre texts of a selection into a share for each genre, and chosen genres back into
 * one text. Each value is cut into parts, which are brought to one spelling and counted once per
 * value; the counts are then divided by the number of values that hold a genre. The keys are in
 * lower case, so a lookup lowers its argument, and lists made from the keys are normalized again.
 */
#include "cells/GenreWeights.h"

#include <algorithm>

#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

bool saysNothing(const std::string& part) {
    // An empty part says nothing either, as `all_of` is true for no characters.
    return part == "-" || std::ranges::all_of(part, VQIsSpaceOrControl);
}

// As the program writes it, whatever its spelling.
std::string nameOf(const std::string& genre) {
    const std::vector<std::string> names = VQGenreNormalize({genre}, kVQGenreNormalizeFallbackAll);
    return names.empty() ? genre : names.front();
}

// A comma that belongs to no name, such as those of "Folk, World, & Country".
std::size_t endOfFirstGenre(std::string_view list) {
    const std::size_t first = std::min(list.find(','), list.size());
    // Tries the longest beginning first and cuts off one comma after another. In "Folk, World, &
    // Country, Rock" the whole is no name, but the text before the comma at 22 is, so 22 is
    // returned and not 4.
    for (std::size_t end = list.size(); end != list.npos && end > first; end = list.rfind(',', end - 1))
        if (equalsIgnoringCase(VQGenreClassify(list.substr(0, end)).name, list.substr(0, end))) return end;
    return first;
}

std::vector<std::string> splitAtCommas(std::string_view list) {
    std::vector<std::string> parts;
    while (!list.empty()) {
        const std::size_t end = endOfFirstGenre(list);
        parts.emplace_back(trimBlanks(list.substr(0, end)));
        // Steps over the comma. Without one `end` is the size, and `min` keeps `substr` from
        // throwing.
        list = trimBlanks(list.substr(std::min(end + 1, list.size())));
    }
    return parts;
}

std::vector<std::string> genresIn(const std::string& value) {
    // A single comma is no sign of a list: "Rock, Pop" is not split here, "Rock, Pop, Jazz" is.
    const bool listsWithCommas = std::ranges::count(value, ',') > 1;
    std::vector<std::string> genres;
    for (const std::string& text : VQStringTokenize(value))
        for (const std::string& part : listsWithCommas ? splitAtCommas(text) : std::vector{text}) {
            const std::string genre = nameOf(part);
            const auto isSame = [&](const std::string& other) { return VQStringMatchFuzzy(other, genre, 0); };
            if (!saysNothing(part) && std::ranges::none_of(genres, isSame)) genres.push_back(genre);
        }
    return genres;
}

} // namespace

GenreWeights VQGenreWeightsCompose(const QStringList& values) {
    GenreWeights weights;
    int count = 0;
    for (const QString& value : values) {
        const std::vector<std::string> genres = genresIn(value.toStdString());
        if (!genres.empty()) ++count;
        for (const std::string& genre : genres) ++weights[asLowerCase(genre)];
    }
    // For "Rock; Jazz", "Rock" and an empty value the count is 2: rock gets 1, jazz 0.5. With a
    // count of 0 the map is empty, and nothing is divided.
    for (auto& [genre, weight] : weights) weight /= count;
    return weights;
}

double VQGenreWeightGet(const GenreWeights& weights, const std::string& genre) {
    const auto found = weights.find(asLowerCase(genre));
    return found == weights.end() ? 0 : found->second;
}

std::vector<std::string> VQGenreListFromWeights(const GenreWeights& weights) {
    std::vector<std::string> genres;
    for (const auto& [genre, weight] : weights) genres.push_back(genre);
    // A main genre that is added here may have no weight of its own; VQGenreWeightGet then gives
    // 0.
    return VQGenreNormalize(genres, kVQGenreNormalizeFallbackAll | kVQGenreNormalizeAddMainGenre |
                                        kVQGenreNormalizeAddMainGenreAlways);
}

std::string VQGenreComposeResult(const std::vector<std::string>& genres) {
    return VQStringListJoin(VQGenreNormalize(genres, kVQGenreNormalizeFallbackAll));
}

} // namespace lorimel
