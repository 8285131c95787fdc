#pragma once

#include <tbytevector.h>

#include <string>
#include <string_view>
#include <vector>

#include "tags/Tag.h"

namespace lorimel {

// The texts in the INFO list of a WAV file. Those that are not changed keep their place and their bytes.
class RIFFInfo final : public Tag {
  public:
    RIFFInfo() = default;
    explicit RIFFInfo(const TagLib::ByteVector& content); // what stands behind "INFO"
    TagLib::ByteVector render(long = 0, long = 0) const override;

    std::string text(std::string_view id) const;
    void setText(std::string_view id, const std::string& text);

    std::uint32_t format() const override;
    int fieldCount() const override { return int(m_entries.size()) + !m_rest.isEmpty(); }
    std::string read(VQTagKey key) const override;
    bool canHold(VQTagKey key, const std::string& value) const override;

  private:
    void store(VQTagKey key, const std::string& value) override;
    void clear() override { *this = {}; }

    struct Entry {
        std::string id;
        TagLib::ByteVector bytes;
    };
    std::vector<Entry> m_entries;
    TagLib::ByteVector m_rest; // of a damaged list
};

// Several texts may stand for one key: the first that is not empty is read, all are written.
std::string VQRIFFInfoTagRead(const RIFFInfo& info, VQTagKey key);
void VQRIFFInfoTagWrite(RIFFInfo& info, VQTagKey key, const std::string& text);

} // namespace lorimel
