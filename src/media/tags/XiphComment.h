#pragma once

#include <tbytevector.h>

#include <string>
#include <string_view>
#include <vector>

#include "tags/Tag.h"

namespace lorimel {

// A Vorbis comment: a list of "NAME=value", in which a name may occur several times and means the same in any
// letter case. Entries that are not changed keep their place and their bytes.
class XiphComment final : public Tag {
  public:
    XiphComment() = default;
    explicit XiphComment(const TagLib::ByteVector& data);
    TagLib::ByteVector render(long = 0, long = 0) const override;

    std::vector<std::string> values(std::string_view name) const;
    void setValues(std::string_view name, const std::vector<std::string>& values);

    std::uint32_t format() const override;
    int fieldCount() const override { return int(m_entries.size()); }
    std::string read(VQTagKey key) const override;
    std::vector<TagPicture> pictures() const override;

  private:
    void store(VQTagKey key, const std::string& value) override;
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_entries.clear(); }

    std::string m_vendor;
    std::vector<std::string> m_entries;
};

// The fields of a song. Several names may stand for one key: the first with a value is read, all are written.
std::string VQXiphTagRead(const XiphComment& comment, VQTagKey key);
void VQXiphTagWrite(XiphComment& comment, VQTagKey key, const std::string& text);

} // namespace lorimel
