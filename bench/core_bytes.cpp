/*
 * Measures the program's byte buffer against std::string, once with plain words and once with
 * formatted lines. Both sides start each round with an empty object, so the cost of growing counts
 * as well.
 */
#include <string>

#include "Ratio.h"
#include "text/Buffer.h"

using namespace lorimel;

namespace {

constexpr int count = 1'000;
constexpr char word[] = "Artist";

const Ratio append(
    "append 1,000 words to a buffer", 1.5,
    [](benchmark::State& state) {
        for (auto _ : state) {
            VQBuffer buffer;
            // Without the closing zero: six bytes a time, 6,000 in all.
            for (int i = 0; i < count; ++i) buffer.write(word, sizeof word - 1);
            // Uses the result, or the compiler could drop the whole loop.
            benchmark::DoNotOptimize(buffer.data());
        }
    },
    "std::string::append",
    [](benchmark::State& state) {
        for (auto _ : state) {
            std::string text;
            for (int i = 0; i < count; ++i) text.append(word, sizeof word - 1);
            benchmark::DoNotOptimize(text.data());
        }
    });

const Ratio appendFormat(
    "append 1,000 formatted lines", 1.5,
    [](benchmark::State& state) {
        for (auto _ : state) {
            VQBuffer buffer;
            for (int i = 0; i < count; ++i) buffer.appendFormat("%s;%d\n", word, i);
            benchmark::DoNotOptimize(buffer.data());
        }
    },
    "snprintf and std::string::append",
    [](benchmark::State& state) {
        for (auto _ : state) {
            std::string text;
            // The longest line, "Artist;999" with its line break, has 11 bytes. It has to fit,
            // since snprintf returns the full length even when it cuts the text off.
            char line[256];
            for (int i = 0; i < count; ++i)
                text.append(line, std::snprintf(line, sizeof line, "%s;%d\n", word, i));
            benchmark::DoNotOptimize(text.data());
        }
    });

} // namespace
