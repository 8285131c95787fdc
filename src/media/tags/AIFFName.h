#pragma once

#include "tags/Bytes.h"
#include "tags/Tag.h"
#include "tags/TagText.h"

namespace lorimel {

// The title in a chunk of its own, for programs that know no ID3v2. It follows the title, and none is made.
class AIFFName final : public Tag {
  public:
    explicit AIFFName(const TagLib::ByteVector& content) : m_title(decodeTagText(viewOf(content))) {}

    std::uint32_t format() const override { return 0; }
    int fieldCount() const override { return !m_title.empty(); }
    std::string read(VQTagKey key) const override { return key == VQTagKey_Title ? m_title : std::string(); }
    bool canHold(VQTagKey, const std::string& value) const override { return value.empty(); }
    // Zeros fill its room, so that the sound stays where it is.
    TagLib::ByteVector render(long room, long) const override {
        TagLib::ByteVector bytes(m_title.data(), unsigned(m_title.size()));
        if (long(bytes.size()) < room) bytes.resize(unsigned(room), '\0');
        return bytes;
    }

  private:
    void store(VQTagKey key, const std::string& value) override {
        if (key == VQTagKey_Title) m_title = value;
    }
    void clear() override { m_title.clear(); }

    std::string m_title;
};

} // namespace lorimel
