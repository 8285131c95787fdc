#include "loadtags/TagValues.h"

namespace lorimel {

const std::string& valueOf(const TagDictionary& tags, std::string_view key) {
    static const auto& none = *new std::string;
    const auto found = tags.find(key);
    return found == tags.end() ? none : found->second;
}

void merge(TagDictionary& tags, const TagDictionary& others, Merge how) {
    for (const auto& [key, value] : others) {
        if (value.empty()) continue;
        std::string& own = tags[key];
        if (how == Merge::Replace || own.empty()) own = value;
    }
}

} // namespace lorimel
