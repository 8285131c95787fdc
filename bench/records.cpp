#include <fileref.h>
#include <tpropertymap.h>

#include <QTemporaryDir>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "Ratio.h"
#include "records/VQTagLibRecordArrayController.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

namespace {

using Controller = VQTagLibRecordArrayController;

// 10,000 songs in three formats with the usual ten fields.
const std::string& collection() {
    static const QTemporaryDir folder;
    static const std::string path = [] {
        const std::string root = folder.path().toStdString(), songs = root + "/songs";
        if (std::system(("tests/support/make-media.sh " + root).c_str()) != 0) std::abort();
        std::filesystem::create_directory(songs);
        int count = 0;
        for (const std::string extension : {"mp3", "flac", "m4a"}) {
            const std::string original = root + "/music." + extension;
            const auto file = VQTagFile::createWithPath(original, VQTagFile::ForWriting);
            for (const VQTagKey key : {VQTagKey_Title, VQTagKey_Artist, VQTagKey_Album, VQTagKey_AlbumArtist,
                                       VQTagKey_Genre, VQTagKey_Composer, VQTagKey_Comment})
                file->setTagValue("Some words as values", key);
            for (const VQTagKey key : {VQTagKey_Track, VQTagKey_Disc, VQTagKey_Year})
                file->setTagValue("1999", key);
            file->save(VQTagFormatFlagsFromText(file->tagFormatList().front()));
            for (const int end = count + 3'334; count < end && count < 10'000; ++count)
                std::filesystem::copy_file(original, songs + '/' + std::to_string(count) + '.' + extension);
        }
        return songs;
    }();
    return path;
}

void openAll(benchmark::State& state) {
    const std::string& folder = collection();
    for (auto _ : state) {
        Controller controller;
        controller.addPaths({folder}, 0, 0, {}, {}, Controller::RunAtOnce);
        if (controller.arrangedCount() != 10'000) state.SkipWithError("songs are missing");
    }
}

void openAllWithTagLib(benchmark::State& state) {
    const std::string& folder = collection();
    for (auto _ : state)
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            benchmark::DoNotOptimize(TagLib::FileRef(entry.path().c_str(), false).file()->properties());
}

const Ratio opening("open 10,000 songs", 1, openAll, "one thread of TagLib", openAllWithTagLib);

Controller& largeTable() {
    static Controller controller;
    if (controller.arrangedCount() > 0) return controller;
    const char* words[] = {"Love", "night", "The", "blue", "Äpfel", "Moon", "river", "dance", "of", "Ночь"};
    Controller::Records records;
    for (unsigned i = 0; i < 200'000; ++i) {
        records.append(VQTagLibRecord::make("/missing/" + std::to_string(i) + ".mp3"));
        const unsigned random = i * 2654435761u >> 7;
        QString title;
        for (unsigned digits = random; digits > 9; digits /= 30)
            title += QString::fromUtf8(words[digits % 10]) + u' ';
        records.last()->setValueForKey(title + QString::number(random % 1000), QStringLiteral("title"));
    }
    controller.addObjects(records);
    return controller;
}

void filter(benchmark::State& state) {
    Controller& controller = largeTable();
    QSet<const VQTagLibRecord*> half;
    for (int row = 0; row < controller.unarrangedCount(); row += 2)
        half.insert(controller.unarrangedObjects()[row].get());
    for (auto _ : state) {
        controller.filterWithObjects(half);
        controller.clearFilter();
    }
}

void sort(benchmark::State& state) {
    Controller& controller = largeTable();
    bool ascending = true;
    for (auto _ : state)
        controller.setSortDescriptors(
            {{QStringLiteral("title"), VQTagLibSortDescriptor::CaseInsensitive, ascending = !ascending}});
}

void askForChanges(benchmark::State& state) {
    const Controller& controller = largeTable();
    for (auto _ : state) benchmark::DoNotOptimize(controller.isModifiedArranged());
}

template <int microseconds>
void allowedTime(benchmark::State& state) {
    for (auto _ : state) std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
}

const Ratio filtering("filter 200,000 rows", 1, filter, "what is allowed", allowedTime<100'000>);
const Ratio sorting("sort 200,000 rows", 1, sort, "what is allowed", allowedTime<500'000>);
const Ratio changes("is any of 200,000 rows modified", 1, askForChanges, "what is allowed",
                    allowedTime<1'000>);

} // namespace
