/*
 * Copies, cuts and pastes the selected cells of a table. Copying gathers the cells into a
 * CopiedCells, at once or in a job, and putOnClipboard offers it in several forms. Pasting goes
 * the other way: preparePaste reads the clipboard and settles rows and columns, the table's change
 * pastes song by song, and finishPaste adds up what became of each line, selects and reports. A
 * Paste carries the state between these steps.
 */
#include "commands/Clipboard.h"

#include <QMimeData>
#include <algorithm>

#include "appkit/MediaPasteboard.h"
#include "appkit/Pasteboard.h"
#include "commands/Artwork.h"
#include "commands/CellMarkup.h"
#include "commands/Cells.h"
#include "commands/CopiedCells.h"
#include "commands/RefusedCell.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "msgbox/RunJob.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The program takes back all that it copied. Others get a table, and a text with the first line of each
// value.
constexpr char ownContentProperty[] = "ownContent";

// Text, picture and files are offered for all copies, the markup and the own content just for
// those with isOwn. The markup is made when makeHTML is called, so copying does not wait for it.
void putOnClipboard(const CopiedCells& copied) {
    const auto pasteboard = VQNSPasteboardStartWrite();
    VQNSPasteboardStringSet(*pasteboard, copied.text);
    VQNSPasteboardImageSet(*pasteboard, copied.image.picture, true);
    if (!copied.files.empty()) VQNSPasteboardURLSet(*pasteboard, copied.files);
    if (!copied.isOwn) return;
    pasteboard->makeHTML = [copied] { return markupOfCells(copied); };
    pasteboard->setProperty(ownContentProperty, QVariant::fromValue(copied));
}

// Takes the richest form there is: the program's own cells, then cells found in the markup, then
// plain text, which is marked as having lines only.
CopiedCells takeFromClipboard(bool wantsImage) {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    if (!pasteboard) return {};
    const QVariant own = pasteboard->property(ownContentProperty);
    if (own.isValid()) return own.value<CopiedCells>();
    CopiedCells copied =
        cellsOfMarkup(pasteboard->html())
            .value_or(CopiedCells{.text = VQNSPasteboardStringGet(pasteboard), .hasLinesOnly = true});
    // A picture is fetched when the paste is for the image column, or when there is no text at
    // all. A text that is empty but not null does not count as missing.
    if (wantsImage || copied.text.isNull()) copied.image = VQTagLibPasteboardImageGet(pasteboard);
    return copied;
}

void copySelected(Table& table, const QString& title, bool keepsPictures,
                  const std::function<void()>& done = {}) {
    const QList<Song> songs = songsOf(table.cells().records);
    const Columns columns = table.selectedColumns();
    const CellSelection selection = table.selection();
    // Only pictures that have to be read from files make the copy long: they must be wanted, and
    // the image column must be among those selected.
    const bool isLong =
        keepsPictures && workToRead(int(songs.size())) == Work::Files && fieldsOf(columns).contains("image");
    // The job gets songs and columns as they were at the start. The chosen row is counted from the
    // top of the selection: current row 7 in a range that begins at row 5 gives 2.
    runJobOrNow(
        isLong, &table, table.page(), title,
        [=, chosen = selection.current().row - selection.range().firstRow](VQProcessInterface& job) {
            return copyCells(job, songs, columns, chosen, keepsPictures);
        },
        [=, &table](const Outcome<CopiedCells>& copied) {
            if (!copied.value) return Q_EMIT table.report(aboutFailure(title, copied.error));
            // Stopped or without cells, the copy leaves the clipboard as it was and does not call
            // done. After a failure it is the same, so a cut clears nothing that was not copied
            // first.
            if (copied.wasStopped || copied.value->count == 0) return;
            putOnClipboard(*copied.value);
            Q_EMIT table.report(aboutCopiedCells(copied.value->count, title, u"cell"_s));
            if (done) done();
        });
}

} // namespace

void copyCells(Table& table) {
    copySelected(table, u"Copy"_s, false);
}

void cutCells(Table& table) {
    copySelected(table, u"Cut"_s, true, [&table] { clearCells(table); });
}

void copyFiles(Table& table) {
    const CopiedCells copied = copyFiles(songsOf(table.cells().records));
    putOnClipboard(copied);
    Q_EMIT table.report(aboutCopiedCells(copied.count, u"Copy Files"_s, u"file"_s));
}

// ---- Pasting

bool canPaste(const Table& table) {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    return hasSelection(table) &&
           (VQNSPasteboardStringHas(pasteboard) || VQTagLibPasteboardImageHas(pasteboard));
}

namespace {

// A paste leaves out those that cannot be edited.
Columns columnsFrom(const Table& table, int first) {
    // A column that cannot be edited turns into a null pointer and is not removed, so the values
    // to its right still meet their own columns.
    Columns columns = table.columns.displayed().mid(first);
    for (const VQTagLibTableColumn*& column : columns)
        if (!column->isEditable()) column = nullptr;
    return columns;
}

// Copies of a Paste, as the callbacks hold them, share the same cells and lines. That is how
// finishPaste sees what the change has written.
struct Paste {
    CellSelection selection = {};
    bool grows = false;
    Columns columns = {};
    Records records = {};
    std::shared_ptr<const PastedCells> cells = {};
    std::shared_ptr<std::vector<PastedCells::Line>> lines = {}; // what became of each record

    // Fewer lines than records are repeated: 2 lines over 5 records are used as 0, 1, 0, 1, 0.
    // There has to be at least one line, which holds because preparePaste takes no records without
    // lines.
    PastedCells::Line pasteLine(int index, Song& song) const {
        return cells->pasteLine(index % cells->lineCount(), song, columns);
    }
};

// A single cell grows to the size of what is pasted.
Paste preparePaste(const Table& table) {
    Paste paste{.selection = table.selection(),
                .grows = table.selection().isSingle(),
                .columns = table.selectedColumns()};
    const CellRange range = paste.selection.range();
    // At least one column has to be selected here, as first() needs an element.
    const bool isForImages = paste.columns.first()->field == Field("image");
    paste.cells = std::make_shared<PastedCells>(takeFromClipboard(isForImages), isForImages);
    if (paste.grows) paste.columns = columnsFrom(table, range.firstColumn);
    const int lines = paste.cells->lineCount();
    // From a single cell in row 4, three lines ask for rows 4 to 6. A larger selection keeps its
    // rows, however many lines there are.
    if (lines > 0)
        paste.records = table.rows(range.firstRow, paste.grows ? range.firstRow + lines - 1 : range.lastRow);
    paste.lines = std::make_shared<std::vector<PastedCells::Line>>(paste.records.size());
    return paste;
}

void finishPaste(Table& table, const Paste& paste, const Changed& changed) {
    RefusedCell refused(table);
    const CellRange range = paste.selection.range();
    int accepted = 0, readOnly = 0, invalid = 0, width = 1;
    for (int index = 0; index < paste.records.size(); ++index) {
        // The change did not fill the lines of songs that cannot be edited. They are pasted here
        // for the sake of their counts and refusals.
        PastedCells::Line& line = (*paste.lines)[index];
        // What cannot be edited was left out.
        if (Song song = paste.records[index]->song(); !song.isEditable()) line = paste.pasteLine(index, song);
        accepted += line.accepted;
        readOnly += line.readOnly;
        // The refusals include the read-only ones, so 5 refusals with 2 of them read-only leave 3
        // invalid.
        invalid += int(line.refusals.size()) - line.readOnly;
        width = std::max(width, line.width);
        for (const auto& [column, reason] : line.refusals)
            refused.take(range.firstRow + index, *column, reason);
    }
    // Selects what the single cell has grown to, as wide as the widest line: width 3 from column 2
    // ends at column 4. If nothing was accepted, the selection stays.
    if (paste.grows && accepted > 0) {
        table.select({range.firstColumn, range.firstRow, range.firstColumn + width - 1,
                      range.firstRow + int(paste.records.size()) - 1},
                     paste.selection.current());
    }
    // Above zero when the table ended before the lines did. Below zero when lines were repeated: 2
    // lines in 5 rows give -3.
    const int linesWithoutRow = paste.cells->lineCount() - int(paste.records.size());
    Q_EMIT table.report(
        refused.toldBy(aboutPaste(changed, readOnly, linesWithoutRow, invalid), changed.values));
}

} // namespace

void pasteCells(Table& table) {
    countUse("ae_lr_cell_edit", table.cells());
    const Paste paste = preparePaste(table);
    // preparePaste has given the list of lines one place per record, so each song writes to its
    // own index and the list never grows meanwhile.
    table.change(
        u"Paste"_s, {.records = paste.records},
        [paste](Song& song, int index, VQProcessInterface&) {
            (*paste.lines)[index] = paste.pasteLine(index, song);
        },
        workToRead(paste.cells->filesToRead()),
        [&table, paste](const Changed& changed) { finishPaste(table, paste, changed); });
}

} // namespace lorimel
