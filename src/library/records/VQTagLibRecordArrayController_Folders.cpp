/*
 * Derives the window title's folder names from where the records' files lie, and picks out records
 * whose files the table lacks. The summary is computed when first asked for and kept until records
 * are added or removed.
 */
#include <algorithm>
#include <map>

#include "files/Path.h"
#include "records/VQTagLibRecordArrayController_Private.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int countedLevels = 6; // the folder of a file and five above it

struct FolderCount {
    std::string path;
    int count;
    qsizetype depth; // "/" has 1
};

// The folder with most files first; of equal ones the longest path, which is the deepest of a branch.
std::vector<FolderCount> countFolders(const Records& records) {
    std::map<std::string, int> direct, all;
    auto last = direct.end(); // mostly the songs of a folder follow each other
    for (const VQTagLibRecordPtr& record : records) {
        std::string folder = VQPath::GetFolderFromPath(record->path());
        if (last == direct.end() || last->first != folder) last = direct.try_emplace(std::move(folder)).first;
        ++last->second;
    }
    // Each folder passes its count on to those above it: 3 files in /m/rock/live and 2 in
    // /m/rock/studio give 5 for both /m/rock and /m. The sort then puts /m/rock before /m, as its
    // path is longer.
    for (const auto& [path, count] : direct) {
        std::string folder = path;
        for (int level = 0; level < countedLevels && folder.size() > 1; ++level) {
            all[folder] += count;
            folder = VQPath::GetFolderFromPath(folder);
        }
    }
    std::vector<FolderCount> folders;
    for (const auto& [path, count] : all)
        folders.push_back({path, count, 1 + std::count(path.begin(), path.end(), '/')});
    std::stable_sort(folders.begin(), folders.end(), [](const FolderCount& a, const FolderCount& b) {
        return a.count != b.count ? a.count > b.count : a.path.size() > b.path.size();
    });
    return folders;
}

QString nameOfFolder(const std::string& path) {
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(path));
}

VQTagLibRecordArrayController::FolderSummary summarizeFolders(const Records& records) {
    if (records.isEmpty()) return {};
    std::vector<FolderCount> folders = countFolders(records);
    // Folders at the top level, such as /m, say too little for a title. If nothing else remains,
    // the number of files takes their place.
    std::erase_if(folders, [](const FolderCount& folder) { return folder.depth <= 2; });
    if (folders.empty()) return {countPhrase(int(records.size()), u"file"_s), {}};

    const FolderCount& main = folders.front();
    VQTagLibRecordArrayController::FolderSummary result = {nameOfFolder(main.path), main.path};
    int others = 0;
    for (size_t i = 1; i < folders.size() && others < 3; ++i) {
        // Only folders as deep as the main one are named beside it, so its own parents and
        // subfolders stay out. Two get names and a third ends the list, as in "rock, jazz, pop and
        // others".
        if (folders[i].depth != main.depth) continue;
        result.summary += ++others < 3 ? ", "_L1 + nameOfFolder(folders[i].path) : u" and others"_s;
    }
    return result;
}

} // namespace

// It is asked for after every edit; saving never moves a file to another folder.
VQTagLibRecordArrayController::FolderSummary VQTagLibRecordArrayController::folderSummary() const {
    if (!d->folderSummary) d->folderSummary = summarizeFolders(d->all);
    return *d->folderSummary;
}

// Compares paths byte by byte, not records, so a new record of a file that is already in the table
// is left out, even if a filter hides the old one.
Records VQTagLibRecordArrayController::objectsWithoutRecords(const Records& records) const {
    QSet<QByteArray> known;
    const auto key = [](const VQTagLibRecordPtr& record) {
        return QByteArray::fromStdString(record->path());
    };
    for (const VQTagLibRecordPtr& record : d->all) known.insert(key(record));
    Records result = records;
    result.removeIf([&](const VQTagLibRecordPtr& record) { return known.contains(key(record)); });
    return result;
}

} // namespace lorimel
