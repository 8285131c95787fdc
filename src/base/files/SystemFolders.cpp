/*
 * Finds or makes the folders the program uses for its data, its cache and its temporary files.
 * Folders that must be private are made with mkdir and mode 0700. One that exists already goes
 * through isPrivateFolder, and a failed check has two outcomes: the temporary folder is passed
 * over for the next candidate, while the folder in the user's own data or cache gets its mode
 * changed.
 */
#include "files/SystemFolders.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QFile>
#include <QStandardPaths>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <random>

#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "platform/AppInfo.h"

namespace lorimel {

namespace {

std::string standardFolder(QStandardPaths::StandardLocation location) {
    return QFile::encodeName(QStandardPaths::writableLocation(location)).toStdString();
}

// Others can neither enter it nor have put it there.
bool isPrivateFolder(const std::string& path) {
    struct stat status;
    // lstat does not follow links, so a link to a folder fails S_ISDIR. The mask 077 covers group
    // and others: 0700 passes, while 0750 leaves 050 and is refused.
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & 077) == 0;
}

std::string privateFolder(const std::string& parent) {
    const std::string folder = VQPathJoin::Join(parent, VQBaseAppInfoGetCompanyKey());
    // mkdir makes one level at a time, so the parent has to exist first.
    VQFileOperations::MakeDirectories(parent);
    // It may be there from a time when others could look into it.
    if (mkdir(folder.c_str(), 0700) != 0 && !isPrivateFolder(folder)) chmod(folder.c_str(), 0700);
    return folder;
}

std::string randomLetters(size_t count) {
    std::random_device random;
    std::string letters;
    while (letters.size() < count) letters += char('a' + random() % 26);
    return letters;
}

} // namespace

std::string VQSystemFolders::TemporaryDirectory() {
    const std::string name = "lorimel-" + std::to_string(geteuid());
    std::error_code error;
    // Everybody may write into the first one: a folder of that name may be somebody else's.
    for (const std::string& parent : {std::filesystem::temp_directory_path(error).native(),
                                      standardFolder(QStandardPaths::GenericCacheLocation)}) {
        if (!VQFileOperations::MakeDirectories(parent)) continue;
        const std::string folder = VQPathJoin::JoinEntry(parent, name);
        // mkdir also fails on a name that exists, even if it is a link; what stands there is then
        // accepted only after the check.
        if (mkdir(folder.c_str(), 0700) == 0 || isPrivateFolder(folder)) return folder;
    }
    return {};
}

std::string VQUserApplicationSupportFolder() {
    return standardFolder(QStandardPaths::GenericDataLocation);
}

std::string VQAppSupportFolder(std::string_view subfolder) {
    const std::string folder = VQPathJoin::Join(privateFolder(VQUserApplicationSupportFolder()), subfolder);
    VQFileOperations::MakeDirectories(folder);
    return folder;
}

std::string appCacheFolder() {
    return privateFolder(standardFolder(QStandardPaths::GenericCacheLocation));
}

std::string VQPrivateFrameworksPath() {
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error).native();
    // A program in /opt/x/bin gets /opt/x/lib/lorimel.
    const std::string folder = VQPathStandardize(VQPath::GetFolderFromPath(program) + "/../lib/lorimel");
    return VQFileSystem::FolderExists(folder) ? folder : std::string();
}

std::string VQGetUserName() {
    for (const char* variable : {"LOGNAME", "USER"})
        if (const char* name = std::getenv(variable); name && *name) return name;
    return {};
}

std::string VQTempFileCreateInFolder(std::string_view folder, std::string_view suffix) {
    for (int attempt = 0; attempt < 100; ++attempt) {
        // Eight letters give 26^8, about 209 billion names, so a second attempt is rare.
        const std::string path = VQPathJoin::Join(folder, "ATF" + randomLetters(8), suffix);
        const int file = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666);
        if (file >= 0) {
            close(file);
            return path;
        }
        // Another name helps only against a name that is taken; a missing folder or a full disk
        // would fail again.
        if (errno != EEXIST) break;
    }
    return {};
}

} // namespace lorimel
