/*
 * Walks a folder with readdir, holding one entry at a time, and closes the stream by itself behind
 * the last one, which is how a loop over IsOpen ends.
 */
#include "files/Directory.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/SystemPath.h"

namespace lorimel {

bool VQDirectoryEnumeratorAll::Open(std::string_view path) {
    Close();
    m_path = path;
    m_stream = opendir(SystemPath(m_path));
    if (!m_stream && errno == ENOTDIR && VQFileInfo::IsFile(path)) {
        m_path = VQPath::GetFolderFromPath(path);
        m_stream = opendir(SystemPath(m_path));
    }
    if (!m_stream) return false;
    if (!m_path.ends_with('/')) m_path += '/';
    m_folderLength = m_path.size();
    return Next();
}

void VQDirectoryEnumeratorAll::Close() {
    if (m_stream) closedir(m_stream);
    m_stream = nullptr;
    m_entry = nullptr;
}

bool VQDirectoryEnumeratorAll::Next() {
    m_entry = m_stream ? readdir(m_stream) : nullptr;
    if (!m_entry) {
        Close();
        return false;
    }
    m_type = m_entry->d_type;
    // Some file systems leave the type out of the listing, so it has to be asked for.
    if (m_type == DT_UNKNOWN) m_type = askType(AT_SYMLINK_NOFOLLOW);
    m_isSymlink = m_type == DT_LNK;
    // Now through the link. If its target is missing the type is DT_UNKNOWN, neither file nor
    // folder, but the entry still counts as a link.
    if (m_isSymlink) m_type = askType(0);
    return true;
}

bool VQDirectoryEnumeratorAll::IsDotEntry() const {
    const std::string_view name = EntryName();
    return name == "." || name == "..";
}

const std::string& VQDirectoryEnumeratorAll::EntryPath() {
    // Cuts off the name added by an earlier call.
    m_path.resize(m_folderLength);
    return m_path += EntryName();
}

unsigned char VQDirectoryEnumeratorAll::askType(int flags) const {
    struct stat status;
    // Relative to the open folder, so no path has to be built.
    if (fstatat(dirfd(m_stream), m_entry->d_name, &status, flags) != 0) return DT_UNKNOWN;
    return IFTODT(status.st_mode);
}

} // namespace lorimel
