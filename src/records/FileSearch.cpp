#include "records/FileSearch.h"

#include "core/Directory.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "core/Url.h"
#include "tags/VQTagLibPropertyFile.h"

namespace {

void addFile(const std::string& path, VQTagLibFoundFiles& found) {
    if (!VQTagFileIsSupportedExtension(path)) return found.nonMedia.push_back(path);
    found.supported.push_back(path);
    found.supportedExtensions.insert(QString::fromStdString(VQFileExt::GetLowerExtension(path)).mid(1));
}

} // namespace

VQTagLibFoundFiles VQTagLibFindFiles(const std::vector<std::string>& items,
                                     const VQTagLibRecordArrayController::AddBlocks& blocks) {
    VQTagLibFoundFiles found;
    std::vector<std::string> pending;
    for (const std::string& item : items) pending.push_back(VQURLToPath(item));
    while (!pending.empty()) {
        if (blocks.stopTest && blocks.stopTest()) return {};
        const std::string path = pending.back();
        pending.pop_back();
        if (VQFileInfo::IsFile(path)) addFile(path, found);
        if (!VQFileInfo::IsDirectory(path)) continue;
        for (VQDirectoryEnumeratorAll entries(path); entries.IsOpen(); entries.Next()) {
            if (entries.EntryName().starts_with('.') || entries.EntryIsSymlink()) continue;
            if (entries.EntryIsFolder()) pending.push_back(entries.EntryPath());
            if (entries.EntryIsFile()) addFile(entries.EntryPath(), found);
        }
    }
    return found;
}
