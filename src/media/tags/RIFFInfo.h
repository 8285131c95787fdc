#pragma once

#include <tbytevector.h>

#include <string>
#include <string_view>
#include <vector>

#include "tags/FieldTag.h"

namespace lorimel {

// The texts in the INFO list of a WAV file. Those that are not changed keep their place and their bytes.
class RIFFInfo final : public FieldTag {
  public:
    explicit RIFFInfo(const TagLib::ByteVector& content = {}); // what stands behind "INFO"
    TagLib::ByteVector render(long = 0, long = 0) const override;

    Texts values(std::string_view id) const override;
    void setValues(std::string_view id, const Texts& values) override;

    std::uint32_t format() const override;
    int fieldCount() const override { return int(m_entries.size()) + !m_rest.isEmpty(); }

  private:
    void clear() override { *this = RIFFInfo(); }

    struct Entry {
        std::string id;
        TagLib::ByteVector bytes;
    };
    std::vector<Entry> m_entries;
    TagLib::ByteVector m_rest; // of a damaged list
};

} // namespace lorimel
