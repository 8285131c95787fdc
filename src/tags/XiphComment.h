#pragma once

#include <flacpicture.h>
#include <tbytevector.h>

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "tags/TagKeys.h"

// A Vorbis comment: a list of "NAME=value", in which a name may occur several times and means the same in any
// letter case. Entries that are not changed keep their place and their bytes.
class VQXiphComment {
  public:
    VQXiphComment() = default;
    explicit VQXiphComment(const TagLib::ByteVector& data);
    TagLib::ByteVector render() const;

    std::vector<std::string> values(std::string_view name) const;
    void setValues(std::string_view name, const std::vector<std::string>& values);

    // Takes the fields that are missing here.
    void merge(const VQXiphComment& other);
    void removeAll() { m_entries.clear(); }

    bool isEmpty() const { return m_entries.empty(); }
    std::set<std::string> names() const; // in lower case

    // Calls the visitor with each picture in the comment until it answers false.
    void enumeratePictures(const std::function<bool(const TagLib::FLAC::Picture&)>& visitor) const;

  private:
    std::string m_vendor;
    std::vector<std::string> m_entries;
};

// The fields of a song. Several names may stand for one key: the first with a value is read, all are written.
std::string VQXiphTagRead(const VQXiphComment& comment, VQTagKey key);
void VQXiphTagWrite(VQXiphComment& comment, VQTagKey key, const std::string& text);
