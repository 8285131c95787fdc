/*
 * Brings messages from cells and the results of selection and editing commands to the user.
 * showMessageForView chooses a box or a popover by the flags of the message and posts the text a
 * little later; the other methods word a result and post it directly with postMessageWithTitle.
 * The methods about selected columns, selected rows and changed tags first reset the message
 * priority. confirmOrPopup is the shared way to ask for attention, and one setting decides which
 * form it takes.
 */
#include "cells/VQTagLibTableCellView.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "msgbox/PopoverMessage.h"
#include "platform/MainQueue.h"
#include "commands/CountTexts.h"
#include "commands/RevealFiles.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- Routes

void VQTagLibTableView::showMessageForView(VQTagLibTableCellView& cellView,
                                           const VQTagLibCellMessage& message) {
    // The flags are tested in this order and the first match wins, so a message with both Box and
    // AtCell appears as a box. With none of the three, only the delayed post below remains.
    if (message.flags & VQTagLibCellMessage::Box) {
        VQMessageBoxOK(pageWindow(), message.popoverTitle, message.message);
    } else if (message.flags & VQTagLibCellMessage::AtCell) {
        showMessageAtCell(cellView, message.popoverTitle, message.message);
    } else if (message.flags & VQTagLibCellMessage::BoxWithFile) {
        VQMessageBoxOptions options;
        options.title = message.popoverTitle;
        options.message = message.message;
        options.defaultButton = u"OK"_s;
        // The second button exists only if a file was written, so its answer cannot come back with
        // an empty path to reveal. The callback keeps its own copy of the path.
        if (!message.writtenFile.empty()) options.alternateButton = u"Show in Finder..."_s;
        VQMessageBoxRun(pageWindow(), options, [file = message.writtenFile](int button, bool) {
            if (button == VQAlertResultAlternate) VQNSWorkspaceRevealFiles({file}, {});
        });
    }
    // The lambda captures a copy of the message, because the caller's object may be gone by the
    // time it runs.
    MainQueue::after(this, u"message"_s, 200, [=, this] {
        postMessageWithTitle(message.title, message.shortMessage, message.message);
    });
}

void VQTagLibTableView::showMessageAtCell(const VQTagLibTableCellView& cellView, const QString& title,
                                          const QString& message) {
    VQPopoverMessageOptions options;
    // The rectangle of the cell is given relative to the viewport, so the two must be passed
    // together.
    options.fromView = d->tableView->viewport();
    options.fromViewRect = cellView.rect();
    options.title = title;
    options.message = message;
    VQPopoverMessageShowWithOptions(options);
}

void VQTagLibTableView::resetMessagePriority() {
    postMessagePriority(0);
}

void VQTagLibTableView::clearStatusMessage() {
    // Clearing is done by posting a message whose texts are all empty.
    postMessageWithTitle({}, {}, {}, 10);
}

// With the check box that switches such boxes off; then the status bar shows the message in a bubble.
void VQTagLibTableView::confirmOrPopup(const QString& title, const QString& message,
                                       const VQTableSetting<bool>& setting) {
    if (!setting()) {
        postMessagePopup();
        return;
    }
    // The callback holds a reference to the setting, which must therefore outlive the box. It does
    // not use the table, so the choice is stored even if the table has been closed.
    VQMessageBoxOK(pageWindow(), title, message, VQMessageBoxFlagSuppressionButton,
                   [&setting](int, bool suppressed) {
                       if (suppressed) setting(false);
                   });
}

// ---- Cells and the selection

void VQTagLibTableView::showMessageAboutSelectAll() {
    postMessageWithTitle(u"Select All"_s, {}, u"All cells have been selected."_s);
}

void VQTagLibTableView::showMessageAboutDeselectAll() {
    postMessageWithTitle(u"Deselect All"_s, {}, u"The selection was removed."_s);
}

void VQTagLibTableView::showMessageAboutRevertOfActiveTextField() {
    postMessageWithTitle(u"Revert"_s, u"active text field"_s, u"The contents of text field was reverted."_s);
}

void VQTagLibTableView::showMessageAboutClearOfActiveTextField() {
    postMessageWithTitle(u"Clear"_s, u"active text field"_s, u"The contents of text field was cleared."_s);
}

// Cells already in their original state are mentioned only if nothing was reverted. With 0
// reverted, 3 editable and 2 read-only cells there are two lines, and with all counts zero nothing
// is posted.
void VQTagLibTableView::showMessageAboutRevertedChanges(int reverted, int editableCells, int readOnlyCells) {
    QStringList lines;
    if (reverted)
        lines.append(counted(u"%1 change%2 in selected cell%2 %3 reverted."_s, reverted, haveBeen));
    else if (editableCells)
        lines.append(editableCells > 1 ? u"All selected cells have their original contents already."_s
                                       : u"The selected cell has its original contents already."_s);
    if (readOnlyCells) lines.append(counted(u"%1 read only cell%2 %3 ignored."_s, readOnlyCells, were));
    if (!lines.isEmpty())
        postMessageWithTitle(u"Revert"_s, countPhrase(reverted, u"change"_s), lines.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutCopiedCellsNumber(int copied, const QString& title,
                                                          const QString& entity) {
    if (copied)
        postMessageWithTitle(title, countPhrase(copied, entity),
                             u"The contents of selected cell%1 has been copied."_s.arg(s(copied)));
}

void VQTagLibTableView::showMessageAboutPasteResult(
    const VQTagLibRecordArrayController::PasteResult& result) {
    // Skipped read-only cells are mentioned only beside actual changes; otherwise the message
    // stays at "No changes."
    QString message = u"No changes."_s;
    if (result.changed) {
        message = counted(u"The contents of %1 cell%2 have been changed."_s, result.changed);
        if (result.readOnlySkipped)
            message += u"\nRead only cell%1 %2 ignored."_s.arg(s(result.readOnlySkipped),
                                                               were(result.readOnlySkipped));
    }
    postMessageWithTitle(u"Paste"_s, countPhrase(result.changed, u"change"_s), message);
}

void VQTagLibTableView::showMessageAboutClearedCellsNumber(int cleared, int readOnlyCells) {
    QStringList lines{cleared ? counted(u"%1 selected cell%2 %3 cleared."_s, cleared, haveBeen)
                              : u"No changes have been made."_s};
    if (readOnlyCells) lines.append(counted(u"%1 read only cell%2 %3 ignored."_s, readOnlyCells, were));
    // The title is singular for exactly one cleared cell, so zero takes the plural.
    postMessageWithTitle(cleared == 1 ? u"Clear Cell"_s : u"Clear Cells"_s,
                         cleared ? countPhrase(cleared, u"cell"_s) : u"no changes"_s, lines.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutSelectedColumn(int fromIndex, int toIndex) {
    const QString title = u"Select Column"_s;
    resetMessagePriority();
    // A single column is named by its title, and nothing is posted if it has none. Both ends of a
    // range are included, so 2 to 4 makes 3 columns, and the fixed plural below fits because one
    // column never gets that far.
    if (fromIndex == toIndex) {
        const QString column = titleOfColumnWithIndex(fromIndex);
        if (!column.isEmpty())
            postMessageWithTitle(title, column, u"All cells of column '%1' have been selected."_s.arg(column),
                                 3, KeepShortMessageCase);
        return;
    }
    const QString columns = QString::number(toIndex - fromIndex + 1) + " columns"_L1;
    postMessageWithTitle(title, columns, u"All cells of %1 have been selected."_s.arg(columns));
}

void VQTagLibTableView::showMessageAboutSelectedRow(int fromIndex, int toIndex) {
    // Both ends are included, so equal indexes give one row.
    const int count = toIndex - fromIndex + 1;
    const QString rows = counted(u"%1 row%2"_s, count);
    resetMessagePriority();
    postMessageWithTitle(u"Select Row"_s, rows, u"All cells of %1 have been selected."_s.arg(rows));
}

void VQTagLibTableView::showMessageAboutUpdatedCellsNumber(int updated) {
    const QString text =
        u"%1 selected cell%2 %3 updated"_s.arg(QString::number(updated), updated == 1 ? QString() : u"s"_s,
                                               updated == 1 ? u"has been"_s : u"have been"_s);
    // For fewer than two cells the short form stays empty and the last argument is lower. For 3
    // cells the short form is "3 selected cells have been updated", and the message adds the full
    // stop.
    postMessageWithTitle(u"Edit"_s, updated < 2 ? QString() : text, text + u'.', updated < 2 ? 2 : 4);
}

void VQTagLibTableView::showMessageAboutChangedTags(const QString& title, int changed, bool notifyWindow) {
    // Zero is written as a word: 0 gives "No tags changed.", 1 gives "1 tag changed." and 5 gives
    // "5 tags changed."
    const QString text = u"%1 tag%2 changed."_s.arg(changed ? QString::number(changed) : u"No"_s,
                                                    changed == 1 ? QString() : u"s"_s);
    resetMessagePriority();
    postMessageWithTitle(title, countPhrase(changed, u"change"_s), text, 4);
    // The message is posted in either case; notifyWindow only adds the box or popup.
    if (notifyWindow) confirmOrPopup(title, text, VQTableSettingShowConfirmationAfterTagsUpdate);
}
