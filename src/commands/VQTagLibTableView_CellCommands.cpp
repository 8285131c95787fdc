/*
 * Carries out the commands on selected cells: clearing them, opening the editor, and applying an
 * editor's special commit to the whole selection. Clearing first looks for a visible cell that
 * refuses, then changes the songs, and lets that cell speak instead of the usual report.
 */
#include <algorithm>

#include "cells/VQTagLibTableCellView.h"
#include "commands/Cells.h"
#include "commands/RefusedCell.h"
#include "commands/Reports.h"
#include "core/UsageEvents.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using lorimel::Field;
using lorimel::Fields;
using lorimel::Song;

namespace {

void clear(Song& song, const Fields& fields) {
    // The picture is not among the texts visited below, so it is removed on its own.
    if (fields.contains("image")) song.setPicture({});
    Fields filled;
    // Collects the fields first, so that the song is not altered while its texts are being
    // visited. Only fields that hold a text are then emptied.
    song.visitTexts([&](Field field, const QString&) { filled.insert(field); });
    for (const Field field : filled& fields) song.set(field, {});
}

} // namespace

void VQTagLibTableView::deleteSelectedContent(QObject*) {
    // An open editor is closed before the cells are read.
    d->tableView->endEditing();
    const lorimel::Cells cells = d->table->cells();
    const Records& records = cells.records;
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers(),
                      editable = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    const auto writable =
        std::ranges::count_if(records, [](const VQTagLibRecordPtr& record) { return !record->isReadOnly(); });
    // For 4 records of which 3 are writable, 3 columns and 2 editable fields this is 12 - 6 = 6.
    const int readOnlyCells = int(records.size() * identifiers.size() - writable * cells.fields.size());

    RefusedCell refused(*d->tableView);
    const int firstRow = d->tableView->selectedStartRow();
    for (int row = refused.firstRow(); row <= refused.lastRow(); ++row) {
        // The screen may reach beyond the selection. With the selection starting at row 10, row 12
        // is records[2].
        if (row < firstRow || row >= firstRow + records.size()) continue;
        const VQTagLibRecord& record = *records[row - firstRow];
        for (int column = 0; column < identifiers.size(); ++column) {
            QVariant nothing;
            QString message;
            // The order matters: for a read-only record or a blanked column the value is not
            // validated, so the message stays empty and the cell gives its own reason.
            if (record.isReadOnly() || editable[column].isEmpty() ||
                !record.validateValue(nothing, identifiers[column], &message))
                refused.take(identifiers[column], row, message);
        }
    }

    VQUsageEventRecord("ae_lr_cell_clear");
    recordUsageOfSelectedColumns("ae_lr_cell_clear");
    d->table->change(
        u"Clear"_s, cells,
        [fields = Fields::named(editable)](Song& song, int, VQProcessInterface&) { clear(song, fields); },
        lorimel::Work::Quick,
        [this, refused, readOnlyCells](int cleared) {
            if (VQTagLibTableCellView* cellView = refused.cell())
                cellView->showCannotEditMessage(u"clear"_s, refused.message());
            else
                report(lorimel::aboutClearedCells(cleared, readOnlyCells));
        });
}

void VQTagLibTableView::editCurrentCell(QObject*) {
    d->tableView->startEditing(nullptr);
}

void VQTagLibTableView::commitToSelection(const QString& identifier, const QString& commitType,
                                          const QVariant& object) {
    const auto field = Field::named(identifier);
    // The functions called below take their field from this single entry or from a fixed name, and
    // the songs from the selection.
    const lorimel::Cells cells{.records = selectedObjects(), .fields = {*field}};
    if (commitType == "composeFileName"_L1) composeFileNames(*d->table, cells, object.toUInt());
    if (commitType == "loadTagsFromPaths"_L1) loadPathPart(*d->table, cells, object.toString());
    // Each commit type reads the object in its own way: as flags, as a path part or as this map. A
    // missing entry counts as 0 or false, and a total of 0 leaves the totals of the songs alone.
    const QVariantMap numbering = object.toMap();
    if (commitType == "generateTrackNumbers"_L1)
        numberTracks(*d->table, cells,
                     {.start = numbering.value(u"StartTrackNumber"_s).toInt(),
                      .total = numbering.value(u"TracksTotal"_s).toInt(),
                      .isShuffled = numbering.value(u"Randomize"_s).toBool()});
}
