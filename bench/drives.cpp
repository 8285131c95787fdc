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
#include "tags/VQTagFile.h"

using namespace lorimel;

// Songs on drives that let the program wait.

namespace {

constexpr int songsOfAlbum = 12;

struct Collection {
    // Drives lie on disks of their own: what the program learns of one would count for the other.
    explicit Collection(int count, const char* disk = "/tmp")
        : folder(QString::fromLatin1(disk) + QStringLiteral("/lorimel-bench")) {
        const std::string original = folder.path().toStdString() + "/original.mp3";
        std::filesystem::copy_file(songFolder() + "/0.mp3", original);
        const auto song = VQTagFile::createWithPath(original, VQTagFile::ForWriting);
        QImage cover(200, 200, QImage::Format_RGB32);
        for (int i = 0; i < 200 * 200; ++i) cover.setPixel(i % 200, i / 200, QRgb(i * 2654435761u));
        song->setimg(cover);
        song->save();
        for (int i = 0; i < count; ++i) {
            const std::string album = drive + "/Album " + std::to_string(i / songsOfAlbum);
            std::filesystem::create_directories(album);
            paths.push_back(album + "/Song " + std::to_string(i) + ".mp3");
            std::filesystem::copy_file(original, paths.back());
        }
    }

    const QTemporaryDir folder;
    const std::string drive = folder.path().toStdString() + "/drive";
    std::vector<std::string> paths;
};

// Buffers as much as the C library does.
class SlowFile : public TagLib::FileStream {
  public:
    explicit SlowFile(const std::string& path) : FileStream(path.c_str()), m_path(path) {
        SlowDrive::request(path);
    }
    TagLib::ByteVector readBlock(unsigned long length) override {
        const long start = tell(), end = start + long(length);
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

  private:
    const std::string m_path;
    long m_buffered = -4096;
};

constexpr int many = 1'080, few = 240;

const Collection& collectionOn(SlowDrive::Kind kind) {
    static const Collection network(many), arm(few, "/dev/shm");
    return kind == SlowDrive::Network ? network : arm;
}

template <SlowDrive::Kind kind>
void openAll(benchmark::State& state) {
    const Collection& collection = collectionOn(kind);
    const SlowDrive slow(collection.drive, kind);
    const auto open = [&collection] {
        VQProcessInterfaceStd job;
        return openSongs(job, {collection.drive}).songs.size();
    };
    for (auto _ : state) // the main thread would wait for nobody
        if (std::async(std::launch::async, open).get() != qsizetype(collection.paths.size()))
            state.SkipWithError("songs are missing");
}

void readWithTagLib(const std::string& path) {
    SlowFile stream(path);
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
                    for (auto _ : state)
                        for (const std::string& path : collection.paths) readWithTagLib(path);
                });

// All songs get new titles and names.
void renameAll(benchmark::State& state) {
    const Collection own(many);
    VQProcessInterfaceStd job;
    QList<Song> songs = openSongs(job, {own.drive}).songs;
    const SlowDrive slow(own.drive, SlowDrive::Network);
    int round = 0;
    for (auto _ : state) {
        ++round;
        for (int i = 0; i < songs.size(); ++i) {
            const QString name = QStringLiteral("%1. Title %2").arg(i).arg(round);
            songs[i].set("title", name);
            songs[i].set("filename", name);
        }
        SavedSongs saved = saveSongs(job, songs);
        if (saved.saved != many) state.SkipWithError("not saved");
        songs = saved.songs;
    }
    SaveJournal::shared().bringSongsToDisk();
}

void renameWithTagLib(benchmark::State& state) {
    Collection other(many);
    const SlowDrive slow(other.drive, SlowDrive::Network);
    VQProcessInterfaceStd job;
    int round = 0;
    for (auto _ : state) {
        const std::string title = "Title " + std::to_string(++round);
        inOrder(
            job, many,
            [&](int index) {
                std::string& path = other.paths[index];
                {
                    SlowFile stream(path);
                    const TagLib::FileRef file(&stream, false);
                    file.tag()->setTitle(title);
                    file.file()->save();
                }
                const std::string name =
                    path.substr(0, path.rfind('/') + 1) + std::to_string(index) + ". " + title + ".mp3";
                if (link(path.c_str(), name.c_str()) != 0 || unlink(path.c_str()) != 0)
                    state.SkipWithError("not renamed");
                for (int request = 0; request < 2; ++request) SlowDrive::request(path);
                path = name;
            },
            [](int) {}, Work::Network);
    }
}

const Ratio renaming("new titles and names for 1,080 songs there", 2, renameAll, "TagLib, 32 at once",
                     renameWithTagLib);

} // namespace
