#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tags/FieldTag.h"

namespace lorimel {

// The list of items in an MP4 file. Items that are not changed keep their place and their bytes.
class MP4Tag final : public FieldTag {
  public:
    // What the bytes of a value are.
    enum Type : std::uint32_t {
        Implicit = 0,
        UTF8 = 1,
        UTF16 = 2,
        GIF = 12,
        JPEG = 13,
        PNG = 14,
        Integer = 21,
        BMP = 27
    };
    struct Value {
        std::uint32_t type;
        TagLib::ByteVector data;
    };

    explicit MP4Tag(const TagLib::ByteVector& items = {});
    TagLib::ByteVector render(long = 0, long = 0) const override;

    // Names are those of the atoms, "\251nam", or free ones with a colon in front, ":LABEL". Without values
    // the item is removed.
    std::vector<Value> data(std::string_view name) const;
    void setData(std::string_view name, const std::vector<Value>& values);
    Texts values(std::string_view name) const override;
    void setValues(std::string_view name, const Texts& values) override;

    std::uint32_t format() const override;
    int fieldCount() const override { return int(m_items.size()); }
    std::vector<TagPicture> pictures() const override;
    bool canHoldPictures() const override { return true; }

  private:
    std::string mediaKind() const;
    void setMediaKind(const std::string& text);
    void store(VQTagKey key, const std::string& value) override;
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { *this = MP4Tag(); }

    struct Item {
        std::string name;
        TagLib::ByteVector atom;
    };

    std::vector<Item> m_items;
    TagLib::ByteVector m_rest; // of a damaged list
};

// What kind of media an item says the file is: "Audiobook" for 2. -1 and an empty text stand for none.
std::string VQMP4MediaKindName(int kind);
int VQMP4MediaKindParse(std::string_view text);

} // namespace lorimel
