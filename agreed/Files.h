#pragma once

#include "files/FileHandle.h"
#include "files/FileOperations.h"

namespace lorimel {

class VQProcessInterface;

// ---- Open files

// Opens or creates a file for reading and writing and waits for a shared lock. Without the lock the file is
// opened all the same when it keeps its content; a file to be emptied is left alone then and stays closed.
enum class FileContent { Keep, Empty };
VQFileHandle VQFileOpenLocked(std::string_view path, unsigned timeoutMs, FileContent content);

// A new or emptied file that nobody else has locked; closed when somebody has.
class VQFileWriter : public VQFileHandle {
  public:
    explicit VQFileWriter(std::string_view path);
};

// In whole seconds since 1970.
std::optional<std::int64_t> modificationTimeOf(const VQFileHandle& file);
std::optional<std::int64_t> accessTimeOf(const VQFileHandle& file);
bool setModificationTime(const VQFileHandle& file, std::int64_t seconds);

// ---- Paths

std::int64_t VQPathGetModificationTime(std::string_view path); // 0 without a file
bool VQRemoveDirectory(std::string_view path);
bool VQFileRename(std::string_view from, std::string_view to);

// Removes the file at the path when it goes out of scope.
class VQScopedFileRemove {
  public:
    explicit VQScopedFileRemove(std::string path) : m_path(std::move(path)) {}
    ~VQScopedFileRemove() { VQFileOperations::RemoveFile(m_path); }
    VQScopedFileRemove(const VQScopedFileRemove&) = delete;
    VQScopedFileRemove& operator=(const VQScopedFileRemove&) = delete;

  private:
    std::string m_path;
};

// On a disc, or on a drive that can be taken out, on which nothing can be written.
bool VQPathIsOnReadOnlyVolume(std::string_view path);

// "*" stands for any run of characters, "?" for one byte. A "*" that meets a "*" of the name is that
// character.
bool VQWildcardMatch(std::string_view pattern, std::string_view name);

// Takes no notice of the case of ASCII letters.
bool VQWildcardMatchNoCase(std::string_view pattern, std::string_view name);

// ---- Whole files

// Makes an empty file of a new name in the user's temporary folder. Empty when that is impossible.
std::string VQTempFileCreate();

std::string VQMD5HexDigestOfFile(std::string_view path, std::uint32_t chunkSize);

// Replaces the content of the file; makes the file when it is missing. `VQFileLoad` reads a whole file.
bool VQFileWriteData(std::string_view path, std::string_view bytes);

namespace VQFileOperations {

// Copies content and modification time. False when anything could not be read or written, when the user
// stopped it, and, without touching anything, when both paths are the same file.
bool CopyFile(std::string_view from, std::string_view to);
bool CopyFile(VQProcessInterface& process, std::string_view from, std::string_view to);

} // namespace VQFileOperations

} // namespace lorimel
