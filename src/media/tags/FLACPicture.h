#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <optional>

#include "tags/Tag.h"

namespace lorimel {

// A picture as a block of a FLAC file has it, and a Vorbis comment in Base64.
struct FLACPicture {
    TagPicture picture;
    std::uint32_t colorDepth = 0, colorCount = 0;

    // Nothing when the bytes are no such block. A length that is too large ends with the block.
    static std::optional<FLACPicture> parse(const TagLib::ByteVector& block);
    TagLib::ByteVector render() const;

    void replace(const TagLib::ByteVector& data, const VQTagLibPropertyImageAttributes* attributes);
    bool canBeShown() const { return !picture.attributes.mimeType.empty(); }
};

} // namespace lorimel
