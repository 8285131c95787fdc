/*
 * Times how long VQCList::AddItems takes to gather 100,000 songs from a folder or a playlist. It
 * is held against the find command, against a quarter of the same folder and against a fixed time.
 * The first benchmark that asks for the collection builds it, and the others share it.
 */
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

using namespace lorimel;

namespace {

constexpr int count = 100'000;

// Four folders with a quarter of the songs in each, ten songs on an album, ten albums of an artist. A
// playlist names all of them.
struct Collection {
    Collection() {
        std::ofstream list(playlist);
        list << "#EXTM3U\n";
        for (int song = 0; song < count; ++song) {
            // Song 25,010 goes to folder 1, artist 250, album 2501, as the first of its ten. Only
            // that first one creates the folders of the album.
            const std::string album = songs + '/' + std::to_string(4 * song / count) + "/Artist " +
                                      std::to_string(song / 100) + "/Album " + std::to_string(song / 10);
            if (song % 10 == 0) std::filesystem::create_directories(album);
            const std::string path = album + "/0" + std::to_string(song % 10) + " - The name of a song.flac";
            close(open(path.c_str(), O_CREAT | O_WRONLY, 0666));
            list << "#EXTINF:123,Artist - Title\n" << path << '\n';
        }
    }

    // Members are made in this order, so the folder has to stay ahead of the paths derived from
    // it. The constructor's body needs them all.
    const QTemporaryDir folder;
    const std::string songs = folder.path().toStdString() + "/songs";
    const std::string quarter = songs + "/0";
    const std::string playlist = folder.path().toStdString() + "/all.m3u";
};

const Collection& collection() {
    static const Collection made;
    return made;
}

void addItems(benchmark::State& state, const std::string& path, int songs) {
    // The first time also brings the folders into the cache.
    if (VQCList().AddItems({path}) < songs) state.SkipWithError("not all songs were found");
    // Each pass fills a new list, so none finds its songs there already.
    for (auto _ : state) VQCList().AddItems({path});
}

void addFolder(benchmark::State& state) {
    addItems(state, collection().songs, count);
}

const Ratio find("find 100,000 songs", 3, addFolder, "find -size +0", [](benchmark::State& state) {
    // The files are empty, so none matches, but find has to look up the size of each one instead
    // of its name alone.
    const std::string command = "find '" + collection().songs + "' -size +0 > /dev/null";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("find failed");
});

// 4 would be in proportion, 16 its square.
const Ratio growth("find 100,000 songs, growth", 7, addFolder, "a quarter of them",
                   [](benchmark::State& state) { addItems(state, collection().quarter, count / 4); });

const Ratio playlist(
    "open a playlist of 100,000 songs", 1,
    [](benchmark::State& state) { addItems(state, collection().playlist, count); }, "one second",
    allowedTime<1'000'000>);

} // namespace
