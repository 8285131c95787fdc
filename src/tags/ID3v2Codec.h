#pragma once

#include <id3v2tag.h>

#include <cstdint>
#include <memory>

#include "tags/TagFileStream.h"

// Reads and writes whole ID3v2 tags. Every frame keeps its name whatever the version of the tag, and one that
// the program does not read keeps its bytes; TagLib's own tag converts some of them and drops others.

enum class VQID3v2Version { v3 = 3, v4 = 4 };

// The tag that begins at the offset and has room up to the end; null when there is none.
std::unique_ptr<TagLib::ID3v2::Tag> VQID3v2Parse(TagFileStream& file, long offset, long end);

// Fills the room of the old tag when the new one fits in there and does not leave too much of it empty.
// Throws when the tag is larger than ID3v2 permits.
TagLib::ByteVector VQID3v2Render(const TagLib::ID3v2::Tag& tag, VQID3v2Version version, long oldSize,
                                 long fileLength);

// A tag at its place in a file that begins with it.
struct VQID3v2Block {
    std::unique_ptr<TagLib::ID3v2::Tag> tag; // never null, but empty when the file has none
    long offset = 0;
    long size = 0; // 0 when the file has none

    // Looks for the tag right at the offset. Further tags directly behind it are leftovers of other programs
    // and belong to its place.
    static VQID3v2Block read(TagFileStream& file, long offset);

    // Replaces the tag in the file. An empty one is removed.
    void write(TagFileStream& file, VQID3v2Version version);
    void remove(TagFileStream& file);
};
