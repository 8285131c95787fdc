#pragma once

#include <string_view>

#include "tags/Tag.h"

namespace lorimel {

// An APE tag beside the tags of an MP3 file: others keep there what undoes a change of the volume. It follows
// the fields that it has.
class APETag final : public Tag {
  public:
    static constexpr long footSize = 32;
    // How long the tag is that ends with this foot, 0 when it is none.
    static long sizeOf(const TagLib::ByteVector& foot);

    void parse(const TagLib::ByteVector& bytes);

    std::uint32_t format() const override { return 0; }
    int fieldCount() const override { return int(m_items.size()); }
    std::string read(VQTagKey key) const override;
    std::vector<TagPicture> pictures() const override;
    TagLib::ByteVector render(long room, long fileSize) const override;

  private:
    struct Item {
        std::string name;
        std::uint32_t flags;
        TagLib::ByteVector value;
    };

    void store(VQTagKey key, const std::string& value) override;
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_items.clear(); }
    const Item* find(VQTagKey key) const;

    std::vector<Item> m_items;
    bool m_hasHead = true;
    std::uint32_t m_version = 2000;
};

} // namespace lorimel
