/*
 * Holds Page Down through a table of 5,000 songs with large covers and measures three things: the
 * longest silence of the main thread, the wait for the covers of the last page, and the memory
 * that is left in use. The scrolling runs once, in a function's static, and the three ratios at
 * the end each take one figure of that same run. They compare it with a fixed allowance instead of
 * a second program.
 */
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QScrollBar>
#include <filesystem>
#include <fstream>

#include "Ratio.h"
#include "Songs.h"
#include "TableWindow.h"
#include "cells/VQTagLibTableArtworkCache.h"
#include "jobs/Job.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// 5,000 names for 40 files, so 125 names share each cover.
constexpr int songCount = 5'000, coverCount = 40, coverSide = 3'000;

// As large as photographs are, in size and in bytes.
Picture largeCover(int number) {
    // Red tells the covers apart, green and blue rise along the sides, and the grain keeps the
    // image from packing too well. No channel overflows: red reaches at most 39 * 6 + 15 = 249,
    // the others 199 + 15 = 214.
    QImage image(coverSide, coverSide, QImage::Format_RGB32);
    for (int y = 0; y < coverSide; ++y) {
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < coverSide; ++x) {
            // The top four bits of a 32-bit product, so 0 to 15, the same for each block of 3 by 3
            // pixels. In the first row, x from 3 to 5 gives 2,654,435,761 >> 28 = 9.
            const int grain = int((unsigned(x / 3) * 2'654'435'761U ^ unsigned(y / 3) * 40'503U) >> 28);
            line[x] = qRgb(number * 6 + grain, x * 200 / coverSide + grain, y * 200 / coverSide + grain);
        }
    }
    return Picture(image).packed();
}

// The songs share their covers on the disk, and know nothing of it.
const Records& songsWithLargeCovers() {
    // Made at the first call and kept until the program ends; nobody deletes it.
    static const auto* const records = [] {
        namespace fs = std::filesystem;
        const std::string folder = songFolder() + "/../covers";
        fs::create_directory(folder);
        // Has its full length from the start, so that reading a song fills a slot of its own and
        // the order in which songs are finished doesn't matter.
        std::vector<VQTagLibRecordPtr> made(songCount);
        VQProcessInterfaceStd job;
        const auto path = [&](int number) { return folder + '/' + std::to_string(number) + ".mp3"; };
        // These files must be complete before the links below are made, since a link needs a file
        // to point to.
        inOrder(
            job, coverCount,
            [&](int number) {
                fs::copy_file(songFolder() + "/0.mp3", path(number));
                const auto file = VQTagFile::createWithPath(path(number), VQTagFile::ForWriting);
                file->setimg(largeCover(number));
                file->save();
            },
            [](int) {});
        // Song 40 is another name for file 0, and song 4,999 one for file 39.
        for (int number = coverCount; number < songCount; ++number)
            fs::create_hard_link(path(number % coverCount), path(number));
        inOrder(
            job, songCount,
            [&](int number) { made[number] = std::make_shared<VQTagLibRecord>(Song::read(path(number))); },
            [](int) {});
        return new Records(made.begin(), made.end());
    }();
    return *records;
}

// The second number in statm is the resident part, counted in pages, here taken as 4,096 bytes
// each.
double residentBytes() {
    std::ifstream statm("/proc/self/statm");
    double all = 0, resident = 0;
    statm >> all >> resident;
    return resident * 4096;
}

struct Scrolling {
    double silence = 0; // the longest time without an answer
    double waiting = 0; // until the covers of the last page were there
    double memory = 0;  // more than before
};

// Looks at the last screen of rows only: with 30 rows to a screen, at rows 4,970 to 4,999. One
// cover still on its way is enough.
bool isLoading(const VQTagLibTableContentView& rows) {
    const int column = rows.columnWithIdentifier(u"image"_s);
    for (int row = rows.numberOfRows() - rows.numberOfRowsInScreen(); row < rows.numberOfRows(); ++row)
        if (rows.stateOfCell(row, column).thumbnails.retrieveImage(songsWithLargeCovers()[row], 1).isLoading)
            return true;
    return false;
}

// From the first song to the last with Page Down held, as the keyboard repeats it.
const Scrolling& scrolling() {
    static const Scrolling result = [] {
        const auto& songs = songsWithLargeCovers();
        TableWindow table;
        addRecords(table.view->table(), songs);
        table.finishWork();
        VQTagLibTableContentView* rows = table.view->tableView();
        // Page Down moves on from the selection, so it has to start in the first row.
        rows->selectCellAtRow(0, 1, false);
        // Taken when the table is filled and its work done, so that the records and the columns
        // don't count as memory of the scrolling.
        const double before = residentBytes();
        Scrolling seen;
        // Starts after the filling, whose pauses are not meant here, and goes on while the last
        // covers are awaited.
        AnswerWatch watch;
        while (rows->lastSelectedRowIndex() < songCount - 1) {
            // The last argument marks the key as repeated, as if it were held down.
            QKeyEvent key(QEvent::KeyPress, Qt::Key_PageDown, Qt::NoModifier, {}, true);
            QCoreApplication::sendEvent(rows, &key);
            // About 30 keys a second. Events are handled in between, so the table can paint and
            // take in covers while the next key is due.
            const QDeadlineTimer next(33);
            while (!next.hasExpired()) QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        }
        // The wait for the covers begins when the last row is selected, not with the first key.
        const auto stopped = std::chrono::steady_clock::now();
        while (isLoading(*rows)) QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        seen.waiting = std::chrono::duration<double>(std::chrono::steady_clock::now() - stopped).count();
        seen.silence = watch.stop();
        // Read while the table still exists, so whatever it keeps of the covers counts.
        seen.memory = residentBytes() - before;
        return seen;
    }();
    return result;
}

template <double Scrolling::*figure>
void told(benchmark::State& state) {
    // Each round reports the same stored value; only the first call of scrolling does any work.
    // For the memory, the "time" is a number of bytes.
    const double value = scrolling().*figure;
    for (auto _ : state) state.SetIterationTime(value);
}

template <int thousandths>
void allowed(benchmark::State& state) {
    // Takes whole thousandths as a template argument: 50 becomes 0.05 seconds, 1'000 one second.
    for (auto _ : state) state.SetIterationTime(thousandths / 1000.);
}

template <int megabytes>
void allowedMegabytes(benchmark::State& state) {
    // In bytes, like the memory it stands against: 128 gives 134,217,728.
    for (auto _ : state) state.SetIterationTime(megabytes * 1024. * 1024);
}

const Ratio silence("the longest time without an answer above 5,000 large covers", 1,
                    told<&Scrolling::silence>, "what is allowed", allowed<50>, Ratio::ToldSeconds);
const Ratio waiting("a page of large covers", 1, told<&Scrolling::waiting>, "what is allowed", allowed<1'000>,
                    Ratio::ToldSeconds);
const Ratio memory("memory that 5,000 large covers leave behind", 1, told<&Scrolling::memory>,
                   "what is allowed", allowedMegabytes<128>, Ratio::ToldBytes);

} // namespace
