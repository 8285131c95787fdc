#pragma once

#include <tbytevector.h>

#include <cstring>
#include <string_view>
#include <vector>

namespace lorimel {

inline std::string_view viewOf(const TagLib::ByteVector& bytes) {
    return {bytes.data(), bytes.size()};
}
inline TagLib::ByteVector bytesOf(std::string_view text) {
    return TagLib::ByteVector(text.data(), unsigned(text.size()));
}

// Joins parts with a single allocation. Appending one to the other would copy large pictures again and again.
inline TagLib::ByteVector joinBytes(const std::vector<TagLib::ByteVector>& parts) {
    unsigned size = 0;
    for (const TagLib::ByteVector& part : parts) size += part.size();
    TagLib::ByteVector bytes(size, 0);
    char* target = bytes.data();
    for (const TagLib::ByteVector& part : parts) {
        if (!part.isEmpty()) std::memcpy(target, part.data(), part.size());
        target += part.size();
    }
    return bytes;
}

} // namespace lorimel
