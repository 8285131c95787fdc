#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "audio/AudioDecoder.h"
#include "audio/AudioProperties.h"

struct AVCodecContext;
struct AVFormatContext;
struct AVStream;

namespace lorimel {

// A file whose sound is being described. FFmpeg tells of it where `codec` is there; else, and of every MP3
// file, a decoder of the program's own does.
struct OpenSound {
    std::string path;
    const AVFormatContext* format = nullptr;
    const AVStream* stream = nullptr;
    const AVCodecContext* codec = nullptr; // knows all about the stream, but decodes nothing
    VQAudioDecoderRef decoder = VQAudioDecoderRef();
};

// A member of the properties, and how it is found out.
template <typename Value>
struct SoundValue {
    Value VQAudioPropertiesInfo::*member;
    Value (*read)(const OpenSound& sound); // 0 or an empty text: unknown
};

// All there is to say of one property of the sound. What is read, remembered, shown and sorted goes by these
// rows.
struct SoundRow {
    using Number = SoundValue<int32_t>;
    using Text = SoundValue<std::string>;

    const char* name;
    std::variant<Number, Text> value;

    // Its column, which is of the same name; without a title there is none.
    const char* title = nullptr;
    int minWidth = 0, width = 0, maxWidth = 0;

    // For numbers that are not shown, or not sorted, as they are.
    std::string (*shownAs)(const VQAudioPropertiesInfo& sound) = nullptr;
    int32_t (*sortedBy)(const VQAudioPropertiesInfo& sound) = nullptr;

    std::array<char, 32> sortValueName = sortValueNameOf(name);

    bool isNumber() const { return std::holds_alternative<Number>(value); }
    std::string shown(const VQAudioPropertiesInfo& sound) const;
    // Numbers are sorted by a fact of their own: "durationSortValue".
    const char* sortKey() const { return isNumber() ? sortValueName.data() : name; }
    int32_t sortValue(const VQAudioPropertiesInfo& sound) const;

  private:
    static constexpr std::array<char, 32> sortValueNameOf(std::string_view name) {
        std::array<char, 32> text = {};
        std::ranges::copy(std::string_view("SortValue"), std::ranges::copy(name, text.begin()).out);
        return text;
    }
};

std::span<const SoundRow> soundRows();

// Tells entries of the cache with other values apart, which an earlier version of the program has written.
uint32_t kindOfEntries(std::span<const SoundRow> rows);

} // namespace lorimel
