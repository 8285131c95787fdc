/*
 * Times a music library of 100,000 songs in a temporary folder: searching, adding, exporting and
 * listing playlists. library() makes and fills it at the first call, and the functions that need
 * it call it ahead of their loop, so that filling stays out of the time. They share this one
 * library, so songs that addSong adds are there for those that run later. The export has a library
 * and a folder of its own.
 */
#include "music/MusicLibrary.h"

#include <QTemporaryDir>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "Ratio.h"
#include "Songs.h"
#include "jobs/Job.h"
#include "music/ExportFiles.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int artists = 1'000, albums = 10, songsOfAlbum = 10; // 100,000 songs

// The folder is made before the library that lies in it, and statics go in reverse order, so the
// library is destroyed before its files are removed.
const std::string& musicFolder() {
    static const QTemporaryDir folder;
    static const std::string path = folder.path().toStdString();
    return path;
}

void fill(MusicLibrary& library) {
    // Has to live until the end of the function, so that it spans all the songs and the playlist.
    const auto together = library.batch();
    for (int artist = 0; artist < artists; ++artist) {
        for (int album = 0; album < albums; ++album) {
            const std::string folder =
                musicFolder() + "/Artist " + std::to_string(artist) + "/Album " + std::to_string(album);
            std::filesystem::create_directories(folder);
            for (int song = 0; song < songsOfAlbum; ++song) {
                const std::string path = folder + "/Song " + std::to_string(song) + ".mp3";
                // One byte holds no tags to read, so the names come from the list below. The
                // stream is a temporary and has closed the file by the end of the line.
                std::ofstream(path).put('x');
                library.takeOver(path, {},
                                 {{u"name"_s, u"Song %1 of %2"_s.arg(song).arg(album)},
                                  {u"album"_s, u"Album %1 of %2"_s.arg(album).arg(artist)},
                                  {u"artist"_s, u"Artist %1"_s.arg(artist)},
                                  {u"genre"_s, u"Rock"_s},
                                  {u"trackNumber"_s, song + 1},
                                  {u"year"_s, 1999}});
            }
        }
    }
    library.createPlaylist(u"Road Trip"_s);
}

MusicLibrary& library() {
    static MusicLibrary& filled = [&]() -> MusicLibrary& {
        static MusicLibrary library(musicFolder(), musicFolder() + "/.database/music.sqlite");
        fill(library);
        return library;
    }();
    return filled;
}

// Gives back a default playlist when none has the name.
MusicPlaylist playlist(const QString& name) {
    for (const MusicPlaylist& playlist : library().playlists())
        if (playlist.name == name) return playlist;
    return {};
}

void search(benchmark::State& state) {
    library();
    // Each artist has one "Song 5 of 7": songs and albums count from 0 to 9, so no longer number
    // matches as well. That makes 1,000 hits.
    for (auto _ : state)
        if (library().search(MusicLibrary::SearchIn::Name, u"song 5 of 7"_s).size() != artists)
            state.SkipWithError("songs are missing");
}

// Reads its tags and writes them and the playlist to the disk.
void addSong(benchmark::State& state) {
    // Static, as the benchmark library may call the function again with more iterations, and
    // copy_file fails on a path that exists.
    static int number = 0;
    const MusicPlaylist roadTrip = playlist(u"Road Trip"_s);
    for (auto _ : state) {
        state.PauseTiming();
        const std::string path = musicFolder() + "/new " + std::to_string(++number) + ".mp3";
        std::filesystem::copy_file(songFolder() + "/0.mp3", path);
        state.ResumeTiming();
        const Song song = Song::read(path);
        if (!library().add({song}, roadTrip) || !library().takeOver(path, song))
            state.SkipWithError("cannot be added");
    }
}

// As they lie in a table, each with a file of its own.
QList<Song> songsOfTable(const std::string& folder) {
    constexpr int count = 100'000;
    QList<Song> songs(count);
    // Taken once before the work is handed out: each call writes its own element through the
    // pointer, and none of them makes the list detach.
    Song* const made = songs.data();
    VQProcessInterfaceStd nobody;
    const auto make = [&](int number) {
        const std::string album = folder + "/" + std::to_string(number / 10),
                          path = album + "/" + std::to_string(number) + ".mp3";
        std::filesystem::create_directories(album);
        std::filesystem::copy_file(songFolder() + "/0.mp3", path);
        Song song = Song::read(path);
        song.set("title", u"Song %1"_s.arg(number));
        song.set("album", u"Album %1"_s.arg(number / 10));
        made[number] = song;
    };
    inOrder(nobody, count, make, [](int) {});
    return songs;
}

void exportSongs(benchmark::State& state) {
    const QTemporaryDir folder;
    const std::string path = folder.path().toStdString();
    // The export gets no library as an argument, so the shared one is replaced beforehand.
    MusicLibrary::replaceShared(std::make_unique<MusicLibrary>(path + "/Music", path + "/music.sqlite"));
    const QList<Song> songs = songsOfTable(path);
    VQProcessInterfaceStd nobody;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        const MusicExport result =
            VQScriptingBridgeiTunesExportFilesToPlaylist(nobody, u"Everything"_s, songs);
        if (result.joined.size() != std::size_t(songs.size())) state.SkipWithError("songs are missing");
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

void allowedForExport(benchmark::State& state) {
    constexpr int seconds = 15;
    // Does no work: with a limit of 1 the export passes at up to 15 s.
    for (auto _ : state) state.SetIterationTime(seconds);
}

void listPlaylists(benchmark::State& state) {
    MusicLibrary& filled = library();
    for (auto _ : state) benchmark::DoNotOptimize(filled.playlists());
}

// As after the start of the program.
void findPlaylists(benchmark::State& state) {
    library();
    // A new library object for each round, which cannot use what an earlier object held in memory.
    for (auto _ : state) benchmark::DoNotOptimize(MusicLibrary(musicFolder(), {}).playlists());
}

void walkFolders(benchmark::State& state) {
    library();
    for (auto _ : state)
        for (const auto& entry : std::filesystem::recursive_directory_iterator(musicFolder()))
            benchmark::DoNotOptimize(entry.is_directory());
}

const Ratio searching("search 100,000 tracks", 1, search, "what is allowed", allowedTime<50'000>);
const Ratio adding("a new track beside 100,000", 1, addSong, "what is allowed", allowedTime<50'000>);
const Ratio exporting("export 100,000 songs to a new playlist", 1, exportSongs, "what is allowed",
                      allowedForExport, Ratio::ToldSeconds);
const Ratio listing("list the playlists in 11,000 folders", 1, listPlaylists, "what is allowed",
                    allowedTime<50'000>);
const Ratio finding("the same for the first time", 1, findPlaylists, "std::filesystem walks there",
                    walkFolders);

} // namespace
