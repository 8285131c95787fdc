#pragma once

#include "tags/Tag.h"

namespace lorimel {

// The small tag at the very end of a file, for old players. Its texts have a fixed width.
class ID3v1Tag final : public Tag {
  public:
    struct Field {
        VQTagKey key;
        unsigned position, width;
    };

    explicit ID3v1Tag(TagLib::ByteVector bytes) : m_bytes(std::move(bytes)) {} // none: an empty one

    std::uint32_t format() const override;
    // How many fields have something that this kind of tag can hold: a number, or a text in Latin-1.
    int fieldCount() const override;
    std::string read(VQTagKey key) const override;
    // In full.
    bool canHold(VQTagKey key, const std::string& value) const override;
    TagLib::ByteVector render(long, long) const override { return m_bytes; }

  private:
    void store(VQTagKey key, const std::string& value) override;
    void clear() override { m_bytes.clear(); }

    unsigned widthOf(const Field& field) const;
    bool hasTrackNumber() const { return !m_bytes.isEmpty() && m_bytes[125] == 0 && m_bytes[126] != 0; }
    bool hasRoomForTrack() const { return m_bytes.isEmpty() || m_bytes[125] == 0; }

    TagLib::ByteVector m_bytes;
};

} // namespace lorimel
