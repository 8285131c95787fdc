#pragma once

#include <tbytevector.h>

#include <string>
#include <string_view>
#include <vector>

#include "tags/TagKeys.h"

// The texts in the INFO list of a WAV file. Those that are not changed keep their place and their bytes.
class VQRIFFInfo {
  public:
    VQRIFFInfo() = default;
    explicit VQRIFFInfo(const TagLib::ByteVector& content); // what stands behind "INFO"
    TagLib::ByteVector render() const;

    std::string text(std::string_view id) const;
    void setText(std::string_view id, const std::string& text);

    // Takes the texts that are missing here.
    void merge(const VQRIFFInfo& other);

    bool isEmpty() const { return m_entries.empty(); }
    int fieldCount() const { return int(m_entries.size()); }

  private:
    struct Entry {
        std::string id;
        TagLib::ByteVector bytes;
    };
    std::vector<Entry> m_entries;
};

// Only some of the fields of a song have a place in such a list.
bool VQRIFFInfoHolds(VQTagKey key);

// Several texts may stand for one key: the first that is not empty is read, all are written.
std::string VQRIFFInfoTagRead(const VQRIFFInfo& info, VQTagKey key);
void VQRIFFInfoTagWrite(VQRIFFInfo& info, VQTagKey key, const std::string& text);
