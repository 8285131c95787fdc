#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <functional>
#include <set>
#include <string_view>
#include <vector>

#include "tags/TagFileStream.h"

namespace lorimel {

// The atoms of an MP4 file, as far as tags need them: the list of items inside "moov", and every table that
// tells where the sound is.
class MP4Atoms {
  public:
    struct Atom {
        TagLib::ByteVector type; // four bytes
        long offset = 0, headSize = 0, size = 0;
        long start() const { return offset + headSize; } // of the content
        long end() const { return offset + size; }
        explicit operator bool() const { return size > 0; }
    };

    explicit MP4Atoms(TagFileStream& stream) : m_stream(stream) { find(); }

    // False when the file is no MP4 file, or too damaged to be changed.
    bool isValid() const { return bool(m_moov); }

    long soundSize() const { return m_soundSize; }
    // Everywhere in "moov" where others look for texts, and of samples where there are more than bytes.
    long countValues() const { return countValues(m_moov, 0); }

    // The bytes inside the list of items; none when the file has no such list.
    TagLib::ByteVector items() const;
    // Throws when the file is too damaged for that.
    void setItems(const TagLib::ByteVector& bytes);

    static TagLib::ByteVector makeAtom(std::string_view type, const TagLib::ByteVector& content);

  private:
    using Visitor = std::function<void(const Atom&)>;

    void find();
    long countValues(const Atom& atom, int depth) const;
    Atom read(long offset, long end) const;
    long forEach(long start, long end, const Visitor& visitor) const;
    Atom child(const Atom& parent, std::string_view type) const;
    long childrenStart(const Atom& atom) const;
    long childrenEnd(const Atom& atom) const;
    long endForOthers(const Atom& atom, long end, int depth) const;

    void replace(long start, long length, TagLib::ByteVector bytes, const std::vector<Atom>& parents,
                 bool isBehindKept = false);
    void addItems(const TagLib::ByteVector& list);
    void replaceItems(const TagLib::ByteVector& list);
    long takeFromFreeAtom(long delta);
    void growParents(const std::vector<Atom>& parents, long delta);
    void moveOffsets(const Atom& atom, long behind, long delta, int depth, std::set<long>& tables);

    TagFileStream& m_stream;
    long m_soundSize = 0;
    Atom m_moov, m_udta, m_meta, m_ilst; // of size 0 when missing
};

} // namespace lorimel
