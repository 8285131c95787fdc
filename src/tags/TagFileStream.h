#pragma once

#include <sys/stat.h>
#include <tbytevector.h>
#include <tiostream.h>

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/FileHandle.h"

// A file for the classes of TagLib to read and edit. Their changes stay in memory, where reading sees them,
// until `commit` brings them to the disk: all of them, or none.
class TagFileStream final : public TagLib::IOStream {
  public:
    // A file that will be changed is best opened for it at once.
    enum Mode { ForReading, ForWriting };
    explicit TagFileStream(std::string path, Mode mode = ForReading);

    // On false the file is as it was. It also is when it has changed since it was opened: then the edits no
    // longer fit.
    [[nodiscard]] bool commit();

    // The same for a damaged file that was repaired. The old one stays beside it, with ".bak" behind its
    // name, and `isGood` may refuse the new one before it takes its place.
    using Check = std::function<bool(const std::string& newFile)>;
    [[nodiscard]] bool commitRepair(const Check& isGood);

    // Forgets the changes and opens the file anew.
    void reopen();

    // For a look at many files: of a large picture only the beginning is read. Nothing can be committed then.
    void setSkimming(bool isSkimming) { m_isSkimming = isSkimming; }
    bool isSkimming() const { return m_isSkimming; }
    TagLib::ByteVector readPicture(unsigned long length);

    TagLib::FileName name() const override { return m_path.c_str(); }
    bool isOpen() const override { return m_file.isopen(); }
    bool readOnly() const override;

    void seek(long offset, Position from = Beginning) override;
    long tell() const override { return m_position; }
    long length() override { return m_length; }
    TagLib::ByteVector readBlock(unsigned long length) override;

    void writeBlock(const TagLib::ByteVector& data) override;
    void insert(const TagLib::ByteVector& data, unsigned long start, unsigned long replace) override;
    void removeBlock(unsigned long start, unsigned long length) override;
    void truncate(long length) override;

  private:
    // The edited file is a row of pieces: stretches of the file as it was opened, and new bytes.
    struct Piece {
        long length;
        long offset;              // in the opened file; -1 for new bytes
        TagLib::ByteVector bytes; // the new ones
        bool isNew() const { return offset < 0; }
    };
    // Tells one state of one file from all others.
    struct Identity {
        Identity() = default;
        explicit Identity(const struct stat& status);
        std::uint64_t device = 0, number = 0;
        std::int64_t size = 0, seconds = 0, nanoseconds = 0;
        bool operator==(const Identity&) const = default;
    };
    bool isStillTheOpenedFile() const;

    void start();
    void edit(long start, long length, const TagLib::ByteVector& bytes);
    std::size_t splitAt(long position);
    void readOpened(long offset, char* target, long length);
    bool keepSmallMoves();
    bool onlyOverwrites() const;
    bool overwrite();
    bool writeAnew(const Check& isGood = {});
    bool writeAllTo(VQFileHandle& target);

    std::string m_path;
    VQFileHandle m_file;
    Identity m_identity;
    Mode m_mode;
    bool m_canWrite = false; // through the open file
    mutable std::optional<bool> m_isWritable;
    bool m_isSkimming = false;
    long m_length = 0, m_position = 0;
    std::vector<Piece> m_pieces;

    // What lies around the last short read. Tags are full of numbers that are read one by one.
    std::vector<char> m_window;
    long m_windowOffset = 0;
};
