/*
 * Puts the results of table operations into words and shows them in the status bar, a box or a
 * popover. A typical method turns its counts into one sentence for each count that isn't zero,
 * joins them with line breaks, and posts a short and a full text through postMessageWithTitle.
 * Where the result deserves more notice, a box or postMessagePopup follows. The popup takes no
 * text of its own, so the post has to come before it, and also before confirmOrPopup, which may
 * end in the popup.
 */
#include <QApplication>

#include "appkit/Views.h"
#include "appkit/Workspace.h"
#include "cells/VQTagLibTableCellView.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "msgbox/PopoverMessage.h"
#include "platform/MainQueue.h"
#include "table/commands/CountTexts.h"
#include "table/commands/RevealFiles.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- Routes
// ---------------------------------------------------------------------------------------------------

void VQTagLibTableView::showMessageForView(VQTagLibTableCellView& cellView,
                                           const VQTagLibCellMessage& message) {
    // The flags are tested in this order and the first match wins. A message with none of them
    // goes to the status bar alone.
    if (message.flags & VQTagLibCellMessage::Box) {
        VQMessageBoxOK(pageWindow(), message.popoverTitle, message.message);
    } else if (message.flags & VQTagLibCellMessage::AtCell) {
        VQPopoverMessageOptions options;
        options.fromView = d->tableView->viewport();
        options.fromViewRect = cellView.rect();
        options.title = message.popoverTitle;
        options.message = message.message;
        VQPopoverMessageShowWithOptions(options);
    } else if (message.flags & VQTagLibCellMessage::BoxWithFile) {
        VQMessageBoxOptions options;
        options.title = message.popoverTitle;
        options.message = message.message;
        options.defaultButton = u"OK"_s;
        // The second button exists only if there is a file to show, so the answer below can't name
        // an empty path.
        if (!message.writtenFile.empty()) options.alternateButton = u"Show in Finder..."_s;
        // The path is copied into the callback, because message is the caller's object and may be
        // gone when the button is pressed.
        VQMessageBoxRun(pageWindow(), options, [file = message.writtenFile](int button, bool) {
            if (button == VQAlertResultAlternate) VQNSWorkspaceRevealFiles({file}, {});
        });
    }
    // The status text follows with a delay whichever way was taken above. Though message is a
    // reference, [=] copies the object itself, so the delayed call doesn't depend on the caller.
    MainQueue::after(this, u"message"_s, 200, [=, this] {
        postMessageWithTitle(message.title, message.shortMessage, message.message);
    });
}

// Called ahead of a post whose text should start from priority 0 and not from what earlier
// messages left behind.
void VQTagLibTableView::resetMessagePriority() {
    postMessagePriority(0);
}

// Clearing is a post of three empty texts; its 10 is the largest value that the methods here pass
// in that place.
void VQTagLibTableView::clearStatusMessage() {
    postMessageWithTitle({}, {}, {}, 10);
}

// With the check box that switches such boxes off; then the status bar shows the message in a bubble.
void VQTagLibTableView::confirmOrPopup(const QString& title, const QString& message,
                                       const VQTableSetting<bool>& setting) {
    // With the box switched off this shows what was posted last, so callers post the same message
    // first.
    if (!setting()) {
        postMessagePopup();
        return;
    }
    // The callback keeps a reference to the setting and may write to it after this method has
    // returned. Pass a setting that outlives the box, not a temporary.
    VQMessageBoxOK(pageWindow(), title, message, VQMessageBoxFlagSuppressionButton,
                   [&setting](int, bool suppressed) {
                       if (suppressed) setting(false);
                   });
}

// ---- Files and rows
// -------------------------------------------------------------------------------------------

namespace {

// An empty result means that neither artwork nor tags changed. The callers test for that to decide
// whether a confirmation is due, so don't return a sentence for zero.
QString changesParagraph(const VQTagLibPreprocessStats& changes) {
    const int artwork = int(changes.artworkLoaded), tags = int(changes.tagsUpdated);
    QStringList lines;
    if (artwork)
        lines.append(u"%1 missing artwork%2 %3 loaded."_s.arg(QString::number(artwork), s(artwork),
                                                              haveBeen(artwork)));
    if (tags)
        lines.append(u"%1 tag%2 %3 loaded or updated."_s.arg(QString::number(tags), s(tags), haveBeen(tags)));
    if (lines.isEmpty()) return {};
    // The last sentence covers both kinds together: with 1 artwork and 1 tag, each line above is
    // worded for 1, but this one for 2 cells.
    return lines.join(u'\n') +
           u"\n\nContents of cell%1 with gray background can be reverted."_s.arg(s(artwork + tags));
}

// The last argument completes the sentence, as "opened" or "moved to the Bin" does. The callers
// leave the sentence out when the count is zero.
QString filesSentence(int count, const char* what) {
    return u"%1 file%2 %3 %4."_s.arg(QString::number(count), s(count), haveBeen(count), QLatin1String(what));
}

// Adds both kinds into one number: 2 tags and 1 artwork append the phrase for 3 changes after a
// comma. Without changes the text comes back as it was.
QString withChanges(const QString& shortMessage, const VQTagLibPreprocessStats& changes) {
    const int count = int(changes.tagsUpdated + changes.artworkLoaded);
    return count ? shortMessage + ", "_L1 + countPhrase(count, u"change"_s) : shortMessage;
}

} // namespace

void VQTagLibTableView::showMessageAboutOpenedFilesNumber(int opened, int ignored, int unsupported,
                                                          const VQTagLibPreprocessStats& changes,
                                                          bool stopped) {
    const QString title = u"Open"_s;
    resetMessagePriority();
    // Nothing opened and nothing known from before means that the whole attempt failed, so a box
    // says why, even if unsupported files were met. Refused access is told apart from finding no
    // media files.
    if (opened == 0 && ignored == 0) {
        const QString text = changes.accessRefused ? u"Could not get necessary rights to access media files"_s
                                                   : u"Could not find supported media files."_s;
        VQMessageBoxOK(pageWindow(), title, text);
        postMessageWithTitle(title, text, text);
        return;
    }
    // The first line stands in any case. With 0 opened and 5 ignored it says that no new files
    // were opened, and the next line explains the 5.
    QStringList lines{opened ? filesSentence(opened, "opened") : u"No new files have been opened."_s};
    if (ignored)
        lines.append(u"%1 file%2 %3 opened before and therefore ignored."_s.arg(QString::number(ignored),
                                                                                s(ignored), were(ignored)));
    // After a stopped run the unsupported files aren't listed.
    if (unsupported && !stopped)
        lines.append(u"%1 file%2 of unsupported format %3 ignored."_s.arg(QString::number(unsupported),
                                                                          s(unsupported), were(unsupported)));
    QString message = lines.join(u'\n');
    const QString paragraph = changesParagraph(changes);
    if (!paragraph.isEmpty()) message += "\n\n"_L1 + paragraph;
    const QString shortMessage = opened ? countPhrase(opened, u"file"_s) : u"no new files were opened"_s;
    postMessageWithTitle(title, withChanges(shortMessage, changes), message);
    // Loaded artwork or tags ask for the confirmation, since cells now differ from the files and
    // can be reverted. Otherwise the popup appears only if some files were left out; a plain
    // success stays in the status bar.
    if (!paragraph.isEmpty())
        confirmOrPopup(title, message, VQTableSettingShowConfirmationAfterTagsUpdateAtOpening);
    else if (opened == 0 || ignored || unsupported)
        postMessagePopup();
}

void VQTagLibTableView::showMessageAboutReloadedFilesNumber(int reloaded,
                                                            const VQTagLibPreprocessStats& changes) {
    // Leaves before the priority is reset, so a reload that did nothing doesn't disturb the
    // message on show.
    if (reloaded == 0) return;
    const QString title = u"Reload"_s, paragraph = changesParagraph(changes);
    QString message = filesSentence(reloaded, "reloaded");
    if (!paragraph.isEmpty()) message += "\n\n"_L1 + paragraph;
    resetMessagePriority();
    postMessageWithTitle(title, withChanges(countPhrase(reloaded, u"file"_s), changes), message);
    // Shares its setting with the opening of files: switching the box off in one place does so in
    // both.
    if (!paragraph.isEmpty())
        confirmOrPopup(title, message, VQTableSettingShowConfirmationAfterTagsUpdateAtOpening);
}

void VQTagLibTableView::showMessageAboutSavedObjects(int saved, int failed, int renameFailed) {
    const QString title = u"Save"_s;
    // Errors are kept apart from the full text because the box at the end shows them alone. With 3
    // files saved and 1 failed, the status bar gets both lines and the box only the one about the
    // failure.
    QStringList errors;
    if (failed) errors.append(u"%1 file%2 could not be saved."_s.arg(QString::number(failed), s(failed)));
    if (renameFailed)
        errors.append(
            u"%1 file%2 could not be renamed."_s.arg(QString::number(renameFailed), s(renameFailed)));
    QStringList lines = errors;
    if (saved) lines.prepend(filesSentence(saved, "saved"));
    // Reached with no lines only if all three counts are zero, which is taken to mean that there
    // was nothing to save.
    if (lines.isEmpty()) lines.append(u"The table does not contain modified cells."_s);
    resetMessagePriority();
    // If nothing was saved and something failed, the errors themselves become the short text, as a
    // count of 0 files would hide them. In all other cases it is the number of saved files.
    postMessageWithTitle(title,
                         !saved && !errors.isEmpty() ? errors.join(u'\n') : countPhrase(saved, u"file"_s),
                         lines.join(u'\n'));
    if (!errors.isEmpty()) VQMessageBoxOK(pageWindow(), title, errors.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutStrippedObjects(int stripped, int failed) {
    QStringList lines;
    if (stripped)
        lines.append(
            u"Tags have been stripped from %1 file%2."_s.arg(QString::number(stripped), s(stripped)));
    if (failed) lines.append(u"%1 file%2 could not be processed."_s.arg(QString::number(failed), s(failed)));
    // The reset comes before the early return, so it happens even when there is nothing to report.
    resetMessagePriority();
    if (lines.isEmpty()) return;
    // With nothing stripped, lines.last() is the sentence about the failures. It exists, because
    // the empty list has returned above.
    postMessageWithTitle(u"Strip Tags"_s, stripped ? countPhrase(stripped, u"file"_s) : lines.last(),
                         lines.join(u'\n'));
    if (failed) postMessagePopup();
}

void VQTagLibTableView::showMessageAboutFilesHaveBeenMovedToTheBin(int moved, int notMoved) {
    if (moved == 0 && notMoved == 0) return;
    QStringList lines;
    if (moved) lines.append(filesSentence(moved, "moved to the Bin"));
    if (notMoved)
        lines.append(u"Could not move %1 file%2 to the Bin."_s.arg(QString::number(notMoved), s(notMoved)));
    resetMessagePriority();
    // The short text counts only the files that were moved, even if that is 0; the popup then
    // brings the failures to notice.
    postMessageWithTitle(u"Move to Bin"_s, countPhrase(moved, u"file"_s), lines.join(u'\n'));
    if (notMoved) postMessagePopup();
}

void VQTagLibTableView::showMessageAboutRemovedRowsNumber(int removed) {
    if (removed == 0) return;
    resetMessagePriority();
    postMessageWithTitle(
        "Remove Row"_L1 + s(removed), countPhrase(removed, u"row"_s),
        u"%1 row%2 %3 removed."_s.arg(QString::number(removed), s(removed), haveBeen(removed)));
}

// Serves both windows of a move: isSource tells whether this one gave the rows away or received
// them, and chooses "to" or "from" and the window named as holding the rows already. With 5 sent
// and 3 taken, 2 were ignored.
void VQTagLibTableView::showMessageAboutMovedRowsNumber(int taken, int sent, const QString& otherWindowTitle,
                                                        bool isSource, bool allowPopup) {
    QStringList lines;
    // If the other window took no row, nothing is said about sending, only about the ignored rows.
    if (taken > 0 && sent > 0) {
        const QString to = isSource ? u"to"_s : u"from"_s;
        // All parts go into a single arg() call, so a window title that happens to contain "%1" is
        // shown as it is and not filled in again.
        lines.append(otherWindowTitle.isEmpty()
                         ? u"%1 row%2 %3 sent %4 the other window."_s.arg(QString::number(sent), s(sent),
                                                                          haveBeen(sent), to)
                         : u"%1 row%2 %3 sent %4 the window '%5'."_s.arg(
                               QString::number(sent), s(sent), haveBeen(sent), to, otherWindowTitle));
    }
    const int ignored = sent - taken;
    if (ignored > 0)
        lines.append(u"%1 row%2 %3 ignored because %4 window already contains %5."_s.arg(
            QString::number(ignored), s(ignored), were(ignored), isSource ? u"destination"_s : u"this"_s,
            ignored > 1 ? u"them"_s : u"it"_s));
    resetMessagePriority();
    postMessageWithTitle(u"Move to Window"_s, countPhrase(taken, u"row"_s), lines.join(u'\n'));
    // A caller can forbid the popup, for instance to keep two windows from both raising one for
    // the same move.
    if (allowPopup && ignored > 0) postMessagePopup();
}

// ---- Cells and the selection
// ----------------------------------------------------------------------------------

void VQTagLibTableView::showMessageAboutSelectAll() {
    postMessageWithTitle(u"Select All"_s, {}, u"All cells have been selected."_s);
}

void VQTagLibTableView::showMessageAboutDeselectAll() {
    postMessageWithTitle(u"Deselect All"_s, {}, u"The selection was removed."_s);
}

// The remark about original contents appears only if nothing was reverted although editable cells
// were selected. Read only cells are mentioned in either case, and if all counts are zero nothing
// is posted.
void VQTagLibTableView::showMessageAboutRevertedChanges(int reverted, int editableCells, int readOnlyCells) {
    QStringList lines;
    if (reverted)
        lines.append(u"%1 change%2 in selected cell%2 %3 reverted."_s.arg(QString::number(reverted),
                                                                          s(reverted), haveBeen(reverted)));
    else if (editableCells)
        lines.append(editableCells > 1 ? u"All selected cells have their original contents already."_s
                                       : u"The selected cell has its original contents already."_s);
    if (readOnlyCells)
        lines.append(u"%1 read only cell%2 %3 ignored."_s.arg(QString::number(readOnlyCells),
                                                              s(readOnlyCells), were(readOnlyCells)));
    if (!lines.isEmpty())
        postMessageWithTitle(u"Revert"_s, countPhrase(reverted, u"change"_s), lines.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutCopiedCellsNumber(int copied, const QString& title,
                                                          const QString& entity) {
    // Zero leaves the earlier message standing. The entity is a singular noun, and countPhrase
    // joins it with the number.
    if (copied)
        postMessageWithTitle(title, countPhrase(copied, entity),
                             u"The contents of selected cell%1 has been copied."_s.arg(s(copied)));
}

void VQTagLibTableView::showMessageAboutClearedCellsNumber(int cleared, int readOnlyCells) {
    // The list starts with one sentence whatever the count, so this method posts even when no cell
    // was cleared. Only exactly 1 gives the singular title; 0 takes the plural.
    QStringList lines{cleared ? u"%1 selected cell%2 %3 cleared."_s.arg(QString::number(cleared), s(cleared),
                                                                        haveBeen(cleared))
                              : u"No changes have been made."_s};
    if (readOnlyCells)
        lines.append(u"%1 read only cell%2 %3 ignored."_s.arg(QString::number(readOnlyCells),
                                                              s(readOnlyCells), were(readOnlyCells)));
    postMessageWithTitle(cleared == 1 ? u"Clear Cell"_s : u"Clear Cells"_s,
                         cleared ? countPhrase(cleared, u"cell"_s) : u"no changes"_s, lines.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutSelectedColumn(int fromIndex, int toIndex) {
    const QString title = u"Select Column"_s;
    resetMessagePriority();
    // A single column is called by its title, and one without a title posts nothing.
    // KeepShortMessageCase goes with titles, which are names and not words of a sentence.
    if (fromIndex == toIndex) {
        const QString column = titleOfColumnWithIndex(fromIndex);
        if (!column.isEmpty())
            postMessageWithTitle(title, column, u"All cells of column '%1' have been selected."_s.arg(column),
                                 3, KeepShortMessageCase);
        return;
    }
    // Both ends belong to the range: columns 2 to 4 give 4 - 2 + 1 = 3.
    const QString columns = QString::number(toIndex - fromIndex + 1) + " columns"_L1;
    postMessageWithTitle(title, columns, u"All cells of %1 have been selected."_s.arg(columns));
}

void VQTagLibTableView::showMessageAboutSelectedRow(int fromIndex, int toIndex) {
    // Rows have no titles, so one row takes the same path as many: from 7 to 7 the count is 1.
    const int count = toIndex - fromIndex + 1;
    const QString rows = u"%1 row%2"_s.arg(QString::number(count), s(count));
    resetMessagePriority();
    postMessageWithTitle(u"Select Row"_s, rows, u"All cells of %1 have been selected."_s.arg(rows));
}

void VQTagLibTableView::showMessageAboutUpdatedCellsNumber(int updated) {
    // Kept without its full stop, because the same words serve as the short text; the full text
    // adds it below.
    const QString text =
        u"%1 selected cell%2 %3 updated"_s.arg(QString::number(updated), updated == 1 ? QString() : u"s"_s,
                                               updated == 1 ? u"has been"_s : u"have been"_s);
    // One cell gets no short text and the value 2; five cells get both texts and the value 4.
    postMessageWithTitle(u"Edit"_s, updated < 2 ? QString() : text, text + u'.', updated < 2 ? 2 : 4);
}

void VQTagLibTableView::showMessageAboutChangedTags(const QString& title, int changed, bool notifyWindow) {
    // Zero becomes the word "No" and takes the plural: "No tags changed.", "1 tag changed.", "2
    // tags changed."
    const QString text = u"%1 tag%2 changed."_s.arg(changed ? QString::number(changed) : u"No"_s,
                                                    changed == 1 ? QString() : u"s"_s);
    resetMessagePriority();
    postMessageWithTitle(title, countPhrase(changed, u"change"_s), text, 4);
    // With notifyWindow a result of zero is confirmed as well, so a command that found nothing to
    // change still answers the user.
    if (notifyWindow) confirmOrPopup(title, text, VQTableSettingShowConfirmationAfterTagsUpdate);
}

// ---- Columns
// --------------------------------------------------------------------------------------------------

namespace {

// Type 0 stands for "Auto Size"; any other value gives "Auto Fit".
QString sizeTitle(int type, const char* rest) {
    return QLatin1String(type == 0 ? "Auto Size " : "Auto Fit ") + QLatin1String(rest);
}

} // namespace

void VQTagLibTableView::showMessageAboutColumnWidthChanged(int fromIndex, int toIndex, int type) {
    // Several columns are reported by number, a single one by its title; without a title there is
    // nothing to name, so nothing is posted.
    if (fromIndex != toIndex) {
        const QString columns = QString::number(toIndex - fromIndex + 1) + " columns"_L1;
        postMessageWithTitle(sizeTitle(type, "Column"), columns,
                             u"The width of %1 was changed."_s.arg(columns));
        return;
    }
    const QString column = titleOfColumnWithIndex(fromIndex);
    if (!column.isEmpty())
        postMessageWithTitle(sizeTitle(type, "Column"), column,
                             u"The width of column '%1' was changed."_s.arg(column), 3, KeepShortMessageCase);
}

// Takes one column only and, like its counterpart for success, is silent when the column has no
// title.
void VQTagLibTableView::showMessageAboutColumnWidthNotChanged(int index, int type) {
    const QString column = titleOfColumnWithIndex(index);
    if (!column.isEmpty())
        postMessageWithTitle(sizeTitle(type, "Column"), column,
                             u"The width of column '%1' could not be changed."_s.arg(column), 3,
                             KeepShortMessageCase);
}

void VQTagLibTableView::showMessageAboutAllColumnWidthsAdjusted(int type) {
    postMessageWithTitle(sizeTitle(type, "All Columns"), {},
                         u"The widths of all columns have been adjusted."_s);
}

// The two lists hold column titles, and each is worded by its size: one title is quoted, several
// are only counted. The short text tells only what was hidden, so it stays empty if nothing was.
void VQTagLibTableView::showMessageAboutHideColumn(const QString& title, const QStringList& hidden,
                                                   const QStringList& notHidden) {
    QString shortMessage;
    QStringList lines;
    if (hidden.size() == 1) {
        shortMessage = hidden.first();
        lines.append(u"The column '%1' has been hidden."_s.arg(hidden.first()));
    } else if (!hidden.isEmpty()) {
        // The phrase is used twice: for 3 columns the short text is "3 columns" and the line "3
        // columns have been hidden."
        shortMessage = QString::number(hidden.size()) + " columns"_L1;
        lines.append(shortMessage + " have been hidden."_L1);
    }
    if (notHidden.size() == 1)
        lines.append(u"Could not hide column '%1'."_s.arg(notHidden.first()));
    else if (!notHidden.isEmpty())
        lines.append(u"Could not hide %1 columns."_s.arg(notHidden.size()));
    // Both lists may be empty, and then this general sentence keeps the message from being blank.
    if (lines.isEmpty()) lines.append(u"Could not hide columns"_s);
    postMessageWithTitle(title, shortMessage, lines.join(u'\n'), 3, KeepShortMessageCase);
    // A complete success stays quiet. The popup and the beep come if any column was refused, and
    // also if both lists are empty.
    if (!notHidden.isEmpty() || hidden.isEmpty()) {
        postMessagePopup();
        QApplication::beep();
    }
}

void VQTagLibTableView::showMessageAboutColumnVisibility(int index, bool hidden) {
    const QString column = titleOfColumnWithIndex(index);
    // Reports the state the column has now, so hidden must be its new state and not the one
    // before.
    if (!column.isEmpty())
        postMessageWithTitle(hidden ? u"Hide Column"_s : u"Show Column"_s, column,
                             u"The column '%1' is %2."_s.arg(column, hidden ? u"hidden"_s : u"visible"_s), 3,
                             KeepShortMessageCase);
}

void VQTagLibTableView::showMessageAboutShowAllColumns() {
    postMessageWithTitle(u"Show All Columns"_s, {}, u"All columns are visible."_s);
}

void VQTagLibTableView::showMessageAboutShowDefaultColumns() {
    postMessageWithTitle(u"Show Default Columns"_s, {}, u"Default columns are visible."_s);
}

void VQTagLibTableView::showMessageAboutHideEmptyColumns() {
    postMessageWithTitle(u"Hide Empty Columns"_s, {}, u"Empty columns have been hidden."_s);
}

void VQTagLibTableView::showMessageAboutShowNonEmptyColumns() {
    postMessageWithTitle(u"Show Non-Empty Columns"_s, {}, u"Non-Empty columns are visible"_s);
}

void VQTagLibTableView::showMessageAboutShowAllCategoryColumns(const QString& category) {
    // Without a name the sentence would have a gap, so nothing is posted.
    if (!category.isEmpty())
        postMessageWithTitle("Show All: "_L1 + category, {}, u"All %1 columns are visible."_s.arg(category));
}

void VQTagLibTableView::showMessageAboutHideAllCategoryColumns(const QString& category) {
    if (!category.isEmpty())
        postMessageWithTitle("Hide All: "_L1 + category, {}, u"All %1 columns are hidden."_s.arg(category));
}

void VQTagLibTableView::showMessageAboutAutoCompleteEnabled(bool enabled) {
    // Being static, this is shared by all table views and lasts as long as the program runs: the
    // explanation appears once per run, not once per window.
    static bool isExplained = false;
    const QString columns = titlesOfColumnsSeparatedByCommaSupportingAutoComplete();
    // If no column supports completion yet, the flag stays unset, so the box can still appear when
    // it is enabled later with such columns.
    if (enabled && !isExplained && !columns.isEmpty()) {
        isExplained = true;
        VQMessageBoxOK(
            pageWindow(), u"Enable AutoComplete"_s,
            u"AutoComplete has been enabled\nfor columns with the associated lists,\nsuch as %1."_s.arg(
                columns));
    }
    // The wording must fit two uses: alone as the short text, and after "AutoComplete " as a full
    // sentence.
    const QString state =
        enabled ? u"has been enabled for columns with the associated lists."_s : u"has been disabled."_s;
    postMessageWithTitle(u"AutoComplete"_s, state, "AutoComplete "_L1 + state);
}
