#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace lorimel {

enum TokenizeFlags : unsigned {
    kVQTokenizeNoTrim = 1,     // tokens keep the blanks around them
    kVQTokenizeSkipGroups = 2, // nothing inside brackets or quotes separates
    kVQTokenizeSkipEmpty = 4,
};

// Cuts a text at its separators. `separatorLength(rest)` tells how long a separator stands at the start of
// the rest, 0 for none; sink(token) gets each token as a view into the text. Answers the number of tokens.
template <typename Char, typename SeparatorLength, typename Sink>
std::size_t VQTokenizeT(std::basic_string_view<Char> text, unsigned flags, SeparatorLength&& separatorLength,
                        Sink&& sink);

// What stands between the values of a tag text: ";", two backslashes, two slashes unless the text holds a
// web address, and any of the extra characters. For VQTokenizeT.
class VQStringDelimiters {
  public:
    explicit VQStringDelimiters(std::string_view text, std::string_view extra = {});
    std::size_t operator()(std::string_view rest) const;

  private:
    std::string_view m_extra;
    bool m_doubleSlash;
};

// The first value of a tag text that holds several.
std::string VQTagValueFirst(std::string_view text);

struct VQToken {
    explicit VQToken(std::string_view text);

    std::int32_t number; // the first one in the text, 0 without any
    std::string text;
};

template <typename Char, typename SeparatorLength, typename Sink>
std::size_t VQTokenizeT(std::basic_string_view<Char> text, unsigned flags, SeparatorLength&& separatorLength,
                        Sink&& sink) {
    constexpr auto npos = std::basic_string_view<Char>::npos;
    constexpr Char blank = 32;
    std::size_t count = 0, start = 0, position = 0;

    const auto finish = [&](std::size_t end) {
        auto token = text.substr(start, end - start);
        if (token.empty()) return;
        if (!(flags & kVQTokenizeNoTrim)) {
            const auto isBlank = [](Char unit) { return std::make_unsigned_t<Char>(unit) <= blank; };
            while (!token.empty() && isBlank(token.back())) token.remove_suffix(1);
            while (!token.empty() && isBlank(token.front())) token.remove_prefix(1);
        }
        if (token.empty() && (flags & kVQTokenizeSkipEmpty)) return;
        sink(token);
        ++count;
    };
    const auto isInWord = [&](std::size_t index) {
        const Char c = index < text.size() ? text[index] : blank;
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
               std::make_unsigned_t<Char>(c) > 127;
    };
    const auto groupEnd = [&](std::size_t opening) {
        if (text[opening] == '\'') {
            // "Devil's Choir - Don't Go": an apostrophe in a word neither opens nor closes a quotation.
            if (isInWord(opening - 1)) return npos;
            std::size_t end = text.find(Char('\''), opening + 1);
            while (end != npos && isInWord(end + 1)) end = text.find(Char('\''), end + 1);
            return end;
        }
        constexpr std::string_view opened = "([{\"", closed = ")]}\"";
        for (std::size_t i = 0; i < opened.size(); ++i)
            if (text[opening] == Char(opened[i])) return text.find(Char(closed[i]), opening + 1);
        return npos;
    };

    while (position < text.size()) {
        if (const std::size_t length = separatorLength(text.substr(position))) {
            finish(position);
            start = position = std::min(position + length, text.size());
            continue;
        }
        const std::size_t group = flags & kVQTokenizeSkipGroups ? groupEnd(position) : npos;
        position = (group == npos ? position : group) + 1;
    }
    finish(text.size());
    return count;
}

} // namespace lorimel
