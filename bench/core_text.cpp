/*
 * Measures case folding of titles, as UTF-16 and as UTF-8, against Qt's own folding, and the walk
 * over the lines of a long text against a bare memchr. The titles are template arguments, so one
 * function serves for both the ASCII and the Cyrillic one.
 */
#include <cstring>

#include "Ratio.h"
#include "text/TextLines.h"
#include "text/Unicode.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Bound by reference as template arguments, which is why the titles must be objects at namespace
// level and not locals.
const QString asciiTitle = u"Don't Stop Me Now (Remastered 2011)"_s;
const QString cyrillicTitle = u"Звезда по имени Солнце, третий дубль"_s;

template <const QString& title>
void fold(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(VQStringUnicodeFold(title));
}
template <const QString& title>
void foldUTF8(benchmark::State& state) {
    // Converted before the loop: only the folding of the bytes is timed. The comparison still
    // folds the QString.
    const std::string text = title.toStdString();
    for (auto _ : state) benchmark::DoNotOptimize(VQStringUnicodeFold(text));
}
template <const QString& title>
void foldWithQt(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(title.toCaseFolded());
}

const Ratio foldASCII("fold an ASCII title", 1, fold<asciiTitle>, "QString::toCaseFolded",
                      foldWithQt<asciiTitle>);
const Ratio foldASCIIBytes("fold an ASCII title in UTF-8", 1, foldUTF8<asciiTitle>, "QString::toCaseFolded",
                           foldWithQt<asciiTitle>);
const Ratio foldCyrillic("fold a Cyrillic title", 1, fold<cyrillicTitle>, "QString::toCaseFolded",
                         foldWithQt<cyrillicTitle>);
const Ratio foldCyrillicBytes("fold a Cyrillic title in UTF-8", 1, foldUTF8<cyrillicTitle>,
                              "QString::toCaseFolded", foldWithQt<cyrillicTitle>);

const std::string& playlist() {
    static const std::string text = [] {
        // A line has 53 bytes with its ending, so the text ends after 188,680 lines, at 10,000,040
        // bytes.
        std::string lines;
        while (lines.size() < 10'000'000) lines += "/music/Artist/Album/01 - A song of usual length.mp3\r\n";
        return lines;
    }();
    return text;
}

// Does more than its counterpart, which only looks for line breaks: it trims each line, which
// takes off the carriage return, and calls a function with it. No line is empty here, so that
// function returns true each time.
const Ratio walkLines(
    "walk the lines of a 10 MB text", 5,
    [](benchmark::State& state) {
        for (auto _ : state)
            benchmark::DoNotOptimize(VQTextForEachLine(playlist(), '\n', LineBlanks::Trim,
                                                       [](std::string_view line) { return !line.empty(); }));
    },
    "memchr from line to line",
    [](benchmark::State& state) {
        for (auto _ : state) {
            std::size_t count = 0;
            const char *position = playlist().data(), *end = position + playlist().size();
            // After the last line break nothing is left to search; memchr gets a length of zero,
            // finds nothing and ends the loop.
            while (const void* found = std::memchr(position, '\n', end - position)) {
                position = static_cast<const char*>(found) + 1;
                ++count;
            }
            benchmark::DoNotOptimize(count);
        }
    });

} // namespace
