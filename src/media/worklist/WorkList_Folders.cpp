#include <sys/stat.h>

#include <algorithm>
#include <charconv>

#include "files/Directory.h"
#include "files/FileOperations.h"
#include "files/FileReplace.h"
#include "files/Path.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

namespace {

std::uint64_t leadingNumber(std::string_view name) {
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    return error == std::errc::result_out_of_range ? UINT64_MAX : number;
}

// By the numbers in front when all names have one, else byte by byte.
void sortNames(std::vector<std::string>& names) {
    const auto hasNumber = [](const std::string& name) { return isDigitByte(name.front()); };
    const auto numberFirst = [](const std::string& name) {
        return std::pair(leadingNumber(name), std::string_view(name));
    };
    if (std::ranges::all_of(names, hasNumber))
        std::ranges::sort(names, {}, numberFirst);
    else
        std::ranges::sort(names);
}

// Of a save during which the program was killed.
void removeLeftover(const std::string& path) try {
    removeInterrupted(FilePlace(FilePlace::resolve(path)));
} catch (const FileError&) { // the folder is gone
}

} // namespace

int VQCListImpl::ScanFolder(const WorkListSource& source) {
    const std::string& folder = source.path;
    std::optional<WorkListNestedStep> step;
    if (!source.isInFolder) step.emplace(source.process);
    const std::size_t shownFrom =
        source.isInFolder ? source.shownFrom : VQPath::GetFolderFromPath(folder).size();
    ShowFolder(source.process, std::string_view(folder).substr(shownFrom));
    AddToCommonFolder(folder);

    std::vector<std::string> names, files, playlists; // folders first
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen() && !IsStopRequested(); entries.Next()) {
        const std::string_view name = entries.EntryName();
        if (isInterrupted(name)) removeLeftover(entries.EntryPath());
        if (name.starts_with('.') || entries.EntryIsSymlink()) continue;
        if (entries.EntryIsFolder())
            names.emplace_back(name);
        else if (entries.EntryIsFile())
            (VQPlaylistFormatOfPath(entries.EntryPath()) ? playlists : files).emplace_back(name);
    }
    std::ranges::sort(names);
    sortNames(files);
    std::ranges::sort(playlists);

    const std::size_t folderCount = names.size();
    std::ranges::move(files, std::back_inserter(names));
    std::ranges::move(playlists, std::back_inserter(names));
    return AddEach(source.process, names.size(), [&](std::size_t i, VQProcessInterface& part) {
        return ProcessItem({.path = VQPathJoin::JoinEntry(folder, names[i]),
                            .process = part,
                            .itemFlags = source.itemFlags,
                            .isInFolder = true,
                            .fileType = mode_t(i < folderCount ? S_IFDIR : S_IFREG),
                            .shownFrom = shownFrom});
    });
}

void VQCListImpl::AddToCommonFolder(std::string_view folder) {
    VQPathCommonFolder(m_commonFolder, folder, PathCommonFolderUnchecked | PathCommonFolderOfFolder);
}

void VQCListImpl::ShowFolder(VQProcessInterface& process, std::string_view path) {
    constexpr qint64 pauseMs = 100;
    constexpr std::size_t longest = 40;
    const qint64 now = Clock::monotonicMs();
    if (now < m_nextFolderShownAt) return;
    m_nextFolderShownAt = now + pauseMs;
    path = path.substr(std::min(path.find_first_not_of('/'), path.size()));
    const std::string condensed = VQPath::CondensePath(path, longest + 1);
    process.setMessage("Scanning " + (condensed.empty() ? std::string(path) : condensed), Message_Main);
}

} // namespace lorimel
