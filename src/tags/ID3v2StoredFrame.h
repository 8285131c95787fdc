#pragma once

#include <id3v2frame.h>

#include <cstdint>
#include <optional>
#include <vector>

#include "tags/ID3v2Codec.h"

// What a tag says about a frame besides its content.
struct VQID3v2FrameHead {
    virtual ~VQID3v2FrameHead() = default;

    TagLib::ByteVector id;
    unsigned char status = 0; // three bits: to be dropped with a changed tag, with a changed file, read-only
    std::optional<unsigned char> group, encryption;
    std::optional<std::uint32_t> length; // of the content before it was compressed or encrypted
    bool isCompressed = false;

    // Take the two bytes of flags and the content behind them, and answer the content without what the flags
    // put in front of it.
    TagLib::ByteVector readFlags3(unsigned char first, unsigned char second,
                                  const TagLib::ByteVector& content);
    TagLib::ByteVector readFlags4(unsigned char first, unsigned char second, TagLib::ByteVector content,
                                  bool isUnsynchronised);

    // The whole head for a content of that size.
    TagLib::ByteVector render(VQID3v2Version version, std::uint32_t contentSize) const;
};

// A frame that the program does not read: its content stays as the file had it.
class VQID3v2StoredFrame final : public TagLib::ID3v2::Frame, public VQID3v2FrameHead {
  public:
    VQID3v2StoredFrame(const VQID3v2FrameHead& head, const TagLib::ByteVector& content,
                       VQID3v2Version version)
        : Frame(head.id), VQID3v2FrameHead(head), m_content(content), m_version(version) {}

    TagLib::String toString() const override { return {}; }
    const TagLib::ByteVector& content() const { return m_content; }

    // The content as a tag of that version has it.
    TagLib::ByteVector content(VQID3v2Version version) const;

  protected:
    void parseFields(const TagLib::ByteVector&) override {}
    TagLib::ByteVector renderFields() const override { return m_content; }

  private:
    TagLib::ByteVector m_content;
    VQID3v2Version m_version;
};

// Adds the parts of any frame; nothing for a frame without content.
void VQID3v2AppendFrame(std::vector<TagLib::ByteVector>& parts, TagLib::ID3v2::Frame& frame,
                        VQID3v2Version version);
