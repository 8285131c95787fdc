/*
 * Reads and merges tag texts so that an empty text and a missing key count the same.
 */
#include "loadtags/TagValues.h"

namespace lorimel {

const std::string& valueOf(const VQTagDictionary& tags, std::string_view key) {
    // Shared, so that a reference can be returned for a missing key too.
    static const std::string none;
    const auto found = tags.find(key);
    return found == tags.end() ? none : found->second;
}

void merge(VQTagDictionary& tags, const VQTagDictionary& others, Merge how) {
    for (const auto& [key, value] : others) {
        if (value.empty()) continue;
        std::string& own = tags[key];
        if (how == Merge::Replace || own.empty()) own = value;
    }
}

} // namespace lorimel
