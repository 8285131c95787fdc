/*
 * Compares opening and saving songs on slow drives with TagLib doing the same work. SlowDrive
 * plays the drive for a folder, and SlowFile reports to it the requests that TagLib's reading and
 * writing would cause. Opening leaves the files alone, so those benchmarks share one collection
 * for each kind of drive; saving changes tags and names, so each of those makes a collection of
 * its own. The slow drive is set up after the files are there, since making them is not measured.
 */
#include <fileref.h>
#include <mpegfile.h>
#include <tfilestream.h>
#include <tpropertymap.h>

#include <QImage>
#include <QTemporaryDir>
#include <filesystem>
#include <future>

#include "Ratio.h"
#include "SlowDrive.h"
#include "Songs.h"
#include "files/SaveJournal.h"
#include "jobs/Job.h"
#include "records/SongJobs.h"
#include "tags/TagFileStream.h"
#include "tags/VQTagFile.h"

using namespace lorimel;

// Songs on drives that let the program wait.

namespace {

constexpr int songsOfAlbum = 12;

struct Collection {
    // Drives lie on disks of their own: what the program learns of one would count for the other.
    explicit Collection(int count, const char* disk = "/tmp")
        : folder(QString::fromLatin1(disk) + QStringLiteral("/lorimel-bench")) {
        // Lies beside the drive's folder and not in it, or it would be opened as one song too
        // many.
        const std::string original = folder.path().toStdString() + "/original.mp3";
        std::filesystem::copy_file(songFolder() + "/0.mp3", original);
        const auto song = VQTagFile::createWithPath(original, VQTagFile::ForWriting);
        QImage cover(200, 200, QImage::Format_RGB32);
        // Noise, so that the cover doesn't shrink to nothing when it is packed. The product wraps
        // around in unsigned arithmetic; i = 201 is the second pixel of the second row.
        for (int i = 0; i < 200 * 200; ++i) cover.setPixel(i % 200, i / 200, QRgb(i * 2654435761u));
        song->setimg(cover);
        song->save();
        for (int i = 0; i < count; ++i) {
            // Twelve songs to a folder: song 11 is the last in "Album 0", song 12 the first in
            // "Album 1".
            const std::string album = drive + "/Album " + std::to_string(i / songsOfAlbum);
            std::filesystem::create_directories(album);
            paths.push_back(album + "/Song " + std::to_string(i) + ".mp3");
            // Real copies and not links, so that saving one song leaves the others as they are.
            std::filesystem::copy_file(original, paths.back());
        }
    }

    // Declared before the path of the drive, which is made from it. The files go when the
    // collection goes.
    const QTemporaryDir folder;
    const std::string drive = folder.path().toStdString() + "/drive";
    std::vector<std::string> paths;
};

// Buffers as much as the C library does.
class SlowFile : public TagLib::FileStream {
  public:
    explicit SlowFile(const std::string& path) : FileStream(path.c_str()), m_path(path) {
        // Opening the file is a request of its own.
        SlowDrive::request(path);
    }
    TagLib::ByteVector readBlock(unsigned long length) override {
        const long start = tell(), end = start + long(length);
        // A read is free if it lies wholly within the 4,096 bytes from the last one that was paid
        // for. After a read at 0, one from 10 to 100 costs nothing, while one from 4,000 to 4,200
        // costs a request and moves the buffer to 4,000. A longer read costs one request too,
        // whatever its length.
        if (start < m_buffered || end > m_buffered + 4096) {
            SlowDrive::request(m_path);
            m_buffered = start;
        }
        return FileStream::readBlock(length);
    }
    void writeBlock(const TagLib::ByteVector& data) override {
        SlowDrive::request(m_path);
        FileStream::writeBlock(data);
    }
    // When it needs more room, what stands behind is read and written piece by piece.
    void insert(const TagLib::ByteVector& data, TagLibPlace start, unsigned long replace) override {
        // Only what the data exceeds the replaced part by has to be made room for. With 1,000
        // bytes in place of 200 at the start of a file of 10,000, the growth is 800: 13 pieces
        // from 200 on, each read and written, make 26 requests. Without growth nothing moves, and
        // nothing is added here.
        const long growth = long(data.size()) - long(replace);
        for (long moved = long(start) + long(replace); growth > 0 && moved < length(); moved += growth)
            for (int request = 0; request < 2; ++request) SlowDrive::request(m_path);
        FileStream::insert(data, start, replace);
    }

  private:
    const std::string m_path;
    // The buffer then ends at 0, so the first read of the file always costs a request.
    long m_buffered = -4096;
};

// 90 albums and 20.
constexpr int many = 1'080, few = 240;

const Collection& collectionOn(SlowDrive::Kind kind) {
    // Both are made at the first call, whichever kind is asked for, and serve all later ones.
    static const Collection network(many), arm(few, "/dev/shm");
    return kind == SlowDrive::Network ? network : arm;
}

template <SlowDrive::Kind kind>
void openAll(benchmark::State& state) {
    const Collection& collection = collectionOn(kind);
    const SlowDrive slow(collection.drive, kind);
    const auto open = [&collection] {
        VQProcessInterfaceStd job;
        // Gets the folder and not the paths, so finding the songs is part of the work. TagLib gets
        // the paths for nothing.
        return openSongs(job, {collection.drive}).songs.size();
    };
    for (auto _ : state) // the main thread would wait for nobody
        if (std::async(std::launch::async, open).get() != qsizetype(collection.paths.size()))
            state.SkipWithError("songs are missing");
}

void readWithTagLib(const std::string& path) {
    // Must outlive the FileRef, which uses the stream but doesn't own it.
    SlowFile stream(path);
    // The false leaves out the audio properties, so only the tags are read.
    benchmark::DoNotOptimize(TagLib::FileRef(&stream, false).file()->properties());
}

const Ratio network("open 1,080 songs of a network drive", 1, openAll<SlowDrive::Network>,
                    "TagLib, 32 at once", [](benchmark::State& state) {
                        const Collection& collection = collectionOn(SlowDrive::Network);
                        const SlowDrive slow(collection.drive, SlowDrive::Network);
                        VQProcessInterfaceStd job;
                        for (auto _ : state)
                            inOrder(
                                job, many, [&](int index) { readWithTagLib(collection.paths[index]); },
                                [](int) {}, Work::Network);
                    });

const Ratio arm("open 240 songs of a disk with an arm", 1.2, openAll<SlowDrive::Arm>,
                "TagLib, one after the other", [](benchmark::State& state) {
                    const Collection& collection = collectionOn(SlowDrive::Arm);
                    const SlowDrive slow(collection.drive, SlowDrive::Arm);
                    // One file at a time, in the order in which they were made, without any jobs.
                    for (auto _ : state)
                        for (const std::string& path : collection.paths) readWithTagLib(path);
                });

// Saves all songs of a network drive, again and again with other tags.
template <int count, void (*edit)(Song& song, int index, int round)>
void saveAll(benchmark::State& state) {
    // Not the shared collection, whose files the benchmarks of opening still need as they are.
    const Collection own(count);
    VQProcessInterfaceStd job;
    // Read before the drive becomes slow: only the saving is measured.
    QList<Song> songs = openSongs(job, {own.drive}).songs;
    const SlowDrive slow(own.drive, SlowDrive::Network);
    int round = 0;
    for (auto _ : state) {
        // Part of the new tags, so that each round really has something to change.
        ++round;
        for (int i = 0; i < count; ++i) edit(songs[i], i, round);
        SavedSongs saved = saveSongs(job, songs);
        if (saved.saved != count) state.SkipWithError("not saved");
        // The next round must go on from these: after a renaming, the songs from before point to
        // names that are gone.
        songs = saved.songs;
    }
    // After the loop, so it isn't timed, but before the collection removes its folder.
    SaveJournal::shared().bringSongsToDisk();
}

template <int count, void (*save)(std::string& path, int index, int round)>
void saveWithTagLib(benchmark::State& state) {
    // Not const, because a save may give a song another path. Each call gets the string of its own
    // index, so calls that run at once don't share one.
    Collection other(count);
    const SlowDrive slow(other.drive, SlowDrive::Network);
    VQProcessInterfaceStd job;
    int round = 0;
    for (auto _ : state) {
        ++round;
        inOrder(
            job, count, [&](int index) { save(other.paths[index], index, round); }, [](int) {},
            Work::Network);
    }
}

// Song 3 becomes "3. Title 1" in the first round and "3. Title 2" in the second. The index keeps
// the names within an album apart.
void rename(Song& song, int index, int round) {
    const QString name = QStringLiteral("%1. Title %2").arg(index).arg(round);
    song.set("title", name);
    song.set("filename", name);
}

void renameWithTagLib(std::string& path, int index, int round) {
    const std::string title = std::to_string(index) + ". Title " + std::to_string(round);
    {
        // In a block of its own, so that the file is closed before it gets another name.
        SlowFile stream(path);
        const TagLib::FileRef file(&stream, false);
        file.tag()->setTitle(title);
        file.file()->save();
    }
    // Keeps the folder with its slash: "Album 0/Song 3.mp3" becomes "Album 0/3. Title 1.mp3".
    const std::string name = path.substr(0, path.rfind('/') + 1) + title + ".mp3";
    // Linking fails if the name is taken, where a plain rename would replace the other song. The
    // old name goes only when the new one is there.
    if (link(path.c_str(), name.c_str()) != 0 || unlink(path.c_str()) != 0) std::abort();
    // One request for the link and one for the unlink, as these calls pass by SlowFile.
    for (int request = 0; request < 2; ++request) SlowDrive::request(path);
    // The next round finds the song under this name.
    path = name;
}

const Ratio renaming("new titles and names for 1,080 songs there", 2, saveAll<many, rename>,
                     "TagLib, 32 at once", saveWithTagLib<many, renameWithTagLib>);

constexpr int lengthOfWords = 10'000; // more than there is room for

// The comment gets 10,000 letters in the first round, 20,000 in the second and so on. Each round
// outgrows the room the last one left, so what stands behind the tag has to move every time.
const Ratio growing(
    "longer tags for 300 songs there", 1,
    saveAll<300,
            [](Song& song, int, int round) { song.set("comment", QString(round * lengthOfWords, u'x')); }>,
    "TagLib, 32 at once, without protection", saveWithTagLib<300, [](std::string& path, int, int round) {
        SlowFile stream(path);
        const TagLib::FileRef file(&stream, false);
        file.tag()->setComment(std::string(std::size_t(round * lengthOfWords), 'x'));
        file.file()->save();
    }>);

} // namespace
