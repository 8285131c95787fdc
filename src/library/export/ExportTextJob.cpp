/*
 * Renders the chosen columns of the songs as comma- or tab-separated lines and writes them to the
 * result path. Rows are built block by block into separate strings, and the writing callback
 * empties each string as it goes into the file. A failed write travels up as a FileError, which
 * the entry point that picks the job turns into the error text of the returned context.
 */
#include <algorithm>
#include <cerrno>
#include <utility>
#include <vector>

#include "export/ExportJobs.h"
#include "files/FileHandle.h"
#include "files/WriteWholeFile.h"
#include "jobs/Job.h"
#include "text/Characters.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

struct Format {
    char separator;
    void (*appendField)(std::string& row, std::string_view value);
};

Format formatOf(ExportContext::Type type) {
    return type == ExportContext::CSV ? Format{',', VQExportFieldCSV} : Format{'\t', VQExportFieldText};
}

// The second trim takes off blanks that stood before the line break, so "Intro " followed by
// another line gives "Intro".
std::string firstLine(std::string_view text) {
    text = trimBlanks(text);
    return std::string(trimBlanks(text.substr(0, text.find_first_of("\r\n"))));
}

template <typename Items, typename TextOf>
void appendRow(std::string& rows, Format format, const Items& items, TextOf textOf) {
    bool isFirst = true;
    for (const auto& item : items) {
        if (!isFirst) rows += format.separator;
        isFirst = false;
        const QByteArray text = textOf(item).toUtf8();
        format.appendField(rows, {text.data(), std::size_t(text.size())});
    }
    rows += '\n';
}

void write(VQFileHandle& file, const std::string& text) {
    // A short write need not set errno; presetting it keeps a stale code of an earlier call from
    // being reported.
    errno = EIO;
    if (file.Write(text.data(), text.size()) != text.size()) throw FileError::ofSystem();
}

} // namespace

// Quotes a field only if it holds a quote, apostrophe, comma, backslash or slash, and doubles the
// inner quotes: say "hi" becomes "say ""hi""".
void VQExportFieldCSV(std::string& row, std::string_view value) {
    const std::string line = firstLine(value);
    if (line.find_first_of("\"',\\/") == line.npos) {
        row += line;
        return;
    }
    row += '"';
    for (const char character : line) row.append(character == '"' ? 2 : 1, character);
    row += '"';
}

void VQExportFieldText(std::string& row, std::string_view value) {
    // Tabs already in the row are separators, so the replacement starts at the new field.
    const std::size_t start = row.size();
    row += firstLine(value);
    std::replace(row.begin() + std::ptrdiff_t(start), row.end(), '\t', ' ');
}

void VQExportTextJob(VQProcessInterface& process, ExportContext& context) {
    constexpr int rowsAtOnce = 1'000;
    const Format format = formatOf(context.type);
    const QList<Song>& songs = context.songs;
    const int count = int(songs.size());
    // Rounds up: 2500 songs make (2500 + 999) / 1000 = 3 blocks, the last with 500 rows, and no
    // songs make no block.
    const int blockCount = (count + rowsAtOnce - 1) / rowsAtOnce;
    std::vector<std::string> blocks(blockCount);

    const auto render = [&](int block) {
        const int end = std::min((block + 1) * rowsAtOnce, count);
        for (int row = block * rowsAtOnce; row < end; ++row)
            appendRow(blocks[block], format, context.columns,
                      [&](const ExportContext::Column& column) { return column.textOf(songs[row]); });
    };
    const bool isWritten = writeWholeFile(context.resultPath, [&](VQFileHandle& file) {
        std::string header;
        if (context.saveHeaders)
            appendRow(header, format, context.columns, [](const auto& column) { return column.title; });
        write(file, header);
        process.endIndeterminate();
        inOrder(process, blockCount, render, [&](int block) {
            tellProgress(process, u"Exporting"_s, block * rowsAtOnce, count);
            write(file, std::exchange(blocks[block], {}));
        });
        // A stop can leave blocks out, so the callback then reports the file as incomplete.
        return !process.isStopRequested();
    });
    if (isWritten) context.result = count;
}

ExportContext VQExportJobRun(VQProcessInterface& process, ExportContext context) {
    const auto run = context.type == ExportContext::Playlist ? VQExportPlaylistJob : VQExportTextJob;
    try {
        run(process, context);
    } catch (const FileError& error) {
        context.error = QString::fromUtf8(error.what());
    }
    return context;
}

} // namespace lorimel
