#pragma once

#include <id3v2tag.h>

#include <cstdint>
#include <memory>

#include "tags/ID3v2Codec.h"
#include "tags/RIFFChunks.h"
#include "tags/TagKeys.h"
#include "tags/VQTagLibPropertyFile.h"

// The fields and pictures of an ID3v2 tag, whatever file it stands in.

// Several frames may hold the value of a key. The first one with a text is read, all of them are written.
TagLib::String VQID3v2TagRead(const TagLib::ID3v2::Tag& tag, VQTagKey key);
void VQID3v2TagWrite(TagLib::ID3v2::Tag& tag, VQTagKey key, const TagLib::String& text);

bool VQID3v2HasPicture(const TagLib::ID3v2::Tag& tag);
// Passes over pictures of an unknown kind.
void VQID3v2EnumeratePictures(const TagLib::ID3v2::Tag& tag,
                              const VQTagLibPropertyFile::ImageVisitor& visitor);
// Replaces the first picture; empty data removes all. False, and no change, when the data is no picture.
bool VQID3v2PictureSet(TagLib::ID3v2::Tag& tag, const TagLib::ByteVector& data,
                       const VQTagLibPropertyImageAttributes* attributes);

// The version as a format flag; 0 for an empty tag.
std::uint32_t VQID3v2VersionFlags(const TagLib::ID3v2::Tag& tag);

// True when a save with these flags gives the tag another version.
bool VQID3v2ChangesVersion(const TagLib::ID3v2::Tag& tag, std::uint32_t saveFlags);

// Gives the tag the version that the flags name, with everything that it needs then: the list of people, the
// encoding of each text. Takes the version out of the flags when nothing is left to write. To be called
// before every save.
void VQID3v2PrepareForSave(TagLib::ID3v2::Tag& tag, std::uint32_t& flags);
inline VQID3v2Version VQID3v2VersionOf(std::uint32_t flags) {
    return flags & VQTagFormat_ID3v23 ? VQID3v2Version::v3 : VQID3v2Version::v4;
}

// The tag in the chunk of a WAV or AIFF file. Never null, but empty when there is no such chunk.
std::unique_ptr<TagLib::ID3v2::Tag> VQID3v2ReadChunk(const VQRIFFChunks& file);
// Writes the prepared tag; an empty one removes the chunk.
void VQID3v2WriteChunk(VQRIFFChunks& file, const TagLib::ID3v2::Tag& tag, VQID3v2Version version,
                       long fileLength);
