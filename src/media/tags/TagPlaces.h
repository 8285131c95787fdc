#pragma once

#include <algorithm>
#include <array>
#include <string_view>

#include "tags/TagKeys.h"

namespace lorimel {

// Where a tag has a value. Signs in front of the name tell more:
//   ?  a new value goes there only when the song has one there already
//   #  the number without its total
//   /  the total alone
//   %  ratings go up to 100 instead of 255
struct Place {
    std::string_view name = {};
    bool isOptional = false, isNumber = false, isTotal = false, isTo100 = false;

    constexpr Place() = default;
    constexpr explicit Place(std::string_view text) : name(text) {
        const auto take = [this](char sign) {
            const bool isThere = name.starts_with(sign);
            name.remove_prefix(isThere);
            return isThere;
        };
        isOptional = take('?');
        isNumber = take('#');
        isTotal = take('/');
        isTo100 = take('%');
    }
    constexpr int scale() const { return isTo100 ? 100 : 255; }
};

// Those of one field, with "|" between them. The first one with a value is read, and a new value goes to all.
class Places {
  public:
    constexpr Places() = default;
    consteval Places(const char* text) {
        for (std::string_view rest = text; !rest.empty(); ++m_count) {
            const std::size_t end = std::min(rest.find('|'), rest.size());
            m_places[m_count] = Place(rest.substr(0, end));
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
    }
    constexpr const Place* begin() const { return m_places.data(); }
    constexpr const Place* end() const { return m_places.data() + m_count; }
    constexpr bool isEmpty() const { return m_count == 0; }

  private:
    std::array<Place, 5> m_places;
    std::size_t m_count = 0;
};

// A field in every format of tags.
struct TagField {
    enum Form {
        Text,
        Texts, // several values
        Pair,  // a number and its total
        Stars,
    };

    VQTagKey key;
    Form form;
    Places id3v2, mp4, vorbis, info = {}, ape = {}; // the last two have not all of them
};
const TagField* tagField(VQTagKey key); // null when there is none

} // namespace lorimel
