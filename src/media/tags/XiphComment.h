#pragma once

#include <tbytevector.h>

#include <string>
#include <string_view>
#include <vector>

#include "tags/FieldTag.h"

namespace lorimel {

// A Vorbis comment: a list of "NAME=value", in which a name may occur several times and means the same in any
// letter case. Entries that are not changed keep their place and their bytes.
class XiphComment final : public FieldTag {
  public:
    explicit XiphComment(const TagLib::ByteVector& data = {});
    TagLib::ByteVector render(long = 0, long = 0) const override;

    Texts values(std::string_view name) const override;
    void setValues(std::string_view name, const Texts& values) override;

    std::uint32_t format() const override;
    int fieldCount() const override { return int(m_entries.size()); }
    std::vector<TagPicture> pictures() const override;

  private:
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_entries.clear(); }

    std::string m_vendor;
    std::vector<std::string> m_entries;
};

} // namespace lorimel
