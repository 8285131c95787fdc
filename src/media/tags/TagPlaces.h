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

// A new value goes to the first place, and to the others as long as they say the same or nothing. What says
// something else means something else, and nobody has seen it.
template <typename Place, typename Read, typename Write>
void writePlaces(VQTagKey key, std::span<const Place> places, Read read, Write write) {
    const std::string shown = readPlaces(places, read);
    for (const Place& place : places) {
        const std::string old = read(place);
        if (&place == &places.front() || old.empty() || isSameTagValue(old, shown, key)) write(place);
    }
}

} // namespace lorimel
