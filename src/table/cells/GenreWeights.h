#pragma once

#include <QStringList>
#include <map>
#include <string>
#include <vector>

namespace lorimel {

// Which genres a selection of values holds: by their name in lower case, the share of the values that hold
// each of them. Values without a genre do not count.
using GenreWeights = std::map<std::string, double>;

GenreWeights VQGenreWeightsCompose(const QStringList& values);
double VQGenreWeightGet(const GenreWeights& weights, const std::string& genre); // 0 when none holds it

// Their names as the program writes them, with the main genres that they belong to.
std::vector<std::string> VQGenreListFromWeights(const GenreWeights& weights);

// One value of the chosen genres: "Jazz; Rock".
std::string VQGenreComposeResult(const std::vector<std::string>& genres);

} // namespace lorimel
