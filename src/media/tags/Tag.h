#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <string>
#include <vector>

#include "tags/Artwork.h"
#include "tags/TagKeys.h"

namespace lorimel {

struct TagPicture {
    TagLib::ByteVector data; // of a file that is only looked at, the beginning
    VQTagLibPropertyImageAttributes attributes;
    int place = 0; // within its tag

    bool isCopyOf(const TagPicture& other) const {
        return data == other.data && attributes.type == other.attributes.type &&
               attributes.title == other.attributes.title;
    }
};

// One tag of a file, whatever its format. What is not changed keeps its place and its bytes. Values are
// UTF-8, an empty one is missing.
class Tag {
  public:
    virtual ~Tag() = default;

    virtual std::uint32_t format() const = 0; // as a flag; 0 where none stands for it
    virtual int fieldCount() const = 0;
    bool isEmpty() const { return fieldCount() == 0; }

    virtual std::string read(VQTagKey key) const = 0;
    virtual bool canHold(VQTagKey, const std::string& /*value*/) const { return true; }
    // A tag that says the same already stays as it is: "2019-05-01" says "2019", too.
    void write(VQTagKey key, const std::string& value);

    // Those that can be shown.
    virtual std::vector<TagPicture> pictures() const { return {}; }
    virtual bool canHoldPictures() const { return false; }
    // Without data the picture at that place is removed; without a place it is a new one. Without attributes
    // those of the old picture stay.
    void writePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes);

    void removeAll();

    // The bytes for the file. A tag may fill the room it has there.
    virtual TagLib::ByteVector render(long room, long fileSize) const = 0;
    bool isChanged() const { return m_isChanged; }

  protected:
    virtual void store(VQTagKey key, const std::string& value) = 0;
    virtual void storePicture(const TagPicture*, const TagLib::ByteVector&,
                              const VQTagLibPropertyImageAttributes*) {}
    virtual void clear() = 0;
    void noteChange() { m_isChanged = true; }

  private:
    bool m_isChanged = false;
};

} // namespace lorimel
