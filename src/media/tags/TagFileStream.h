#pragma once

#include <taglib.h>
#include <tbytevector.h>
#include <tiostream.h>

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "files/FileHandle.h"
#include "files/FilePlace.h"
#include "files/SoleUse.h"

namespace lorimel {

class FileReplacement;
struct FileChange;

// What TagLib counts places in a file with.
#if TAGLIB_MAJOR_VERSION < 2
using TagLibPlace = unsigned long;
#else
using TagLibPlace = TagLib::offset_t;
#endif

// A file for the classes of TagLib to read and edit. Their changes stay in memory, where reading sees them,
// until `commit` brings them to the disk: all of them, or none.
class TagFileStream final : public TagLib::IOStream {
  public:
    // To save a song that was read before, its path must still be without links, and until it is saved nobody
    // else can write it. Throws FileError when that cannot be, or FileInUse.
    enum Mode { ForReading, ForSaving };
    explicit TagFileStream(std::string path, Mode mode = ForReading);

    // Throws FileError, and the file is as it was. When others have changed it since it was opened, or are
    // about to, the edits no longer fit: that is a FileInUse.
    void commit();

    // The same for a damaged file that was repaired. The old one stays beside it, with ".bak" behind its
    // name, and `isGood` may refuse the new one before it takes its place.
    using Check = std::function<bool(const std::string& newFile)>;
    void commitRepair(const Check& isGood);

    // Forgets the changes and opens the file anew, to read it.
    void reopen();

    // For a look at many files: of a large picture only the beginning is read.
    void setSkimming(bool isSkimming) { m_isSkimming = isSkimming; }
    bool isSkimming() const { return m_isSkimming; }
    TagLib::ByteVector readPicture(unsigned long length);

    TagLib::FileName name() const override { return m_path.c_str(); }
    bool isOpen() const override { return m_file.isopen(); }
    // Where the opened file lies, without links, and its state.
    std::string realPath() const;
    const FileStamp& stamp() const { return m_stamp; }
    std::int64_t openedAt() const { return m_openedAt; } // a file that takes the place is made later
    bool readOnly() const override;

    void seek(long offset, Position from = Beginning) override;
    long tell() const override { return m_position; }
    long length() override { return m_length; }
    TagLib::ByteVector readBlock(unsigned long length) override;
    // The caller keeps to the length of the file.
    void read(long position, char* target, long length);

    void writeBlock(const TagLib::ByteVector& data) override;
    void insert(const TagLib::ByteVector& data, TagLibPlace start, unsigned long replace) override;
    void removeBlock(TagLibPlace start, unsigned long length) override;
    void truncate(long length) override;

  private:
    // The edited file is a row of pieces: stretches of the file as it was opened, and new bytes.
    struct Piece {
        long length;
        long offset;              // in the opened file; -1 for new bytes
        TagLib::ByteVector bytes; // the new ones
        bool isNew() const { return offset < 0; }
        bool isMovedTo(long start) const { return !isNew() && offset != start; }
    };
    void start();
    void openForReading();
    void openForSaving();
    void release();
    void edit(long start, long length, const TagLib::ByteVector& bytes);
    std::size_t splitAt(long position);
    void readOpened(long offset, char* target, long length);
    long movedLength() const;
    void keepSmallMoves();
    void reserve();
    bool overwrite();
    bool changeClone(const FileChange& change);
    void replace();
    void replaceBy(FileReplacement& replacement);
    void writeAllTo(FileReplacement& target);

    std::string m_path;
    const Mode m_mode;
    std::optional<FilePlace> m_place;
    VQFileHandle m_file;
    FileStamp m_stamp;
    std::int64_t m_openedAt = FileStamp::beforeAllToCome();
    // While it is saved: against our own processes, and against writers.
    SaveLock m_lock;
    std::optional<FileLease> m_lease;
    mutable std::optional<bool> m_isReadOnly;
    bool m_isSkimming = false;
    long m_length = 0, m_position = 0;
    std::vector<Piece> m_pieces;

    // What lies around the last short reads, also at the end of the file. Tags are full of numbers that are
    // read one by one.
    struct Window {
        long offset = 0;
        std::vector<char> bytes = {};
    };
    std::array<Window, 2> m_windows;
};

} // namespace lorimel
