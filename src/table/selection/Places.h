#pragma once

#include <QList>
#include <QSet>
#include <algorithm>
#include <memory>
#include <optional>

namespace lorimel {

struct Places {
    int first = -1, last = -1;
};

// Where these things stand in a list if they stand together there: others between them have to `join` them.
template <typename Thing, typename Joins = bool (*)(const Thing&)>
std::optional<Places> placesOf(
    const QList<Thing>& things, const QList<Thing>& list, Joins joins = [](const Thing&) { return false; }) {
    QSet<const void*> wanted;
    wanted.reserve(things.size());
    for (const Thing& thing : things) wanted.insert(std::to_address(thing));
    const auto isWanted = [&](const Thing& thing) { return wanted.contains(std::to_address(thing)); };
    const auto first = std::find_if(list.begin(), list.end(), isWanted);
    const auto end = std::find_if(list.rbegin(), list.rend(), isWanted).base();
    const auto belongs = [&](const Thing& thing) { return isWanted(thing) || joins(thing); };
    if (first == list.end() || !std::all_of(first, end, belongs)) return std::nullopt;
    return Places{int(first - list.begin()), int(end - list.begin()) - 1};
}

} // namespace lorimel
