#pragma once

#include <string>
#include <vector>

namespace lorimel {

// What the program was started with.
struct CommandLine {
    std::string answer;             // to an option, after which nothing else happens
    std::string complaint;          // about a mistyped one, after which nothing happens either
    std::string command;            // to run, as menus name it
    std::vector<std::string> paths; // absolute

    // Without the program's own name. Relative paths are seen from the folder.
    static CommandLine read(const std::vector<std::string>& arguments, const std::string& folder);

    // For the terminal: "No such file: song.mp3"; each on a line.
    std::string missingFiles() const;
};

} // namespace lorimel
