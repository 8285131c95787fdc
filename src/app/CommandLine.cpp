/*
 * Sorts the arguments into an answer, a complaint, or a command with a list of absolute paths.
 * Only the first argument can be an option; all behind it are files. Nothing is printed here: the
 * texts are left to the caller.
 */
#include "app/CommandLine.h"

#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Url.h"
#include "platform/AppInfo.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

constexpr char help[] = R"(Usage: lorimel [OPTION] [FILE]...
Shows the tags of audio files in a table, where they can be edited.

A FILE is a song, a folder, a playlist or a CUE sheet: its path, or its address (file:///...).

  --new-window         open another window
  --new-tab            open another tab in the window in front
  --import-from-music  choose a playlist of the music library and open its songs
  --reload-music       choose one that the music library reads again

  --help               show this text
  --version            show the version
  --                   what follows is a FILE, whatever it looks like
)";

// The desktop offers them beside the program's icon.
constexpr struct {
    // The second name is the one under which the command is sent to the window. A new option needs
    // its line in the help text as well.
    std::string_view option;
    const char* command;
} commands[] = {
    {"--new-window", "newWindow"},
    {"--new-tab", "newTab"},
    {"--import-from-music", "loadFromMusic"},
    {"--reload-music", "reloadMusic"},
};

} // namespace

// Names that begin with "-" are files, too: in a folder from the internet "lorimel *" may meet any name.
CommandLine CommandLine::read(const std::vector<std::string>& arguments, const std::string& folder) {
    const std::string option = arguments.empty() ? std::string() : arguments.front();
    CommandLine line;
    if (option == "--help") line.answer = help;
    if (option == "--version")
        line.answer = (VQBundleGetName() + u' ' + VQBundleGetShortVersion() + u'\n').toStdString();
    if (!line.answer.empty()) return line;
    for (const auto& [name, command] : commands)
        if (option == name) line.command = command;
    const bool hasOption = option == "--" || !line.command.empty();
    // hasOption counts as 0 or 1: behind "--new-tab" the files begin with the second argument,
    // without an option with the first.
    for (auto argument = arguments.begin() + hasOption; argument != arguments.end(); ++argument) {
        const std::string path = VQURLToPath(*argument);
        // Arguments that yield no path are dropped. "a.mp3" seen from "/music" becomes
        // "/music/a.mp3".
        if (!path.empty())
            line.paths.push_back(VQPathStandardize(path.starts_with('/') ? path : folder + '/' + path));
    }
    // Without an option the first path belongs to this argument. "-x.mp3" is thus a song if it
    // exists, and a mistyped option if not. Behind "--" it never gets here, and missingFiles can
    // report it.
    if (!hasOption && option.starts_with('-') && !VQFileSystem::PathExists(line.paths.front()))
        line.complaint =
            "lorimel: unknown option " + withoutTerminalCodes(option, '?') + "\nTry 'lorimel --help'.\n";
    return line;
}

std::string CommandLine::missingFiles() const {
    // Stays empty when nothing is missing, so the caller can print it without asking.
    std::string lines;
    for (const std::string& path : paths)
        if (isURLOfFile(path) && !VQFileSystem::PathExists(path))
            lines += "lorimel: no such file: " + withoutTerminalCodes(path, '?') + '\n';
    return lines;
}

} // namespace lorimel
