#pragma once

#include <tiostream.h>

#include <string>
#include <vector>

// A file for the classes of TagLib to read and edit. Their changes stay in memory, where reading sees them,
// until `commit` brings them to the disk: all of them, or none.
class TagFileStream final : public TagLib::IOStream {
  public:
    explicit TagFileStream(std::string path);
    ~TagFileStream() override;

    // On false the file is as it was, and so are the changes in memory.
    bool commit();

    // Forgets the changes and opens the file anew.
    void reopen();

    TagLib::FileName name() const override { return m_path.c_str(); }
    TagLib::ByteVector readBlock(unsigned long length) override;
    void writeBlock(const TagLib::ByteVector& data) override;
    void insert(const TagLib::ByteVector& data, unsigned long start, unsigned long replace) override;
    void removeBlock(unsigned long start, unsigned long length) override;
    void truncate(long length) override;
    bool readOnly() const override;
    bool isOpen() const override { return m_file >= 0; }
    void seek(long offset, Position position = Beginning) override;
    long tell() const override { return m_position; }
    long length() override { return m_length; }

  private:
    // The edited file is a row of pieces: stretches of the old file, and new bytes.
    struct Piece {
        long length;
        long offset;             // in the old file; -1 for new bytes
        TagLib::ByteVector data; // the new bytes
        bool isNew() const { return offset < 0; }
    };

    void close();
    std::size_t splitAt(long position);
    void replace(long start, long length, const TagLib::ByteVector& data);
    void readOld(long offset, char* target, long length);
    bool nothingMoves() const;
    bool overwrite();
    bool writeAnew();

    std::string m_path;
    int m_file = -1;
    long m_length = 0, m_position = 0;
    std::vector<Piece> m_pieces;
    bool m_changed = false;

    std::vector<char> m_window; // what was read last around a small piece
    long m_windowOffset = 0;
};
