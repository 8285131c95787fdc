#pragma once

#include <id3v1tag.h>
#include <id3v2tag.h>
#include <tiostream.h>

#include <functional>
#include <memory>

#include "tags/TagKeys.h"

// The small tag at the very end of a file, for old players.
struct VQID3v1Block {
    std::unique_ptr<TagLib::ID3v1::Tag> tag; // null when the file has none
    long size = 0;                           // 0 when the file has none

    static VQID3v1Block read(TagLib::IOStream& file);

    // Fills the tag, made when missing, with what `valueOf` gives.
    void fill(const std::function<TagLib::String(VQTagKey)>& valueOf);

    // How many fields have something that this kind of tag can hold: a number, or a text in Latin-1.
    int fieldCount() const;

    // Replaces the tag in the file. One without fields is removed.
    void write(TagLib::IOStream& file);
    void remove(TagLib::IOStream& file);
};
