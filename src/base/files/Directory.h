#pragma once

#include <dirent.h>

#include <string>
#include <string_view>

namespace lorimel {

// Lists every entry of one folder, "." and ".." included:
//
//   for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next())
//       if (!entries.IsDotEntry()) ...
//
// A folder that could be opened always has a first entry. The path of a file lists the folder it lies in.
class VQDirectoryEnumeratorAll {
  public:
    VQDirectoryEnumeratorAll() = default;
    explicit VQDirectoryEnumeratorAll(std::string_view path) { Open(path); }
    ~VQDirectoryEnumeratorAll() { Close(); }
    VQDirectoryEnumeratorAll(const VQDirectoryEnumeratorAll&) = delete;
    VQDirectoryEnumeratorAll& operator=(const VQDirectoryEnumeratorAll&) = delete;

    bool Open(std::string_view path);
    void Close();
    bool Next();

    // True while an entry is held; the questions below are about that entry.
    bool IsOpen() const { return m_entry != nullptr; }

    std::string_view EntryName() const { return m_entry->d_name; }
    bool IsDotEntry() const;

    // The listed folder and the name. Valid until the next call of `Next`.
    const std::string& EntryPath();

    // Mostly answered by the listing itself. A link is what it leads to; `EntryIsSymlink` tells it apart.
    bool EntryIsFolder() const { return m_type == DT_DIR; }
    bool EntryIsFile() const { return m_type == DT_REG; }
    bool EntryIsSymlink() const { return m_isSymlink; }

  private:
    unsigned char askType(int flags) const;

    DIR* m_stream = nullptr;
    const dirent* m_entry = nullptr;
    std::string m_path; // the folder with "/", and behind it the name once it was asked for
    size_t m_folderLength = 0;
    unsigned char m_type = DT_UNKNOWN;
    bool m_isSymlink = false;
};

} // namespace lorimel
