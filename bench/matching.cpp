/*
 * Times the reading of tags from a file path and the fuzzy comparison of two names, each against
 * plain Qt code for a like task. The paths come from one list, built at its first use and then
 * shared by the reader and the regular expression, so both get the same text.
 */
#include <QRegularExpression>
#include <QString>
#include <string>
#include <vector>

#include "Ratio.h"
#include "loadtags/PathTags.h"
#include "matching/NameMatch.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Ten songs to an album, ten albums to an artist.
const std::vector<std::string>& collection() {
    static const std::vector<std::string> paths = [] {
        std::vector<std::string> all;
        // Song 12345 is number 05 of the album "Night Tides (1994)", as 1234 % 60 is 34, by "The
        // Harbour Band 123".
        for (int song = 0; song < 100'000; ++song)
            all.push_back("/home/ann/Music/The Harbour Band " + std::to_string(song / 100) +
                          "/Night Tides (" + std::to_string(1960 + song / 10 % 60) + ")/0" +
                          std::to_string(song % 10) + " - Open Water Number " + std::to_string(song) +
                          ".mp3");
        return all;
    }();
    return paths;
}

void readPath(const std::string& path) {
    benchmark::DoNotOptimize(VQTagLibImportTagsFromPath(path));
}

void matchPattern(const std::string& path) {
    // Static, so that it is compiled once and not for each path. The groups are artist, album,
    // year, track number and title; year and number may be missing.
    static const QRegularExpression pattern(
        u"/([^/]+)/([^/(]+)(?: \\((\\d{4})\\))?/(?:(\\d+)[ -]+)?([^/]+)\\.\\w+$"_s);
    const auto match = pattern.match(QString::fromStdString(path));
    benchmark::DoNotOptimize(match.capturedTexts());
}

template <void (*read)(const std::string&)>
void onePath(benchmark::State& state) {
    for (auto _ : state) read(collection().front());
}
template <void (*read)(const std::string&)>
void wholeCollection(benchmark::State& state) {
    for (auto _ : state)
        for (const std::string& path : collection()) read(path);
}

const Ratio compare(
    "compare two names", 2,
    [](benchmark::State& state) {
        for (auto _ : state)
            benchmark::DoNotOptimize(
                VQStringMatchFuzzy("The Harbour Band", "Harbour Band (Remastered)", StringMatchSame));
    },
    "folding them with Qt",
    [](benchmark::State& state) {
        // The strings are made outside the loop, so that just normalising, folding and comparing
        // are timed.
        const QString first = u"The Harbour Band"_s, second = u"Harbour Band (Remastered)"_s;
        const auto fold = [](const QString& name) {
            return name.normalized(QString::NormalizationForm_KD).toCaseFolded();
        };
        for (auto _ : state) benchmark::DoNotOptimize(fold(first) == fold(second));
    });

const Ratio path("tags of one path", 0, onePath<readPath>, "one regular expression", onePath<matchPattern>);
const Ratio paths("tags of 100,000 paths", 0, wholeCollection<readPath>, "100,000 regular expressions",
                  wholeCollection<matchPattern>);

} // namespace
