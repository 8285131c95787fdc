#pragma once

#include <span>
#include <string>

#include "tags/TagText.h"

namespace lorimel {

// Several places of a tag may hold the value of a key: the first one that has any is read.
template <typename Place, typename Read>
std::string readPlaces(std::span<const Place> places, Read read) {
    std::string value;
    for (const Place& place : places)
        if (value = read(place); !value.empty()) break;
    return value;
}

} // namespace lorimel
