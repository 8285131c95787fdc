#include <fcntl.h>
#include <unistd.h>

#include <QTemporaryDir>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "Ratio.h"
#include "worklist/WorkList.h"

namespace {

// Albums of ten songs, ten albums of each artist, in "small" and in a folder beside it that is four times as
// large. The playlist names all songs of the large one.
constexpr int smallCount = 25'000, largeCount = 4 * smallCount;

struct Collection {
    Collection() {
        make(small, smallCount);
        make(large, largeCount);
        std::ofstream list(playlist);
        list << "#EXTM3U\n";
        for (const auto& entry : std::filesystem::recursive_directory_iterator(large))
            if (!entry.is_directory())
                list << "#EXTINF:123,Artist - Title\n" << entry.path().native() << '\n';
    }

    static void make(const std::string& folder, int count) {
        for (int song = 0; song < count; ++song) {
            const std::string album =
                folder + "/Artist " + std::to_string(song / 100) + "/Album " + std::to_string(song / 10);
            if (song % 10 == 0) std::filesystem::create_directories(album);
            const std::string path = album + "/0" + std::to_string(song % 10) + " - The name of a song.flac";
            const int file = open(path.c_str(), O_CREAT | O_WRONLY, 0666);
            if (write(file, "fLaC", 4) != 4) std::abort();
            close(file);
        }
    }

    const QTemporaryDir folder;
    const std::string small = folder.path().toStdString() + "/small";
    const std::string large = folder.path().toStdString() + "/large";
    const std::string playlist = folder.path().toStdString() + "/all.m3u";
};

const Collection& collection() {
    static const Collection made;
    return made;
}

void addItems(benchmark::State& state, const std::string& path, int count) {
    for (auto _ : state) {
        VQCList list;
        if (list.AddItems({path}) < count) state.SkipWithError("not all songs were found");
    }
}

void addLarge(benchmark::State& state) {
    addItems(state, collection().large, largeCount);
}

const Ratio find("find 100,000 songs", 3, addLarge, "find -size +0", [](benchmark::State& state) {
    const std::string command = "find '" + collection().large + "' -size +0 > /dev/null";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("find failed");
});

const Ratio growth("find 100,000 songs, growth", 6, addLarge, "a quarter of them",
                   [](benchmark::State& state) { addItems(state, collection().small, smallCount); });

const Ratio playlist(
    "open a playlist of 100,000 songs", 1,
    [](benchmark::State& state) { addItems(state, collection().playlist, largeCount); }, "one second",
    [](benchmark::State& state) {
        for (auto _ : state) std::this_thread::sleep_for(std::chrono::seconds(1));
    });

} // namespace
