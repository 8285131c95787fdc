/*
 * Makes the songs that the benchmarks run on, each set on first use and kept for the rest of the
 * run. The song folder comes first: the library consists of hard links to its files, and the
 * records in memory are read from a file beside it. Records are made on demand, and a larger
 * request adds to those already there.
 */
#include "Songs.h"

#include <QTemporaryDir>
#include <cstdlib>
#include <filesystem>

#include "jobs/Job.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

namespace lorimel {

const std::string& songFolder() {
    // Declared before `path`, whose initializer uses it. At a normal exit it removes the directory
    // with all that was made in it, the library included.
    static const QTemporaryDir folder;
    static const std::string path = [] {
        const std::string root = folder.path().toStdString(), songs = root + "/songs";
        // The script's path is relative, so the program has to be started from the directory that
        // contains `tests`. Without the media no figure would mean anything, hence the abort.
        if (std::system(("tests/support/make-media.sh " + root).c_str()) != 0) std::abort();
        std::filesystem::create_directory(songs);
        int count = 0;
        for (const std::string extension : {"mp3", "flac", "m4a"}) {
            const std::string original = root + "/music." + extension;
            // The tags are written once into each original and then copied with it, which takes
            // three saves instead of 10,000.
            const auto file = VQTagFile::createWithPath(original, VQTagFile::ForWriting);
            for (const VQTagKey key : {VQTagKey_Title, VQTagKey_Artist, VQTagKey_Album, VQTagKey_AlbumArtist,
                                       VQTagKey_Genre, VQTagKey_Composer, VQTagKey_Comment})
                file->setTagValue("Some words as values", key);
            for (const VQTagKey key : {VQTagKey_Track, VQTagKey_Disc, VQTagKey_Year})
                file->setTagValue("1999", key);
            file->save(VQTagFormatFlagsFromText(file->tagFormatList().front()));
            // The numbers run on across the formats: 0 to 3333 are mp3, 3334 to 6667 flac, and
            // 6668 to 9999 m4a, where the second condition ends the loop two files early.
            for (const int end = count + 3'334; count < end && count < 10'000; ++count)
                std::filesystem::copy_file(original, songs + '/' + std::to_string(count) + '.' + extension);
        }
        return songs;
    }();
    return path;
}

const std::string& libraryFolder() {
    static const std::string path = [] {
        constexpr int folders = 10'000;
        std::string root = songFolder() + "/../library";
        std::vector<std::filesystem::path> songs;
        for (const auto& entry : std::filesystem::directory_iterator(songFolder()))
            songs.push_back(entry.path());
        for (int folder = 0; folder < folders; ++folder) {
            // A hundred folders of a hundred albums each: album 1234 lies in library/34/1234.
            const std::string album =
                root + "/" + std::to_string(folder % 100) + "/" + std::to_string(folder);
            std::filesystem::create_directories(album);
            for (int track = 0; track < 10; ++track) {
                // Goes round the songs ten times. Track 5 of album 1234 is number 12345, which
                // with 10,000 songs is song 2345. A link needs no space for the data but has to
                // stay on the same file system, as it does inside the temporary directory.
                const std::filesystem::path& song = songs[(folder * 10 + track) % songs.size()];
                std::filesystem::create_hard_link(
                    song, album + "/" + std::to_string(track) + song.extension().string());
            }
        }
        return root;
    }();
    return path;
}

namespace {

// The values depend on the number alone, so each run measures the same songs.
VQTagLibRecordPtr makeSong(unsigned number) {
    static constexpr const char* words[] = {"Love", "night", "The",   "blue", "Äpfel",
                                            "Moon", "river", "dance", "of",   "Ночь"};
    static const std::string path = songFolder() + "/../music.mp3"; // which nobody saves
    const VQTagLibRecordPtr record = std::make_shared<VQTagLibRecord>(Song::read(path, Song::WithSound));
    const auto set = [&](const char* key, const QString& value) {
        record->setValueForKey(value, QString::fromLatin1(key));
    };
    // The product wraps at 32 bits and the shift leaves 25, which scatters neighbouring numbers.
    // Number 1 gives 20737779: the title "Ночь Ночь night of Moon 779", the year 2019 and track
    // 20. Number 0 gives 0, and its title is just "0".
    const unsigned random = number * 2654435761u >> 7;
    QString title;
    for (unsigned digits = random; digits > 9; digits /= 30)
        title += QString::fromUtf8(words[digits % 10]) + u' ';
    set("title", title + QString::number(random % 1000));
    set("artist", u"Orchestra No. %1"_s.arg(random % 997));
    set("album", u"Symphonies, Volume %1"_s.arg(random % 4999));
    set("genre", u"Classical"_s);
    set("year", QString::number(1950 + random % 70));
    set("albumArtist", u"Various Artists"_s);
    set("comment", u"Recorded on evening %1 with three microphones"_s.arg(number));
    set("composer", u"Composer %1"_s.arg(random % 211));
    set("trackNumber", QString::number(random % 20 + 1));
    return record;
}

} // namespace

Records songs(int count) {
    // Never deleted, so the records do not depend on the order in which statics are destroyed at
    // exit. The list grows without a lock, so calls must not overlap.
    static auto* const all = new Records;
    const int first = int(all->size());
    if (first < count) {
        all->resize(count);
        // Taken after the resize, which can move the storage. Each index then fills a slot of its
        // own: after songs(100), songs(1000) makes 900 more from slot 100 on.
        VQTagLibRecordPtr* const made = all->data();
        VQProcessInterfaceStd job;
        inOrder(
            job, count - first, [&](int index) { made[first + index] = makeSong(first + index); },
            [](int) {});
    }
    return all->first(count);
}

} // namespace lorimel
