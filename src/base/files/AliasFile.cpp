#include <QtEndian>
#include <climits>
#include <vector>

#include "files/FileBytes.h"
#include "files/FileInfo.h"
#include "files/FileStamp.h"
#include "files/Path.h"
#include "files/SystemFolders.h"

using namespace std::string_view_literals;

namespace lorimel {

namespace {

constexpr auto signature = "book\0\0\0\0mark\0\0\0\0"sv;
constexpr std::int64_t maximumSize = 0x4000;

// The records of an alias file: each a size, a type and its bytes, at an offset from the first one. What the
// file does not hold reads as 0 or as empty.
class Records {
  public:
    explicit Records(std::string_view file) : m_bytes(file) {
        m_bytes = from(number(signature.size())); // the size of the header
    }

    // The names on the way from the root to the target; none when one of them cannot be read.
    std::vector<std::string_view> targetPath() const {
        constexpr uint32_t pathKey = 0x1004, textType = 0x101, listType = 0x601;
        const uint32_t contents = number(0);
        const std::string_view list = record(offsetOf(pathKey, contents), listType);
        std::vector<std::string_view> names;
        size_t length = 0;
        for (size_t at = 0; at + 4 <= list.size(); at += 4) {
            names.push_back(record(qFromLittleEndian<quint32>(list.data() + at), textType));
            length += names.back().size() + 1;
            if (names.back().empty() || length > PATH_MAX) return {};
        }
        return names;
    }

  private:
    std::string_view from(size_t offset) const { return m_bytes.substr(std::min(offset, m_bytes.size())); }

    uint32_t number(size_t offset) const {
        const std::string_view bytes = from(offset);
        return bytes.size() < 4 ? 0 : qFromLittleEndian<quint32>(bytes.data());
    }

    std::string_view record(size_t offset, uint32_t type) const {
        return number(offset + 4) == type ? from(offset + 8).substr(0, number(offset)) : std::string_view();
    }

    // The table of contents: five numbers, the last of which counts the entries of key, offset and a spare.
    size_t offsetOf(uint32_t key, size_t contents) const {
        const size_t count = std::min<size_t>(number(contents + 16), m_bytes.size() / 12);
        for (size_t entry = contents + 20; entry < contents + 20 + 12 * count; entry += 12)
            if (number(entry) == key) return number(entry + 4);
        return m_bytes.size();
    }

    std::string_view m_bytes;
};

std::string join(std::string folder, const std::vector<std::string_view>& names, size_t first) {
    for (size_t i = first; i < names.size(); ++i) folder = VQPathJoin::JoinEntry(folder, names[i]);
    return folder;
}

} // namespace

bool VQIsAliasFile(std::string_view path) {
    const FileStamp file = FileStamp::of(path);
    if (!file.isOrdinary() || file.size > maximumSize) return false;
    return VQFileLoad(path, signature.size()) == signature;
}

std::string VQAliasFileResolve(std::string_view path) {
    if (!VQIsAliasFile(path)) return {};
    const std::string file = VQFileLoad(path).value_or(std::string());
    const auto names = Records(file).targetPath();
    if (names.empty()) return {};
    std::string target = join("/", names, 0);
    if (VQFileSystem::PathExists(target)) return target;

    // The disk with both files was known as /Volumes/NAME when the alias was made, and lies elsewhere now.
    const size_t first = names[0] == "Volumes" ? 2 : 0;
    for (std::string folder = VQPath::GetFolderFromPath(path); !folder.empty() && folder != "/";
         folder = VQPath::GetFolderFromPath(folder)) {
        target = join(folder, names, first);
        if (first < names.size() && VQFileSystem::PathExists(target)) return target;
    }
    return {};
}

} // namespace lorimel
