/*
 * Measures saving a title and reading the fields through VQTagFile and Song against the same work
 * done with TagLib alone. The songs come from a script, get tags and a cover once, and are then
 * copied for each user of an extension. In the song-by-song comparisons each side has its own
 * copies, while both sides of the parallel one rewrite the same 10,000 files. Each save benchmark
 * first runs an untimed save and a flush, and only then its timed loop. The titles of both sides
 * come from one counter, so that no save finds its title in the file already.
 */
#include <aifffile.h>
#include <flacfile.h>
#include <mp4file.h>
#include <mpegfile.h>
#include <tpropertymap.h>
#include <unistd.h>
#include <wavfile.h>

#include <QImage>
#include <QTemporaryDir>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>

#include "Ratio.h"
#include "files/FileHandle.h"
#include "files/SaveJournal.h"
#include "jobs/Job.h"
#include "songs/Song.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

using namespace lorimel;

namespace {

// Short songs with the usual tags and a cover of 40 KB. Each user of the extension has its own.
const std::vector<std::string>& songs(const char* extension, const char* user, int fileCount = 1'000) {
    // The statics last until the program exits, when the folder is removed with all copies. The
    // script runs once, however many extensions are asked for.
    static const QTemporaryDir folder;
    static const std::string root = folder.path().toStdString();
    static const int made = std::system(("tests/support/make-media.sh " + root).c_str());
    // Callers hold references to these lists. A std::map leaves them valid when a later call adds
    // another key.
    static std::map<std::string, std::vector<std::string>> lists;
    std::vector<std::string>& paths = lists[std::string(extension) + user];
    // After a failed script the list is empty. A list that is filled already is used again, so
    // fileCount counts only in the first call for a key such as "mp3own".
    if (made != 0 || !paths.empty()) return paths;

    QImage cover(200, 200, QImage::Format_RGB32);
    // The product wraps round in unsigned arithmetic, so the colour jumps from pixel to pixel
    // instead of filling an area. i runs row by row: 401 is column 1 of row 2.
    for (int i = 0; i < 200 * 200; ++i) cover.setPixel(i % 200, i / 200, QRgb(i * 2654435761u));
    const std::string original = root + "/music." + extension;
    const auto song = VQTagFile::createWithPath(original, VQTagFile::ForWriting);
    song->setimg(cover);
    for (const VQTagKey key : {VQTagKey_Title, VQTagKey_Artist, VQTagKey_Album, VQTagKey_AlbumArtist,
                               VQTagKey_Genre, VQTagKey_Composer, VQTagKey_Comment, VQTagKey_Copyright})
        song->setTagValue("Some words as values", key);
    for (const VQTagKey key : {VQTagKey_Track, VQTagKey_Disc, VQTagKey_Year}) song->setTagValue("1999", key);
    // Asks for the first format in the file's own list; front() relies on that list not being
    // empty.
    song->save(VQTagFormatFlagsFromText(song->tagFormatList().front()));
    // Copied only after the save, so that all files start with the same bytes. The third mp3 of
    // "own" is own2.mp3.
    for (int i = 0; i < fileCount; ++i) {
        paths.push_back(root + '/' + user + std::to_string(i) + '.' + extension);
        std::filesystem::copy_file(original, paths.back());
    }
    return paths;
}

// Each is longer than the one before, so that what follows in the tag has to move.
std::string newTitle() {
    static int count = 0;
    // The first title is "Title 1.", the third "Title 3...". The count has no lock, so titles are
    // made before work is given to other threads.
    ++count;
    return "Title " + std::to_string(count) + std::string(std::size_t(count), '.');
}

// As it is when somebody begins to edit.
void bringAllToDisk() {
    SaveJournal::shared().bringSongsToDisk();
    // The journal knows nothing of what TagLib and copy_file have written; sync() takes in that as
    // well.
    sync();
}

// The first time, either side lays out the tags in its own way.
void prepare(const std::function<void()>& saveAll) {
    saveAll();
    bringAllToDisk();
}

void bringToDisk(const std::string& path) {
    // The temporary handle lives to the end of the statement, so the descriptor is still open
    // during the call. fdatasync works on the file, not on what was written through this one
    // descriptor.
    fdatasync(VQFileHandle(path).descriptor());
}

void save(benchmark::State& state, const char* extension) {
    const std::vector<std::string>& paths = songs(extension, "own");
    const auto saveAll = [&] {
        const std::string title = newTitle();
        for (const std::string& path : paths) {
            const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
            file->setTagValue(title, VQTagKey_Title);
            if (!file->save()) state.SkipWithError("not saved");
        }
    };
    // Google Benchmark starts its clock when the loop over state begins, so this save is not
    // counted. If it reports an error, the loop does not run at all.
    prepare(saveAll);
    for (auto _ : state) saveAll();
}

template <typename File>
void saveWithTagLib(benchmark::State& state, const std::vector<std::string>& paths, bool isSynced = false) {
    const auto saveAll = [&] {
        const TagLib::String title = newTitle();
        for (const std::string& path : paths) {
            // The false keeps TagLib from reading the audio properties, which a new title does not
            // need.
            File file(path.c_str(), false);
            file.tag()->setTitle(title);
            if (!file.save()) state.SkipWithError("not saved");
            if (isSynced) bringToDisk(path);
        }
    };
    prepare(saveAll);
    for (auto _ : state) saveAll();
}

void read(benchmark::State& state, const char* extension) {
    for (auto _ : state) {
        for (const std::string& path : songs(extension, "own")) {
            const auto file = VQTagFile::createWithPath(path);
            // Goes through the keys as numbers, the last one included. DoNotOptimize keeps calls
            // whose results nobody uses.
            for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
                benchmark::DoNotOptimize(file->getTagValue(VQTagKey(key)));
            benchmark::DoNotOptimize(file->getimgSize());
        }
    }
}

template <typename File>
void readWithTagLib(benchmark::State& state, const char* extension) {
    for (auto _ : state) {
        for (const std::string& path : songs(extension, "other")) {
            const File file(path.c_str(), false);
            // properties() is TagLib's map of text fields, not the audio properties that the false
            // above leaves out.
            benchmark::DoNotOptimize(file.properties());
        }
    }
}

const std::vector<std::string>& manySongs() {
    return songs("mp3", "many", 10'000);
}

// As the program saves: each song on its own, on all processors.
void saveMany(benchmark::State& state) {
    const std::vector<std::string>& paths = manySongs();
    std::vector<Song> songs(paths.size());
    VQProcessInterfaceStd job;
    // The index is a place in both paths and songs. Each call touches only its own element, and
    // the vector has its full size beforehand, so the songs need no lock.
    const auto forAll = [&](const std::function<void(int)>& work) {
        inOrder(
            job, int(songs.size()), work, [](int) {}, Work::Saves);
    };
    // Read once and outside the timing; the passes only set the title and save.
    forAll([&](int index) { songs[std::size_t(index)] = Song::read(paths[std::size_t(index)]); });
    const auto saveAll = [&] {
        const QString title = QString::fromStdString(newTitle());
        // The workers share this count, hence the atomic. It and the title are locals of one pass,
        // which relies on inOrder to return only when all the work is done.
        std::atomic<int> failed = 0;
        forAll([&](int index) {
            Song& song = songs[std::size_t(index)];
            song.set("title", title);
            failed += !song.save();
        });
        if (failed > 0) state.SkipWithError("not saved");
    };
    prepare(saveAll);
    for (auto _ : state) {
        saveAll();
        // The flush is not timed, but it has to happen between passes, or one pass would compete
        // with the writes that the pass before has left behind.
        state.PauseTiming();
        bringAllToDisk();
        state.ResumeTiming();
    }
}

const Ratio saveManyRatio("save a new title in 10,000 mp3 files", 0.35, saveMany, "one thread of TagLib",
                          [](benchmark::State& state) {
                              saveWithTagLib<TagLib::MPEG::File>(state, manySongs());
                          });

// One song after the other. Each is whole after a power failure, so each has to wait for the disk.
#define COMPARE(name, extension, File)                                                                  \
    const Ratio name##Save(                                                                             \
        "save a new title in 1,000 " extension " files", 1.2,                                           \
        [](benchmark::State& state) { save(state, extension); }, "TagLib, with a sync of each file",    \
        [](benchmark::State& state) { saveWithTagLib<File>(state, songs(extension, "other"), true); }); \
    const Ratio name##Read(                                                                             \
        "read all fields of 1,000 " extension " files", 1.5,                                            \
        [](benchmark::State& state) { read(state, extension); }, "TagLib, those it knows",              \
        [](benchmark::State& state) { readWithTagLib<File>(state, extension); })

// Makes two objects, mp3Save and mp3Read. The extension chooses the script's music.mp3 and its
// copies, so the type has to be the TagLib class for that kind of file.
COMPARE(mp3, "mp3", TagLib::MPEG::File);
COMPARE(m4a, "m4a", TagLib::MP4::File);
COMPARE(flac, "flac", TagLib::FLAC::File);
COMPARE(wav, "wav", TagLib::RIFF::WAV::File);
COMPARE(aiff, "aiff", TagLib::RIFF::AIFF::File);

} // namespace
