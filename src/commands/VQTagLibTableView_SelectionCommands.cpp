/*
 * Copies, cuts and pastes the cells of the current selection. Copying has the record controller
 * build one content object, which goes to the clipboard as text, image and files for other
 * programs and, if it is marked as own, also whole as a property of the clipboard data. Pasting
 * takes that property first and falls back to plain text or an image. What becomes of a command is
 * told through report(), for a refused paste at the cell concerned.
 */
#include <QMimeData>

#include "appkit/MediaPasteboard.h"
#include "appkit/Pasteboard.h"
#include "cells/VQTagLibTableCellView.h"
#include "commands/RefusedCell.h"
#include "commands/Reports.h"
#include "core/UsageEvents.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

void VQTagLibTableView::recordUsageOfSelectedColumns(const char* event) const {
    const QStringList identifiers = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    for (const QString& identifier : identifiers)
        VQUsageEventRecordWithSuffix(event, identifier.toStdString());
}

// ---- Copying

namespace {

// The program takes back all that it copied; the text, which others get, holds the first line of each value.
constexpr char ownContentProperty[] = "ownContent";

void putOnClipboard(const VQTagLibClipboardContent& content) {
    const auto pasteboard = VQNSPasteboardStartWrite();
    VQNSPasteboardStringSet(*pasteboard, content.text);
    if (!content.image.isNull()) VQNSPasteboardImageSet(*pasteboard, content.image, true);
    if (!content.files.empty()) VQNSPasteboardURLSet(*pasteboard, content.files);
    if (content.isOwn) pasteboard->setProperty(ownContentProperty, QVariant::fromValue(content));
}

// Own content is returned whole, whatever wantsImage says. For foreign content the image is read
// only on demand or when the text is null; an empty text that is not null does not count as
// missing.
VQTagLibClipboardContent takeFromClipboard(bool wantsImage) {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    if (!pasteboard) return {};
    const QVariant own = pasteboard->property(ownContentProperty);
    if (own.isValid()) return own.value<VQTagLibClipboardContent>();
    VQTagLibClipboardContent content;
    content.text = VQNSPasteboardStringGet(pasteboard);
    if (wantsImage || content.text.isNull()) content.image = VQTagLibPasteboardImageGet(pasteboard);
    return content;
}

} // namespace

// Returns how many values were copied. With 0 the clipboard is not touched, so what was copied
// before stays there.
int VQTagLibTableView::copyImpl(bool keepsPictures) {
    const VQTagLibClipboardContent content = d->recordController->copyValues(
        d->tableView->selectedColumnIdentifiers(), d->tableView->selectedCellRowIndexes(),
        lastSelectedObject().get(), keepsPictures);
    if (content.count > 0) putOnClipboard(content);
    return content.count;
}

void VQTagLibTableView::copy(QObject*) {
    const int count = copyImpl(false);
    report(lorimel::aboutCopiedCells(count, u"Copy"_s, u"cell"_s));
}

// The content has to be on the clipboard before the cells are emptied. A count of 0 ends the
// command early, since deleting then would remove values that cannot be pasted back.
void VQTagLibTableView::cut(QObject*) {
    const int count = copyImpl(true);
    if (count == 0) return;
    report(lorimel::aboutCopiedCells(count, u"Cut"_s, u"cell"_s));
    deleteSelectedContent(this);
}

void VQTagLibTableView::copyFile(QObject*) {
    const VQTagLibClipboardContent content =
        d->recordController->copyFiles(d->tableView->selectedCellRowIndexes());
    if (content.count == 0) return;
    putOnClipboard(content);
    report(lorimel::aboutCopiedCells(content.count, u"Copy Files"_s, u"file"_s));
}

// ---- Pasting

bool VQTagLibTableView::pasteAccessible() const {
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    return d->tableView->hasSelection() &&
           (VQNSPasteboardStringHas(pasteboard) || VQTagLibPasteboardImageHas(pasteboard));
}

void VQTagLibTableView::paste(QObject*) {
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers();
    const QList<int> rows = d->tableView->selectedCellRowIndexes();
    if (identifiers.isEmpty() || rows.isEmpty()) return;
    const QStringList identifiersRest =
        identifiersOfVisibleEditableColumnsReadOnlyEmptyStartingWith(identifiers.first());
    // Only the first selected column decides: if it is "image", a picture is read even when the
    // clipboard has text as well.
    const VQTagLibClipboardContent content = takeFromClipboard(identifiers.first() == "image"_L1);

    // The callbacks below hold this object and the result by reference, and both are read right
    // after the operation, so the paste must be finished when
    // performOperationAndRestoreSelection() returns.
    RefusedCell refused(*d->tableView);
    VQTagLibRecordArrayController::PasteResult result;
    performOperationAndRestoreSelection([&] {
        d->recordController->paste(content, identifiers, identifiersRest, rows, result,
                                   [&](const VQTagLibRecordPtr&, const QString& identifier, int row,
                                       const QString& message) { refused.take(identifier, row, message); });
    });

    // Only a single selected cell is moved on, and only if at least one value was accepted; a
    // larger selection stays where it was.
    if (d->tableView->isSingleSelection() && result.accepted > 0)
        d->tableView->shiftSelectionByRows(result.maxRowShift, result.maxColShift, true, false);
    recordUsageOfSelectedColumns("ae_lr_cell_edit");
    lorimel::Report about = lorimel::aboutPaste(result);
    if (const VQTagLibTableCellView* cellView = refused.cell()) {
        about.where = lorimel::Report::AtCell;
        about.boxText = refused.message();
        // A refusal without a text of its own gets its reason from the value of the cell, which is
        // handed the text to fill in.
        if (about.boxText.isEmpty()) cellView->objectValue()->isEditable(&about.boxText);
        about.record = cellView->objectValue();
        about.column = cellView->identifier();
    }
    report(about);
}
