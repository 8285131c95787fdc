#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "songs/Fields.h"

namespace lorimel {

// Names a field of a song, or a piece of its path: "artist2", "album2", "file0", "folder0" and so on. Any
// other name does not compile.
class TagName : public std::string_view {
  public:
    consteval TagName(const char* name) : std::string_view(name) {
        if (!isField(*this) && !isPieceOfPath(*this)) noSuchName();
    }
    constexpr TagName(Field field) : std::string_view(field.row().name) {}

  private:
    static constexpr bool isField(std::string_view name) {
        for (const FieldRow& row : fieldRows)
            if (row.name == name) return true;
        return false;
    }
    static constexpr bool isPieceOfPath(std::string_view name) {
        for (const std::string_view piece : {"file", "folder", "artist", "album"})
            if (name.starts_with(piece) && name.find_first_not_of("0123456789", piece.size()) == name.npos)
                return name.size() > piece.size();
        return false;
    }
    static void noSuchName(); // never defined: nobody can call it while compiling
};

// Texts by the names of what they are. Every source of tags answers in this form; an empty text is no value.
class TagDictionary : public std::map<TagName, std::string, std::less<>> {
  public:
    struct Tag {
        TagName name;
        std::string value;
    };
    TagDictionary() = default;
    TagDictionary(std::initializer_list<Tag> tags) {
        for (const Tag& tag : tags) emplace(tag.name, tag.value);
    }
};

// Empty when there is none.
const std::string& valueOf(const TagDictionary& tags, TagName name);
// The number at its beginning: 7 for "07/12"; 0 when there is none.
int numberOf(const TagDictionary& tags, TagName name);

// The one way in which the values of two sources meet. Empty ones never count.
enum class Merge { Replace, FillGaps };
void merge(TagDictionary& tags, const TagDictionary& others, Merge how);

} // namespace lorimel
