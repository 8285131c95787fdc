#include "cells/GenreWeights.h"

#include <algorithm>

#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

bool saysNothing(const std::string& part) {
    return part == "-" || std::ranges::all_of(part, VQIsSpaceOrControl);
}

std::vector<std::string> genresIn(const std::string& value) {
    const bool listsWithCommas = std::ranges::count(value, ',') > 1;
    std::vector<std::string> genres;
    for (std::string& part : VQStringTokenize(value, listsWithCommas ? "," : "")) {
        const auto isSame = [&](const std::string& other) { return VQStringMatchFuzzy(other, part, 0); };
        if (!saysNothing(part) && std::ranges::none_of(genres, isSame)) genres.push_back(std::move(part));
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
    return VQGenreNormalize(genres, kVQGenreNormalizeFallbackAll | kVQGenreNormalizeAddMainGenre |
                                        kVQGenreNormalizeAddMainGenreAlways);
}

std::string VQGenreComposeResult(const std::vector<std::string>& genres) {
    return VQStringListJoin(VQGenreNormalize(genres, kVQGenreNormalizeFallbackAll));
}

} // namespace lorimel
