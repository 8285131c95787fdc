/*
 * Measures how long the program takes to write a table of 100,000 songs as CSV, against the csv
 * module of Python with the same rows. Both sides tell their own time: the program's export is
 * timed around the job, while the script prints the seconds it spent writing. The Python side
 * reads the file that the export made, so it runs the export once first.
 */
#include <QProcess>
#include <QTemporaryDir>
#include <chrono>

#include "Ratio.h"
#include "Songs.h"
#include "export/ExportJobs.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// 100,000 songs with ten fields.
const ExportContext& table() {
    static const QTemporaryDir folder;
    static const ExportContext context = [] {
        ExportContext made(ExportContext::CSV);
        // Read once from the disk. The 100,000 songs are copies of it with other texts, and need
        // no files.
        const Song file = Song::read(songFolder() + "/0.mp3");
        for (int number = 0; number < 100'000; ++number) {
            Song song = file;
            song.set("title", u"A song, number %1"_s.arg(number));
            // Artists and albums repeat at different intervals, and the umlaut makes the text more
            // than ASCII. Song 10,000 gets "Die Ärzte 30" and "Night / Day 2".
            song.set("artist", u"Die Ärzte %1"_s.arg(number % 997));
            song.set("album", u"Night / Day %1"_s.arg(number % 4999));
            made.songs.append(song);
        }
        // Each function takes its field by value, because it is called long after the loop
        // variable is gone.
        for (const Field field : Fields{"title", "artist", "album", "albumArtist", "genre", "composer",
                                        "comment", "trackNumber", "discNumber", "year"})
            made.columns.append({field.name(), [field](const Song& song) { return song.text(field); }});
        made.resultPath = folder.filePath(u"songs.csv"_s).toStdString();
        return made;
    }();
    return context;
}

void exportTable(benchmark::State& state) {
    VQProcessInterfaceStd process;
    const ExportContext& context = table();
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        // Every song must have been written, or a failed export would look like a fast one.
        if (VQExportJobRun(process, context).result != context.songs.size())
            state.SkipWithError("nothing was written");
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

// Only the writing counts.
void exportWithPython(benchmark::State& state) {
    VQProcessInterfaceStd process;
    // Writes the file that the script reads; not timed.
    VQExportJobRun(process, table());
    // All rows are in memory before the clock starts, so neither the start of Python nor the
    // reading counts. The clock stops after the with block has closed the file, which includes
    // writing out what was buffered.
    const QString script =
        uR"(
import csv, sys, time
with open(sys.argv[1], newline='') as file: rows = list(csv.reader(file))
start = time.perf_counter()
with open(sys.argv[1] + '.py', 'w', newline='') as file: csv.writer(file).writerows(rows)
print(time.perf_counter() - start)
)"_s;
    for (auto _ : state) {
        QProcess python;
        python.start(u"python3"_s, {u"-c"_s, script, QString::fromStdString(table().resultPath)});
        // Waits without a limit; by default Qt would give up after 30 seconds.
        python.waitForFinished(-1);
        state.SetIterationTime(python.readAllStandardOutput().trimmed().toDouble());
    }
}

const Ratio csv("write 100,000 songs as CSV", 1.5, exportTable, "Python's csv", exportWithPython,
                Ratio::ToldSeconds);

} // namespace
