#pragma once

#include <cstdint>
#include <functional>
#include <random>
#include <string>

namespace lorimel {

// What this process changes in its files, and what of it has reached the disk. There is only one.
class RecordedDisk {
  public:
    // Calls the function before every step that others could see, or that others could come before.
    static void record(std::function<void()> atEachStep);
    // Takes so many pieces no more: of the first one a part arrives.
    static void fillUp(int writes);

    // Ends the process as a power failure does: of what was not brought to the disk, each block can be
    // missing. In the logs, too.
    [[noreturn]] static void losePower(const std::string& songs, const std::string& logs,
                                       std::mt19937& chance);

    // Others have written the file and brought it to the disk.
    static void forget(int file);

    // The next one reports that the last bytes have not arrived.
    static void failNextFlush();

    // A stick knows no file without a name and no exchange of names, and on some shares only whole files can
    // be written.
    enum Kind { Ext4, Btrfs, Stick, Share };
    static void behaveLike(Kind kind);

    // Whether it notes whole seconds only. They pass quickly there.
    static void keepWholeSeconds(bool keep);
};

} // namespace lorimel
