/*
 * Looks up a text by its key in the top dictionary of a property list. The first bytes choose the
 * reader: BinaryList, which starts from the end of the file and follows offsets to the root
 * object, or tinyxml2 for everything else. Binary reads pass through one range check, so a damaged
 * file gives zeros and empty text. A missing key, an unreadable file and an empty value all look
 * the same to the caller.
 */
#include "worklist/PropertyList.h"

#include <cstdint>

#include "text/JsonXml.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

// Eight bytes of signature, then objects, then a table of their offsets, and 32 bytes that tell where that
// table is. Whatever does not fit into the file reads as 0 or as empty.
class BinaryList {
  public:
    static constexpr std::string_view signature = "bplist";

    explicit BinaryList(std::string_view file) : m_file(file) {
        constexpr std::size_t trailerSize = 32;
        // A file too short for signature and trailer leaves the fields at 0. With an object count
        // of 0, objectAt finds nothing and the lookup ends empty.
        if (file.size() < signature.size() + trailerSize) return;
        const std::size_t trailer = file.size() - trailerSize;
        m_offsetSize = number(trailer + 6, 1);
        m_referenceSize = number(trailer + 7, 1);
        m_objectCount = number(trailer + 8, 8);
        m_root = number(trailer + 16, 8);
        m_offsetTable = number(trailer + 24, 8);
    }

    std::string textInRoot(std::string_view key) const {
        const Object root = objectAt(m_root);
        // More entries than the file has bytes cannot be real; the limit keeps the loop short when
        // the count is damaged.
        if (root.kind != Dictionary || root.count > m_file.size()) return {};
        // All references to keys, then all references to values.
        for (std::uint64_t i = 0; i < root.count; ++i) {
            const Object name = objectAt(referenceAt(root, i));
            // With three entries, references 0 to 2 are keys and 3 to 5 their values, so key 1
            // goes with reference 4.
            if (name.kind == Ascii && name.count == key.size() && bytes(name.content, name.count) == key)
                return text(objectAt(referenceAt(root, root.count + i)));
        }
        return {};
    }

  private:
    enum Kind { Number = 1, Ascii = 5, Utf16 = 6, Dictionary = 13 };
    struct Object {
        std::uint64_t kind = 0, count = 0, content = 0; // the offset behind kind and count
    };

    std::string_view bytes(std::uint64_t offset, std::uint64_t size) const {
        // Subtracting from the file size, rather than adding to the offset, keeps huge values from
        // wrapping around and passing the test.
        const bool areThere = offset <= m_file.size() && size <= m_file.size() - offset;
        return areThere ? m_file.substr(offset, size) : std::string_view();
    }

    std::uint64_t number(std::uint64_t offset, std::uint64_t size) const {
        std::uint64_t value = 0;
        // The highest byte comes first: 01 2C gives 300. Without the cast, a negative char would
        // fill the upper bits with ones.
        for (const char byte : bytes(offset, size)) value = value << 8 | static_cast<unsigned char>(byte);
        return value;
    }

    std::uint64_t referenceAt(const Object& dictionary, std::uint64_t index) const {
        return number(dictionary.content + index * m_referenceSize, m_referenceSize);
    }

    Object objectAt(std::uint64_t index) const {
        if (index >= m_objectCount) return {};
        const std::uint64_t offset = number(m_offsetTable + index * m_offsetSize, m_offsetSize);
        const std::uint64_t marker = number(offset, 1);
        Object object{marker >> 4, marker & 15, offset + 1};
        constexpr std::uint64_t countFollows = 15;
        // The marker D2 is a dictionary of 2 entries. In 5F 10 14 the low half is 15, so the count
        // follows as a number: 10 says that it takes one byte, 14 makes it 20, and the text begins
        // three bytes after the marker.
        if (object.kind != Number && object.count == countFollows) {
            const std::uint64_t size = std::uint64_t(1) << (number(offset + 1, 1) & 3);
            object.count = number(offset + 2, size);
            object.content = offset + 2 + size;
        }
        return object;
    }

    std::string text(const Object& object) const {
        if (object.kind == Ascii) return std::string(bytes(object.content, object.count));
        if (object.kind != Utf16 || object.count > m_file.size()) return {};
        // The count is in units of two bytes. The test above also keeps the doubling from
        // overflowing.
        const std::string units(bytes(object.content, 2 * object.count));
        return VQTextDecodeBOM("\xFE\xFF" + units).value_or(std::string());
    }

    std::string_view m_file;
    std::uint64_t m_offsetSize = 0, m_referenceSize = 0, m_objectCount = 0, m_root = 0, m_offsetTable = 0;
};

std::string textInXML(std::string_view file, std::string_view key) {
    tinyxml2::XMLDocument document;
    if (!parseXML(document, file)) return {};
    const tinyxml2::XMLConstHandle root(&document);
    // A handle passes a missing element on as null, so a file without this structure just skips
    // the loop.
    const auto* entry =
        root.FirstChildElement("plist").FirstChildElement("dict").FirstChildElement("key").ToElement();
    for (; entry; entry = entry->NextSiblingElement("key")) {
        const auto* value = entry->NextSiblingElement();
        if (entry->GetText() && entry->GetText() == key && value && value->GetText()) return value->GetText();
    }
    return {};
}

} // namespace

std::string propertyListText(std::string_view file, std::string_view key) {
    if (file.starts_with(BinaryList::signature)) return BinaryList(file).textInRoot(key);
    return textInXML(file, key);
}

} // namespace lorimel
