/*
 * Turns the bytes of a picture block into a FLACPicture and back. parse walks the block with one
 * position that both reading lambdas move on, so their calls must follow the order of the block,
 * and render writes the same order. parse and replace take the MIME type from the bytes of the
 * picture, not from what the block or the caller says.
 */
#include "tags/FLACPicture.h"

#include <algorithm>

#include "pictures/PictureReader.h"
#include "tags/Bytes.h"
#include "tags/TagText.h"

namespace lorimel {

using TagLib::ByteVector;

std::optional<FLACPicture> FLACPicture::parse(const ByteVector& block) {
    // Type, width, height, depth, colour count and three lengths: even a block with empty texts
    // and no picture has these 32 bytes.
    constexpr unsigned numbersSize = 8 * 4;
    if (block.size() < numbersSize) return {};
    unsigned position = 0;
    const auto nextNumber = [&]() -> std::uint32_t {
        position += 4;
        return position <= block.size() ? block.toUInt(position - 4) : 0;
    };
    const auto nextBytes = [&] {
        // A length is cut to what is left: 500 at position 40 of 100 bytes gives 60. The inner min
        // keeps the subtraction from wrapping when the position has run past the end.
        const std::uint32_t wanted = nextNumber(),
                            length = std::min(wanted, block.size() - std::min(position, block.size()));
        position += length;
        return block.mid(position - length, length);
    };
    FLACPicture found;
    VQTagLibPropertyImageAttributes& attributes = found.picture.attributes;
    attributes.type = nextNumber();
    nextBytes(); // the format; the bytes of the picture tell it
    const ByteVector title = nextBytes();
    attributes.title = decodeTagText(viewOf(title));
    attributes.width = int(nextNumber());
    attributes.height = int(nextNumber());
    found.colorDepth = nextNumber();
    found.colorCount = nextNumber();
    found.picture.data = nextBytes();
    attributes.mimeType = VQImageMimeTypeOfData(viewOf(found.picture.data));
    return found;
}

ByteVector FLACPicture::render() const {
    const VQTagLibPropertyImageAttributes& attributes = picture.attributes;
    ByteVector block;
    const auto number = [&](std::uint32_t value) { block.append(ByteVector::fromUInt(value)); };
    const auto text = [&](const std::string& value) {
        number(std::uint32_t(value.size()));
        block.append(ByteVector(value.data(), unsigned(value.size())));
    };
    number(attributes.type);
    text(attributes.mimeType);
    text(attributes.title);
    for (const int value : {attributes.width, attributes.height}) number(std::uint32_t(value));
    for (const std::uint32_t value : {colorDepth, colorCount, picture.data.size()}) number(value);
    return block + picture.data;
}

void FLACPicture::replace(const ByteVector& data, const VQTagLibPropertyImageAttributes* attributes) {
    VQTagLibPropertyImageAttributes& own = picture.attributes;
    // Equal bytes keep the size and colours that were read. For new ones the old colour numbers no
    // longer hold and go back to 0.
    if (picture.data != data) {
        const std::string_view bytes(data.data(), data.size());
        const QSize size = VQImageSizeFromData(bytes);
        own.width = std::max(0, size.width());
        own.height = std::max(0, size.height());
        own.mimeType = VQImageMimeTypeOfData(bytes);
        colorDepth = colorCount = 0;
        picture.data = data;
    }
    if (!attributes) return;
    // Type 0 leaves the own type in place, while the title is taken even when empty.
    if (attributes->type != 0) own.type = attributes->type;
    own.title = attributes->title;
}

} // namespace lorimel
