#pragma once

#include <string>

namespace lorimel {

// While it exists, the files of a folder lie on a drive that takes its time. A network drive answers many
// requests at once, each after 5 ms. A disk with an arm answers one after the other, and the arm has to move
// to each file.
class SlowDrive {
  public:
    enum Kind { Network, Arm };
    SlowDrive(const std::string& folder, Kind kind);
    ~SlowDrive();
    SlowDrive(const SlowDrive&) = delete;
    SlowDrive& operator=(const SlowDrive&) = delete;

    // For what is read past the functions of the system that the drive knows.
    static void request(const std::string& path);
};

} // namespace lorimel
