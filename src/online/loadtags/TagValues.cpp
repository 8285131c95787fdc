/*
 * Looks up texts and numbers in a tag dictionary and merges two dictionaries, treating a missing
 * name and an empty text alike.
 */
#include "loadtags/TagValues.h"

#include <algorithm>

#include "text/Characters.h"

namespace lorimel {

const std::string& valueOf(const TagDictionary& tags, TagName name) {
    static const auto& none = *new std::string;
    const auto found = tags.find(name);
    return found == tags.end() ? none : found->second;
}

int numberOf(const TagDictionary& tags, TagName name) {
    return std::max(0, numberAtStart(trimBlanks(valueOf(tags, name))));
}

void merge(TagDictionary& tags, const TagDictionary& others, Merge how) {
    for (const auto& [name, value] : others) {
        if (value.empty()) continue;
        // This creates a missing name with an empty text, so FillGaps then takes the other value.
        std::string& own = tags[name];
        if (how == Merge::Replace || own.empty()) own = value;
    }
}

} // namespace lorimel
