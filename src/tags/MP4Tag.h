#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tags/TagKeys.h"
#include "tags/VQTagLibPropertyFile.h"

// The list of items in an MP4 file. Items that are not changed keep their place and their bytes.
class VQMP4Tag {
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

    VQMP4Tag() = default;
    explicit VQMP4Tag(const TagLib::ByteVector& items);
    TagLib::ByteVector render() const;

    // Names are those of the atoms, "\251nam", or free ones with a colon in front, ":LABEL". Without values
    // the item is removed.
    std::vector<Value> values(std::string_view name) const;
    void setValues(std::string_view name, const std::vector<Value>& values);

    bool isEmpty() const { return m_items.empty(); }
    int itemCount() const { return int(m_items.size()); }

  private:
    struct Item {
        std::string name;
        TagLib::ByteVector atom;
    };

    std::vector<Item> m_items;
};

// The fields of a song. Several items may stand for one key: the first with a value is read, all are written.
std::string VQMP4TagRead(const VQMP4Tag& tag, VQTagKey key);
void VQMP4TagWrite(VQMP4Tag& tag, VQTagKey key, const std::string& text);

void VQMP4EnumeratePictures(const VQMP4Tag& tag, const VQTagLibPropertyFile::ImageVisitor& visitor);
void VQMP4PictureSet(VQMP4Tag& tag, const TagLib::ByteVector& data);

// What kind of media an item says the file is: "Audiobook" for 2. -1 and an empty text stand for none.
std::string VQMP4MediaKindName(int kind);
int VQMP4MediaKindParse(std::string_view text);
