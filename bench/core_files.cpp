/*
 * Measures how fast the program's directory enumerator walks a tree of 20,000 files, against the
 * standard library and against nftw of the C library. The tree is made once in a temporary folder
 * and shared by all of them. Each walk adds up the lengths of the file paths, so that each must
 * really build them.
 */
#include <ftw.h>

#include <QTemporaryDir>
#include <filesystem>
#include <fstream>

#include "Ratio.h"
#include "files/Directory.h"

using namespace lorimel;

namespace {

// 20,000 songs in 2,000 albums of 200 artists.
const std::string& collection() {
    // Static like the path, so the tree stays until the program ends and is then removed.
    static const QTemporaryDir folder;
    static const std::string path = [] {
        for (int album = 0; album < 2000; ++album) {
            // Ten albums to an artist: album 1999 lies in "Artist 199".
            const std::filesystem::path albumFolder = std::filesystem::path(folder.path().toStdString()) /
                                                      ("Artist " + std::to_string(album / 10)) /
                                                      ("Album " + std::to_string(album));
            std::filesystem::create_directories(albumFolder);
            // Opening the stream creates the file and the end of the statement closes it. The
            // files stay empty, as only their names are read.
            for (int song = 0; song < 10; ++song)
                std::ofstream(albumFolder / ("0" + std::to_string(song) + " - The name of a song.flac"));
        }
        return folder.path().toStdString();
    }();
    return path;
}

// Global because nftw takes a plain function, which can't capture anything.
size_t pathBytes = 0; // all three look at the path of every file

// Calls itself for each folder, with one enumerator open at each level: the root, the artist, the
// album.
void list(const std::string& folder) {
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next()) {
        // Without this, "." would lead back into the same folder without end.
        if (entries.IsDotEntry()) continue;
        if (entries.EntryIsFolder())
            list(entries.EntryPath());
        else
            pathBytes += entries.EntryPath().size();
    }
}

void listOurs(benchmark::State& state) {
    // Fetched before the loop, so that making the tree is not timed.
    const std::string& folder = collection();
    for (auto _ : state) list(folder);
}

const Ratio standardLibrary("list 20,000 files", 1, listOurs, "recursive_directory_iterator",
                            [](benchmark::State& state) {
                                const std::string& folder = collection();
                                for (auto _ : state)
                                    for (const auto& entry :
                                         std::filesystem::recursive_directory_iterator(folder))
                                        if (!entry.is_directory()) pathBytes += entry.path().native().size();
                            });

const Ratio treeWalk("walk 20,000 files", 1, listOurs, "nftw", [](benchmark::State& state) {
    const std::string& folder = collection();
    for (auto _ : state)
        nftw(
            folder.c_str(),
            [](const char* path, const struct stat*, int type, FTW*) {
                if (type == FTW_F) pathBytes += std::string_view(path).size();
                // Zero lets nftw go on; any other value would end the walk.
                return 0;
            },
            64, FTW_PHYS);
});

} // namespace
