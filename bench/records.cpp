/*
 * Times opening songs into a record array controller against TagLib alone, and then filtering,
 * sorting and a check for changes with 200,000 records. The opening functions start with a new
 * controller in each round; the others share the one of largeTable, so each has to leave all its
 * rows in place. A wrong number of opened songs marks the run as failed, as its time would mean
 * nothing.
 */
#include <fileref.h>
#include <tpropertymap.h>

#include <filesystem>

#include "Ratio.h"
#include "Songs.h"
#include "jobs/Job.h"

using namespace lorimel;

namespace {

using Controller = VQTagLibRecordArrayController;

void openAll(benchmark::State& state) {
    const std::string& folder = songFolder();
    for (auto _ : state) {
        Controller controller;
        VQProcessInterfaceStd job;
        controller.addObjects(recordsOf(openSongs(job, {folder}).songs));
        if (controller.arrangedCount() != 10'000) state.SkipWithError("songs are missing");
    }
}

void openAllWithTagLib(benchmark::State& state) {
    const std::string& folder = songFolder();
    // The false leaves out audio properties such as length and bit rate, so just the tags are
    // read. file() is null for a file that TagLib cannot open, so the folder may hold nothing but
    // songs.
    for (auto _ : state)
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            benchmark::DoNotOptimize(TagLib::FileRef(entry.path().c_str(), false).file()->properties());
}

const Ratio opening("open 10,000 songs", 1, openAll, "one thread of TagLib", openAllWithTagLib);

void openLibrary(benchmark::State& state) {
    const std::string& folder = libraryFolder();
    for (auto _ : state) {
        Controller controller;
        VQProcessInterfaceStd job;
        controller.addObjects(recordsOf(openSongs(job, {folder}).songs));
        if (controller.arrangedCount() != 100'000) state.SkipWithError("songs are missing");
    }
}

void readLibraryWithTagLib(benchmark::State& state) {
    const std::string& folder = libraryFolder();
    for (auto _ : state) {
        // The list comes first, as inOrder hands out indices; walking the folders is part of the
        // time.
        std::vector<std::string> paths;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            if (entry.is_regular_file()) paths.push_back(entry.path());
        VQProcessInterfaceStd job;
        inOrder(
            job, int(paths.size()),
            [&](int index) {
                benchmark::DoNotOptimize(TagLib::FileRef(paths[index].c_str(), false).file()->properties());
            },
            [](int) {});
    }
}

const Ratio openingLibrary("open 100,000 songs", 2, openLibrary, "TagLib on all processors",
                           readLibraryWithTagLib);

Controller& largeTable() {
    static Controller controller;
    // Fills the table at the first call; later ones find rows and add nothing.
    if (controller.arrangedCount() == 0) controller.addObjects(songs(200'000));
    return controller;
}

void filter(benchmark::State& state) {
    Controller& controller = largeTable();
    Records half;
    // Rows 0, 2, 4 and so on: 100,000 of the 200,000.
    for (int row = 0; row < controller.unarrangedCount(); row += 2)
        half.append(controller.unarrangedObjects()[row]);
    for (auto _ : state) {
        controller.filterWithObjects(half);
        // Brings all rows back, so that the next round filters the full table again.
        controller.clearFilter();
    }
}

void sort(benchmark::State& state) {
    Controller& controller = largeTable();
    bool ascending = true;
    // The order turns in each round, or all but the first would sort rows that are sorted already.
    for (auto _ : state)
        controller.setSortDescriptors(
            {{QStringLiteral("title"), SortDescriptor::Text, ascending = !ascending}});
}

void askForChanges(benchmark::State& state) {
    const Controller& controller = largeTable();
    for (auto _ : state) benchmark::DoNotOptimize(controller.isModifiedArranged());
}

const Ratio filtering("filter 200,000 rows", 1, filter, "what is allowed", allowedTime<100'000>);
const Ratio sorting("sort 200,000 rows", 1, sort, "what is allowed", allowedTime<500'000>);
const Ratio changes("is any of 200,000 rows modified", 1, askForChanges, "what is allowed",
                    allowedTime<1'000>);

} // namespace
