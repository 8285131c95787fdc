#pragma once

#include <tbytevector.h>

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tags/Tag.h"

namespace lorimel {

enum class ID3v2Version { v3 = 3, v4 = 4 };

// One frame as a tag of that version has it. It keeps its bytes until it is written.
class ID3v2Frame {
  public:
    explicit ID3v2Frame(std::string_view id) : m_id(id) {}
    ID3v2Frame(std::string_view id, unsigned char status, unsigned char format,
               const TagLib::ByteVector& bytes, ID3v2Version version);

    // Four letters, also when the tag is older.
    const std::string& id() const { return m_id; }
    // Of a text whose name the user or a program has chosen.
    const std::string& userName() const { return m_userName; }

    // Nothing when the content is encrypted or damaged.
    std::optional<TagLib::ByteVector> content(ID3v2Version version) const;
    void setContent(const TagLib::ByteVector& content, ID3v2Version version);

    // Texts, comments and lyrics.
    struct Text {
        std::string language = {}, description = {};
        std::vector<std::string> values = {};
    };
    std::optional<Text> text(ID3v2Version version) const;
    void setText(const Text& text, ID3v2Version version);
    // Writes the text anew in the encoding that `setText` gives it. False when that changes nothing.
    bool encodeText(ID3v2Version version);

    std::optional<TagPicture> picture(ID3v2Version version) const;
    void setPicture(const TagLib::ByteVector& data, const VQTagLibPropertyImageAttributes& attributes,
                    ID3v2Version version);

    void convert(ID3v2Version from, ID3v2Version to);
    // Adds the parts of which the frame consists in a file.
    void appendTo(std::vector<TagLib::ByteVector>& parts, ID3v2Version version) const;

  private:
    void convertContent(TagLib::ByteVector& content, ID3v2Version from, ID3v2Version to);

    std::string m_id, m_userName;
    unsigned char m_status = 0, m_format = 0; // the flags
    TagLib::ByteVector m_bytes;
};

} // namespace lorimel
