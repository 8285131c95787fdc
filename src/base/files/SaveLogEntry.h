#pragma once

#include <QFile>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "files/FileChange.h"
#include "files/FilePlace.h"

namespace lorimel {

// One block before and after a change. Most of a tag only moves when a text in front of it gets longer, so
// the old block is the new one moved, and the log holds little more than the rest of it.
struct BlockHead {
    std::int64_t start;
    std::uint64_t before, after; // checksums
    std::int64_t moved;          // by so many bytes to the back; below 0 to the front
};
struct ChangedBlock : BlockHead {
    std::string_view rest; // the old bytes that the new block no longer has
};

// What a log tells of a song: enough to take its change back, whichever blocks have reached the disk.
struct SaveLogEntry {
    static constexpr char begun = 'b', settled = 's'; // on the disk, or somebody else's now
    std::int64_t place = 0;                           // of its state, in the log
    bool isSettled = false;
    std::string path = {}; // where the song was; only its number and its bytes tell which one it is
    FileStamp song = {};   // its numbers, birth and size before the change
    std::int64_t sizeAfter = 0;
    std::uint64_t cutOff = 0; // checksum of the new block where the file ended, as long as it has not grown
    std::vector<ChangedBlock> blocks = {}; // in their order

    // Leaves the change what differs from the song, which is as it was before. Gives the log what it has to
    // know of that, piece by piece, and answers the place of the first one; none when the log does not take
    // it.
    using AddToLog = std::function<std::optional<std::int64_t>(std::string piece)>;
    static std::optional<std::int64_t> write(const VQFileHandle& file, const FileStamp& song,
                                             FileChange& change, const AddToLog& add);
    // All from this place on that were written to the end, of a log that may be damaged and outlives them.
    static std::vector<SaveLogEntry> allIn(std::string_view log, std::size_t place);

    // Disks and, on some of them, songs have other numbers each time.
    bool canBeOf(const FileStamp& found, const std::string& foundAt) const {
        if (path == foundAt) return isBornAtSameTime(found);
        return song.madeAt == found.madeAt && (song.madeAt || song.number == found.number);
    }
    // In some time zone: FAT keeps the time of the clock on the wall.
    bool isBornAtSameTime(const FileStamp& found) const {
        constexpr std::int64_t quarter = 15 * 60 * std::int64_t(1'000'000'000), day = 96 * quarter;
        const std::int64_t difference = found.madeAt - song.madeAt;
        return difference % quarter == 0 && difference >= -day && difference <= day;
    }
    bool isCertainlyOf(const FileStamp& found, const std::string& foundAt) const {
        return path == foundAt || (song.madeAt && song.number == found.number);
    }

    // `Torn`: some blocks are as before the change and the others as after it, so that it was cut off.
    // `TooLong`: only its end was still to be cut off. With any other bytes the song is somebody else's work.
    enum Find { Untouched, Done, Torn, TooLong, Other };
    Find lookAt(const VQFileHandle& file) const;
    // Both are false when the disk does not take all of it.
    bool takeBack(const VQFileHandle& file) const;
    bool cutEnd(const VQFileHandle& file) const;
};

// What a log begins with. Earlier versions look there for the system that has its songs in memory.
constexpr std::string_view logHead = "????????????????????????????????????";

// A whole log, however large, without a copy in memory.
class SaveLogContent {
  public:
    SaveLogContent(const VQFileHandle& log, std::int64_t size);
    std::string_view bytes() const { return m_bytes; }
    std::vector<SaveLogEntry> entries() const { return SaveLogEntry::allIn(m_bytes, logHead.size()); }

  private:
    QFile m_file;
    std::string_view m_bytes;
};

} // namespace lorimel
