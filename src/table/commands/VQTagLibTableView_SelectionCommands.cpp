/*
 * Carries out the edit commands on the selected cells: selecting, copying, cutting, pasting,
 * clearing and starting to edit. Copied values come from the record controller as one content
 * object, which putOnClipboard writes and takeFromClipboard reads back, so these two must agree on
 * the form of the program's own data. Pasting and clearing run inside
 * performOperationAndRestoreSelection and note refusals in a RefusedCell. Once the selection is
 * restored, they report the result and call notifyContentChanged.
 */
#include <QDataStream>
#include <QIODevice>
#include <QMimeData>

#include "appkit/MediaPasteboard.h"
#include "appkit/Pasteboard.h"
#include "cells/VQTagLibTableCellView.h"
#include "core/UsageEvents.h"
#include "msgbox/PopoverMessage.h"
#include "table/commands/CountTexts.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

void VQTagLibTableView::selectAll(QObject*) {
    d->tableView->selectAllCells();
    showMessageAboutSelectAll();
}

void VQTagLibTableView::toggleSelectAll(QObject* sender) {
    // A partial selection is first completed; only when all cells are selected does the command
    // remove the selection, and then the current cell stays.
    if (!d->tableView->isAllSelected()) {
        selectAll(sender);
        return;
    }
    d->tableView->deselectAllWithLeavingCurrentCell();
    showMessageAboutDeselectAll();
}

void VQTagLibTableView::selectAllCellsOfActiveColumn(QObject*) {
    VQUsageEventRecord("ae_lr_menu_edit_select_column");
    // Both ends are read before the selection grows, and the message uses the same pair. The
    // command for rows below works alike.
    const int first = d->tableView->selectedStartColumn(), last = d->tableView->selectedEndColumn();
    d->tableView->selectAllColumnCellsFromIndex(first, last);
    showMessageAboutSelectedColumn(first, last);
}

void VQTagLibTableView::selectAllCellsOfSelectedRows(QObject*) {
    VQUsageEventRecord("ae_lr_menu_edit_select_row");
    const int first = d->tableView->selectedStartRow(), last = d->tableView->selectedEndRow();
    d->tableView->selectAllRowCellsFromIndex(first, last);
    showMessageAboutSelectedRow(first, last);
}

// ---- Copying
// --------------------------------------------------------------------------------------------------

namespace {

// The text holds the first line of each value; all lines travel beside it, in the program's own data.
void putOnClipboard(const VQTagLibClipboardContent& content) {
    const auto pasteboard = VQNSPasteboardStartWrite();
    VQNSPasteboardStringSet(*pasteboard, content.text);
    if (!content.image.isNull()) VQNSPasteboardImageSet(*pasteboard, content.image, true);
    if (!content.files.empty()) VQNSPasteboardURLSet(*pasteboard, content.files);
    // Without full values the program's own format is left out altogether, and a later paste has
    // only the text, picture or files to go by.
    if (content.fullValues.isEmpty()) return;
    QVariantList rows;
    // Wrapping each row in a QVariant keeps it as one element. Appending the list itself would
    // join all rows into a single flat list, and the division into rows would be lost.
    for (const QVariantList& row : content.fullValues) rows.append(QVariant(row));
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    // QVariant::save writes the type with the value, and takeFromClipboard reads it with
    // QVariant::load. Both streams use the default version; if one is changed, the other must
    // follow.
    QVariant(rows).save(stream);
    pasteboard->setData(QLatin1String(VQPasteboardOwnType), bytes);
}

VQTagLibClipboardContent takeFromClipboard(bool wantsImage) {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    VQTagLibClipboardContent content;
    content.text = VQNSPasteboardStringGet(pasteboard);
    // A picture is fetched only if the caller wants one or there is no text at all. isNull is not
    // isEmpty: a text that is present but empty doesn't bring in the picture.
    if (wantsImage || content.text.isNull()) content.image = VQTagLibPasteboardImageGet(pasteboard);
    if (pasteboard && pasteboard->hasFormat(QLatin1String(VQPasteboardOwnType))) {
        QDataStream stream(pasteboard->data(QLatin1String(VQPasteboardOwnType)));
        QVariant stored;
        stored.load(stream);
        // If the stored data holds no list, toList gives an empty one, so fullValues stays empty
        // and the text remains.
        const QVariantList rows = stored.toList();
        for (const QVariant& row : rows) content.fullValues.append(row.toList());
    }
    return content;
}

} // namespace

int VQTagLibTableView::copyImpl() {
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers();
    const QList<int> rows = d->tableView->selectedCellRowIndexes();
    // An empty selection leaves the clipboard as it was. The 0 tells copy and cut to stop without
    // a message.
    if (identifiers.isEmpty() || rows.isEmpty()) return 0;
    const VQTagLibClipboardContent content =
        d->recordController->copyValues(identifiers, rows, lastSelectedObject().get());
    putOnClipboard(content);
    return content.count;
}

void VQTagLibTableView::copy(QObject*) {
    const int count = copyImpl();
    if (count == 0) return;
    showMessageAboutCopiedCellsNumber(count, u"Copy"_s, u"cell"_s);
    notifyContentChanged();
}

void VQTagLibTableView::cut(QObject*) {
    const int count = copyImpl();
    // Nothing copied means nothing deleted, so content isn't cleared without having gone to the
    // clipboard.
    if (count == 0) return;
    showMessageAboutCopiedCellsNumber(count, u"Cut"_s, u"cell"_s);
    // Clearing posts its own message and calls notifyContentChanged, which is why cut doesn't call
    // it.
    deleteSelectedContent(this);
}

void VQTagLibTableView::copyFile(QObject*) {
    const VQTagLibClipboardContent content =
        d->recordController->copyFiles(d->tableView->selectedCellRowIndexes());
    // Tested before writing, so that rows without files don't replace what is on the clipboard.
    if (content.count == 0) return;
    putOnClipboard(content);
    showMessageAboutCopiedCellsNumber(content.count, u"Copy Files"_s, u"file"_s);
    notifyContentChanged();
}

// ---- Pasting
// --------------------------------------------------------------------------------------------------

bool VQTagLibTableView::pasteAccessible() const {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    // Asks only whether text or a picture is there. The program's own data needs no test, as it is
    // written beside a text.
    return d->tableView->hasSelection() &&
           (VQNSPasteboardStringHas(pasteboard) || VQTagLibPasteboardImageHas(pasteboard));
}

// Of all cells that refuse something one says so: the current cell, or else the first on the screen.
struct VQTagLibTableView::RefusedCell {
    VQTagLibTableContentView* view;
    // A negative row means that no cell has been taken yet. Both users create it with {}, so a
    // default address must have such a row.
    VQTagLibTableCellIndexPath address;
    QString message;

    // The first visible cell is kept, and after it only the current cell may take its place. With
    // refusals in rows 2, 5 and 7 of a column and the current cell in row 5, row 2 is taken, 5
    // replaces it and 7 is ignored. Cells outside the visible part are passed over, even the
    // current one, since a message couldn't point at them.
    void take(const QString& identifier, int row, const QString& text) {
        const auto current = view->lastSelectedCellIndexPath();
        if (address.row >= 0 && !(current && current->isEqualToRow(row, identifier))) return;
        const int column = view->columnWithIdentifier(identifier);
        if (column < 1 || !view->isCellVisibleAtRow(row, column)) return;
        address = {row, identifier, column};
        message = text;
    }
    VQTagLibTableCellView* cell() const {
        return address.row < 0 ? nullptr : view->makeCellAtRow(address.row, address.column);
    }
};

void VQTagLibTableView::paste(QObject*) {
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers();
    const QList<int> rows = d->tableView->selectedCellRowIndexes();
    if (identifiers.isEmpty() || rows.isEmpty()) return;
    const QStringList identifiersRest =
        identifiersOfVisibleEditableColumnsReadOnlyEmptyStartingWith(identifiers.first());

    // Filled by reference during the operation and read after it, so the operation has to be
    // finished when performOperationAndRestoreSelection returns.
    RefusedCell refused{d->tableView, {}, {}};
    VQTagLibRecordArrayController::PasteResult result;
    performOperationAndRestoreSelection(
        [&] {
            // A picture is preferred only if the first selected column is "image"; other columns
            // get one just when the clipboard has no text.
            d->recordController->paste(
                takeFromClipboard(identifiers.first() == "image"_L1), identifiers, identifiersRest, rows,
                result,
                [&](const VQTagLibRecordPtr&, const QString& identifier, int row, const QString& message) {
                    refused.take(identifier, row, message);
                });
        },
        VQTagLibTableContentView::OnlyValuesChange);

    // Has to follow the restoring of the selection, which would otherwise undo it. If several
    // cells were selected, the selection stays as restored.
    if (d->tableView->isSingleSelection() && result.accepted > 0 &&
        (result.maxRowShift || result.maxColShift))
        d->tableView->shiftSelectionByRows(result.maxRowShift, result.maxColShift, true, false);
    // Read after the shift, so the events name the columns of the selection as it is now.
    const QStringList edited = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    for (const QString& identifier : edited)
        VQUsageEventRecordWithSuffix("ae_lr_cell_edit", identifier.toStdString());
    showMessageAboutPasteResult(result, refused);
    notifyContentChanged();
}

void VQTagLibTableView::showMessageAboutPasteResult(const VQTagLibRecordArrayController::PasteResult& result,
                                                    const RefusedCell& refused) {
    const QString title = u"Paste"_s;
    // The popover needs both a cell and a text. The status message below is posted either way, so
    // a refusal doesn't hide the number of changes.
    if (const VQTagLibTableCellView* cellView = refused.cell(); cellView && !refused.message.isEmpty()) {
        VQPopoverMessageOptions options;
        options.fromView = d->tableView->viewport();
        options.fromViewRect = cellView->rect();
        options.title = title;
        options.message = cellView->replaceMessageKeywords(refused.message);
        VQPopoverMessageShowWithOptions(options);
    }
    QString message = u"No changes."_s;
    if (result.changed) {
        message = u"The contents of %1 cell%2 have been changed."_s.arg(QString::number(result.changed),
                                                                        s(result.changed));
        // Skipped read only cells are mentioned only beside actual changes.
        if (result.readOnlySkipped)
            message += u"\nRead only cell%1 %2 ignored."_s.arg(s(result.readOnlySkipped),
                                                               were(result.readOnlySkipped));
    }
    postMessageWithTitle(title, countPhrase(result.changed, u"change"_s), message);
}

// ---- Clearing and editing
// -------------------------------------------------------------------------------------

void VQTagLibTableView::deleteSelectedContent(QObject*) {
    RefusedCell refused{d->tableView, {}, {}};
    int cleared = 0, readOnlyCells = 0;
    performOperationAndRestoreSelection(
        [&] {
            // The first callback gets the editable cells, the second the read only ones, and the
            // last the totals.
            enumerateSelectedCells(
                [&](const VQTagLibRecordPtr& record, const QString& identifier, int row, int) {
                    QString message;
                    QVariant nothing;
                    // False alone is no refusal. Only if validateValue rejects the empty value too
                    // is the cell noted with its reason; otherwise it is neither counted nor
                    // reported.
                    if (record->setValueAndCheck({}, identifier))
                        ++cleared;
                    else if (!record->validateValue(nothing, identifier, &message))
                        refused.take(identifier, row, message);
                    return true;
                },
                [&](const VQTagLibRecordPtr&, const QString& identifier, int row, int) {
                    // A read only cell is noted without a text; showCannotEditMessage is then
                    // given only the word "clear" and an empty reason.
                    refused.take(identifier, row, {});
                    return true;
                },
                [&](int, int readOnly) { readOnlyCells = readOnly; });
        },
        VQTagLibTableContentView::OnlyValuesChange);

    VQUsageEventRecord("ae_lr_cell_clear");
    // A refusal takes the place of the message with the counts, even if other cells were cleared.
    // notifyContentChanged follows in both cases.
    if (VQTagLibTableCellView* cellView = refused.cell())
        cellView->showCannotEditMessage(u"clear"_s, refused.message);
    else
        showMessageAboutClearedCellsNumber(cleared, readOnlyCells);
    notifyContentChanged();
}

void VQTagLibTableView::editCurrentCell(QObject*) {
    d->tableView->startEditing(nullptr);
}
