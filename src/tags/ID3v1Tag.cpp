/*
 * Handles the 128 bytes that an ID3v1 tag takes at the end of a file. The block's size, 0 or 128,
 * says how much of the file's end belongs to the tag; read sets it, and write and remove rely on
 * it and bring it up to date.
 */
#include "tags/ID3v1Tag.h"

#include "tags/TagLibText.h"

using TagLib::ByteVector;
using TagLib::String;

namespace {

constexpr long tagSize = 128;

// TagLib keeps the reading of bytes to itself and its files.
struct Tag : TagLib::ID3v1::Tag {
    using TagLib::ID3v1::Tag::parse;
};

} // namespace

VQID3v1Block VQID3v1Block::read(TagLib::IOStream& file) {
    VQID3v1Block block;
    if (file.length() < tagSize) return block;
    file.seek(-tagSize, TagLib::IOStream::End);
    const ByteVector bytes = file.readBlock(tagSize);
    if (!bytes.startsWith("TAG")) return block;
    auto tag = std::make_unique<Tag>();
    tag->parse(bytes);
    block.tag = std::move(tag);
    block.size = tagSize;
    return block;
}

void VQID3v1Block::fill(const std::function<String(VQTagKey)>& valueOf) {
    if (!tag) tag = std::make_unique<Tag>();
    // Needs the keys from title to track to be consecutive numbers.
    for (std::uint32_t key = VQTagKey_Title; key <= VQTagKey_Track; ++key)
        VQGenericTagWrite(*tag, VQTagKey(key), valueOf(VQTagKey(key)));
}

int VQID3v1Block::fieldCount() const {
    if (!tag) return 0;
    int count = (tag->year() != 0) + (tag->track() != 0);
    for (const String& text : {tag->title(), tag->artist(), tag->album(), tag->comment(), tag->genre()})
        count += !text.isEmpty() && text.isLatin1();
    return count;
}

void VQID3v1Block::write(TagLib::IOStream& file) {
    if (fieldCount() == 0) return remove(file);
    // With a size of 0 this appends; with 128 it overwrites the last 128 bytes.
    file.insert(tag->render(), file.length() - size, size);
    size = tagSize;
}

void VQID3v1Block::remove(TagLib::IOStream& file) {
    file.truncate(file.length() - size);
    *this = {};
}
