/*
 * Turns the counts left by opening, reloading, saving, stripping, binning, removing and moving
 * into messages for the user. Each method builds a list of lines, one per count that is not zero,
 * and posts them joined, together with a title and a short form. The message priority is reset
 * before each post. Depending on the outcome, a popup or a message box follows, so plain successes
 * mostly stay in the posted message alone.
 */
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "commands/CountTexts.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

// Returns an empty string when nothing was loaded or updated, and the callers use that to decide
// whether a confirmation is due. With 2 artworks and 3 tags there are two lines, and the closing
// sentence takes its plural from the sum, 5.
QString changesParagraph(const VQTagLibPreprocessStats& changes) {
    const int artwork = int(changes.artworkLoaded), tags = int(changes.tagsUpdated);
    QStringList lines;
    if (artwork) lines.append(counted(u"%1 missing artwork%2 %3 loaded."_s, artwork, haveBeen));
    if (tags) lines.append(counted(u"%1 tag%2 %3 loaded or updated."_s, tags, haveBeen));
    if (lines.isEmpty()) return {};
    return lines.join(u'\n') +
           u"\n\nContents of cell%1 with gray background can be reverted."_s.arg(s(artwork + tags));
}

// The two kinds of change are added up here, so 2 artworks and 3 tags read as a count of 5 after
// the comma. With no changes the short message is returned as it came.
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
    // Files that were only ignored as already open do not count as finding nothing. This case is
    // told in a box and returns early, so unsupported files get no line of their own here.
    if (opened == 0 && ignored == 0) {
        const QString text = changes.accessRefused ? u"Could not get necessary rights to access media files"_s
                                                   : u"Could not find supported media files."_s;
        VQMessageBoxOK(pageWindow(), title, text);
        postMessageWithTitle(title, text, text);
        return;
    }
    // With 3 files opened and 2 ignored, the message has two lines while the short form counts
    // just the 3.
    QStringList lines{opened ? counted(u"%1 file%2 %3 opened."_s, opened, haveBeen)
                             : u"No new files have been opened."_s};
    if (ignored) lines.append(counted(u"%1 file%2 %3 opened before and therefore ignored."_s, ignored, were));
    if (unsupported && !stopped)
        lines.append(counted(u"%1 file%2 of unsupported format %3 ignored."_s, unsupported, were));
    QString message = lines.join(u'\n');
    const QString paragraph = changesParagraph(changes);
    if (!paragraph.isEmpty()) message += "\n\n"_L1 + paragraph;
    const QString shortMessage = opened ? countPhrase(opened, u"file"_s) : u"no new files were opened"_s;
    postMessageWithTitle(title, withChanges(shortMessage, changes), message);
    // Updated tags or artwork call for the confirmation that the user can switch off. Without
    // them, a popup appears only if something did not go plainly: nothing opened, or files ignored
    // or unsupported.
    if (!paragraph.isEmpty())
        confirmOrPopup(title, message, VQTableSettingShowConfirmationAfterTagsUpdateAtOpening);
    else if (opened == 0 || ignored || unsupported)
        postMessagePopup();
}

void VQTagLibTableView::showMessageAboutReloadedFilesNumber(int reloaded,
                                                            const VQTagLibPreprocessStats& changes) {
    if (reloaded == 0) return;
    const QString title = u"Reload"_s, paragraph = changesParagraph(changes);
    QString message = counted(u"%1 file%2 %3 reloaded."_s, reloaded, haveBeen);
    if (!paragraph.isEmpty()) message += "\n\n"_L1 + paragraph;
    resetMessagePriority();
    postMessageWithTitle(title, withChanges(countPhrase(reloaded, u"file"_s), changes), message);
    if (!paragraph.isEmpty())
        confirmOrPopup(title, message, VQTableSettingShowConfirmationAfterTagsUpdateAtOpening);
}

void VQTagLibTableView::showMessageAboutSavedObjects(int saved, int failed, int renameFailed) {
    const QString title = u"Save"_s;
    QStringList errors;
    if (failed) errors.append(counted(u"%1 file%2 could not be saved."_s, failed));
    if (renameFailed) errors.append(counted(u"%1 file%2 could not be renamed."_s, renameFailed));
    // The errors are kept apart from the full list because the box at the end shows them alone.
    // With 4 files saved and 1 failed, the posted message has both lines, the short form counts
    // the 4, and the box names only the failure.
    QStringList lines = errors;
    if (saved) lines.prepend(counted(u"%1 file%2 %3 saved."_s, saved, haveBeen));
    if (lines.isEmpty()) lines.append(u"The table does not contain modified cells."_s);
    resetMessagePriority();
    postMessageWithTitle(title,
                         !saved && !errors.isEmpty() ? errors.join(u'\n') : countPhrase(saved, u"file"_s),
                         lines.join(u'\n'));
    if (!errors.isEmpty()) VQMessageBoxOK(pageWindow(), title, errors.join(u'\n'));
}

void VQTagLibTableView::showMessageAboutStrippedObjects(int stripped, int failed) {
    QStringList lines;
    if (stripped) lines.append(counted(u"Tags have been stripped from %1 file%2."_s, stripped));
    if (failed) lines.append(counted(u"%1 file%2 could not be processed."_s, failed));
    resetMessagePriority();
    if (lines.isEmpty()) return;
    // If nothing was stripped, the list is not empty only because of failures, so its last line is
    // the failure text.
    postMessageWithTitle(u"Strip Tags"_s, stripped ? countPhrase(stripped, u"file"_s) : lines.last(),
                         lines.join(u'\n'));
    if (failed) postMessagePopup();
}

void VQTagLibTableView::showMessageAboutFilesHaveBeenMovedToTheBin(int moved, int notMoved) {
    if (moved == 0 && notMoved == 0) return;
    QStringList lines;
    if (moved) lines.append(counted(u"%1 file%2 %3 moved to the Bin."_s, moved, haveBeen));
    if (notMoved) lines.append(counted(u"Could not move %1 file%2 to the Bin."_s, notMoved));
    resetMessagePriority();
    postMessageWithTitle(u"Move to Bin"_s, countPhrase(moved, u"file"_s), lines.join(u'\n'));
    // The popup is kept for failures; when every file was moved, the posted message is enough.
    if (notMoved) postMessagePopup();
}

void VQTagLibTableView::showMessageAboutRemovedRowsNumber(int removed) {
    if (removed == 0) return;
    resetMessagePriority();
    postMessageWithTitle("Remove Row"_L1 + s(removed), countPhrase(removed, u"row"_s),
                         counted(u"%1 row%2 %3 removed."_s, removed, haveBeen));
}

// The wording follows the window that shows the message: isSource selects "to" or "from", and
// "destination" or "this". With 5 rows sent and 3 taken, the first line speaks of 5 rows and the
// second of 2 ignored. If none were taken, only the second line appears.
void VQTagLibTableView::showMessageAboutMovedRowsNumber(int taken, int sent, const QString& otherWindowTitle,
                                                        bool isSource, bool allowPopup) {
    QStringList lines;
    if (taken > 0 && sent > 0) {
        const QString to = isSource ? u"to"_s : u"from"_s;
        // All arguments go into one arg() call, which replaces the markers in a single pass, so a
        // percent sign followed by a digit in the window title is not taken for a marker.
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
    if (allowPopup && ignored > 0) postMessagePopup();
}
