#pragma once

#include <string_view>

#include "tags/FieldTag.h"

namespace lorimel {

// An APE tag beside the tags of an MP3 file: others keep there what undoes a change of the volume. It follows
// the fields that it has.
class APETag final : public FieldTag {
  public:
    APETag() : FieldTag(&TagField::ape) {}

    static constexpr long footSize = 32;
    // How long the tag is that ends with this foot, 0 when it is none.
    static long sizeOf(const TagLib::ByteVector& foot);

    void parse(const TagLib::ByteVector& bytes);

    std::uint32_t format() const override { return 0; }
    int fieldCount() const override { return int(m_items.size()); }
    Texts values(std::string_view name) const override;
    void setValues(std::string_view name, const Texts& values) override;
    std::vector<TagPicture> pictures() const override;
    TagLib::ByteVector render(long room, long fileSize) const override;

  private:
    struct Item {
        std::string name;
        std::uint32_t flags;
        TagLib::ByteVector value;
    };

    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_items.clear(); }

    std::vector<Item> m_items;
    bool m_hasHead = true;
    std::uint32_t m_version = 2000;
};

} // namespace lorimel
