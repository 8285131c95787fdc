/*
 * Turns the counts that commands hand over into reports with title, summary and message; nothing
 * is shown or stored here. Many functions gather sentences with tell(), which drops those with a
 * count of zero, join them to the message and choose a place by how much went wrong or was left
 * out. The texts carry %1 for the number, %2 for the plural ending and %3 for a verb that fits the
 * number. Where there was nothing to count, several return an empty report.
 */
#include "commands/Reports.h"

#include <algorithm>

#include "columns/ColumnTable.h"
#include "commands/TableSettings.h"
#include "files/Path.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

QString lowered(QString text) {
    if (!text.isEmpty()) text.front() = text.front().toLower();
    return text;
}

namespace {

// A line about what was counted, if there was any of it.
template <typename... Verb>
void tell(QStringList& lines, int count, const QString& text, Verb... verb) {
    // The verbs are passed on as they come, none at all for texts without %3, such as “%1 line%2
    // did not fit”.
    if (count > 0) lines.append(counted(text, count, verb...));
}

// Without a line there is nothing to report.
Report withLines(Report report, const QStringList& lines) {
    if (lines.isEmpty()) return {};
    // The lines go before what the caller has put in the message, such as a paragraph of failures
    // that begins with its own blank line.
    report.message = lines.join(u'\n') + report.message;
    return report;
}

// Starts with a blank line so that it can be put straight behind a message. It is empty when
// nothing was loaded, which the callers take as the sign that no box is needed. The plural of
// “cell” follows the sum: 1 artwork and 1 tag make “cells”.
QString changesParagraph(const VQTagLibPreprocessStats& changes) {
    const int artwork = int(changes.artworkLoaded), tags = int(changes.tagsUpdated);
    QStringList lines;
    tell(lines, artwork, u"%1 missing artwork%2 %3 loaded."_s, haveBeen);
    tell(lines, tags, u"%1 tag%2 %3 loaded or updated."_s, haveBeen);
    if (lines.isEmpty()) return {};
    return "\n\n"_L1 + lines.join(u'\n') +
           u"\n\nContents of cell%1 with gray background can be reverted."_s.arg(pluralS(artwork + tags));
}

// Which files, and why.
QString failuresParagraph(const QStringList& failures) {
    // With 11 failures 8 are listed, followed by “and 3 more”; with 8 or fewer there is no such
    // line.
    constexpr int mostShown = 8;
    if (failures.isEmpty()) return {};
    QString paragraph =
        "\n\n"_L1 + failures.first(std::min<qsizetype>(failures.size(), mostShown)).join(u'\n');
    if (failures.size() > mostShown) paragraph += u"\nand %1 more"_s.arg(failures.size() - mostShown);
    return paragraph;
}

// Without a full stop, since it also stands behind a comma in summaries. Where it is a sentence of
// its own, the caller adds the stop.
QString toldIgnored(int files) {
    return counted(u"%1 file%2 that cannot be changed %3 ignored"_s, files, were);
}

QString renamedFiles(const Changed& changed) {
    return countPhrase(changed.fileNames, u"file"_s) + " will be renamed"_L1;
}

QString withChanges(const QString& summary, const VQTagLibPreprocessStats& changes) {
    // Tags and artwork are added up: 3 files with 5 tags and 1 artwork become “3 files, 6
    // changes”.
    const int count = int(changes.tagsUpdated + changes.artworkLoaded);
    return count ? summary + ", "_L1 + countPhrase(count, u"change"_s) : summary;
}

} // namespace

Report Sentence::operator()(const QString& subject) const {
    // replace() puts the subject at every %1 and leaves a text without one as it is, so the same
    // call serves all three texts.
    const auto about = [&](const char* text) { return QString::fromLatin1(text).replace("%1"_L1, subject); };
    return {.title = about(title), .summary = about(summary), .message = about(message), .isAnswer = false};
}

Report aboutFailure(const QString& title, const QString& error) {
    return {.title = title, .summary = error, .message = error, .where = Report::Box};
}

// ---- Files and rows

Report aboutOpenedFiles(const OpenedSongs& songs, bool wasStopped) {
    const QString title = u"Open"_s;
    const int opened = int(songs.songs.size());
    QStringList unread;
    // A song whose tags could not be read still counts as opened; it gets a line and its name in
    // the list besides.
    for (const Song& song : songs.songs)
        if (song.readError() != Song::ReadError::None)
            unread.append(QString::fromStdString(VQPath::GetFullFileNameFromPath(song.path())));
    const QString failed = failuresParagraph(songs.missing + unread);
    QStringList left;
    if (!wasStopped) tell(left, songs.unsupported, u"%1 file%2 of unsupported format %3 ignored."_s, were);
    tell(left, int(songs.missing.size()), u"%1 file%2 %3 not found."_s, were);
    tell(left, int(unread.size()), u"The tags of %1 file%2 could not be read."_s);
    tell(left, songs.notOpened, u"%1 file%2 %3 not opened because you pressed Stop."_s, were);
    tell(left, songs.beyondMost, u"%1 file%2 %3 not opened because the table is full."_s, were);

    // Nothing came in and no other count explains it: no file was open already, none was left out
    // by a stop or a full table. Then it is told as a failure in a box.
    if (opened == 0 && songs.ignored == 0 && songs.notOpened == 0 && songs.beyondMost == 0) {
        const QString text = songs.stats.accessRefused
                                 ? u"Could not get necessary rights to access media files"_s
                                 : u"Could not find supported media files."_s;
        // At this point the lines can only be about unsupported and missing files, as the other
        // counts are zero. So with no missing file, at most the line about unsupported ones is
        // dropped.
        if (songs.missing.isEmpty()) left.clear(); // it is said already
        return {.title = title,
                .summary = lowered(text),
                .message = (QStringList(text) + left).join(u'\n') + failed,
                .where = Report::Box};
    }
    QStringList lines{opened ? counted(u"%1 file%2 %3 opened."_s, opened, haveBeen)
                             : u"No new files have been opened."_s};
    tell(lines, songs.ignored, u"%1 file%2 %3 opened before and therefore ignored."_s, were);
    lines.append(left);
    const QString paragraph = changesParagraph(songs.stats);
    Report report{.title = title,
                  .summary = withChanges(
                      opened ? countPhrase(opened, u"file"_s) : u"no new files were opened"_s, songs.stats),
                  .message = lines.join(u'\n') + failed + paragraph};
    // Loaded tags or artwork ask for a box, which the setting can turn into a bubble. Otherwise a
    // bubble is used when there is more than the plain count: 5 files opened and 2 ignored make
    // two lines, while 5 opened alone stay in the status bar.
    if (!paragraph.isEmpty()) {
        report.where = Report::Box;
        report.wantsBox = &VQTableSettingShowConfirmationAfterTagsUpdateAtOpening;
    } else if (lines.size() > 1 || opened == 0) {
        report.where = Report::Bubble;
    }
    return report;
}

Report aboutReloadedFiles(int reloaded, const VQTagLibPreprocessStats& changes) {
    if (reloaded == 0) return {};
    const QString paragraph = changesParagraph(changes);
    return {.title = u"Reload"_s,
            .summary = withChanges(countPhrase(reloaded, u"file"_s), changes),
            .message = counted(u"%1 file%2 %3 reloaded."_s, reloaded, haveBeen) + paragraph,
            .where = paragraph.isEmpty() ? Report::StatusBar : Report::Box,
            .wantsBox = &VQTableSettingShowConfirmationAfterTagsUpdateAtOpening};
}

QString aboutHiddenEdits(int count) {
    return countPhrase(count, u"changed file"_s) + (count > 1 ? " are"_L1 : " is"_L1) +
           " hidden by the filter."_L1;
}

Report aboutSavedObjects(const SavedSongs& songs) {
    // The errors are kept apart because the box tells only what failed, while the message has
    // everything in order: saved, failed, not saved, numbered, repaired.
    QStringList errors, lines;
    tell(errors, songs.failed, u"%1 file%2 could not be saved."_s);
    tell(errors, songs.renameFailed, u"%1 file%2 could not be renamed."_s);
    tell(lines, songs.saved, u"%1 file%2 %3 saved."_s, haveBeen);
    lines += errors;
    tell(lines, songs.notSaved, u"%1 file%2 %3 not saved because you pressed Stop."_s, were);
    tell(lines, songs.numbered, u"%1 file%2 got a number, since another file has the name."_s);
    tell(lines, songs.repaired,
         u"%1 damaged file%2 %3 repaired. The old one is kept beside it, with “.bak” behind its name."_s,
         were);
    // Must be read before the fallback line is added, since isLeftOver below depends on it. The
    // fallback also makes sure that lines.last() exists.
    const bool isNothingDone = lines.isEmpty();
    if (isNothingDone)
        lines.append(songs.hidden ? u"No shown file was changed."_s
                                  : u"The table does not contain modified cells."_s);
    if (songs.hidden) lines.last() += u' ' + aboutHiddenEdits(songs.hidden);
    const QString problems = errors.join(u'\n'), failures = failuresParagraph(songs.failures);
    // With 3 saved and 2 failed the summary counts the 3 files; only when nothing was saved do the
    // errors take its place.
    QString summary = songs.saved || errors.isEmpty() ? countPhrase(songs.saved, u"file"_s) : problems;
    if (songs.numbered) summary += u", %1 with a number in the name"_s.arg(songs.numbered);
    if (songs.repaired) summary += u", %1 damaged and repaired"_s.arg(songs.repaired);
    if (songs.hidden) summary += u", %1 changed but hidden"_s.arg(songs.hidden);
    // Changed files are still waiting, either after a stop or because the filter hides them and
    // nothing else was done. Without errors that is worth a bubble.
    const bool isLeftOver = songs.notSaved || (isNothingDone && songs.hidden);
    return {.title = u"Save"_s,
            .summary = summary,
            .message = lines.join(u'\n') + failures,
            .where = !errors.isEmpty() ? Report::Box
                     : isLeftOver      ? Report::Bubble
                                       : Report::StatusBar,
            .boxText = problems + failures};
}

Report aboutStrippedObjects(const SavedSongs& songs) {
    QStringList lines;
    tell(lines, songs.saved, u"Tags have been stripped from %1 file%2."_s);
    tell(lines, songs.failed, u"%1 file%2 could not be processed."_s);
    tell(lines, songs.notSaved, u"%1 file%2 %3 not processed because you pressed Stop."_s, were);
    // If nothing was stripped, the first line serves as summary. value(0) yields an empty text
    // when there are no lines, where first() would not be allowed.
    return withLines({.title = u"Strip Tags"_s,
                      .summary = songs.saved ? countPhrase(songs.saved, u"file"_s) : lines.value(0),
                      .message = failuresParagraph(songs.failures),
                      .where = songs.failed || songs.notSaved ? Report::Bubble : Report::StatusBar,
                      .isFailure = songs.failed > 0},
                     lines);
}

Report aboutFilesMovedToTheBin(int moved, int notMoved) {
    QStringList lines;
    tell(lines, moved, u"%1 file%2 %3 moved to the Bin."_s, haveBeen);
    tell(lines, notMoved, u"Could not move %1 file%2 to the Bin."_s);
    // Counts of zero on both sides leave no line, and withLines() returns an empty report. One
    // file that stays is enough for a bubble and for isFailure.
    return withLines({.title = u"Move to Bin"_s,
                      .summary = countPhrase(moved, u"file"_s),
                      .where = notMoved ? Report::Bubble : Report::StatusBar,
                      .isFailure = notMoved > 0},
                     lines);
}

Report aboutRemovedRows(int removed) {
    if (removed == 0) return {};
    return {.title = "Remove Row"_L1 + pluralS(removed),
            .summary = countPhrase(removed, u"row"_s),
            .message = counted(u"%1 row%2 %3 removed."_s, removed, haveBeen)};
}

Report aboutMovedRows(int taken, int sent, const QString& otherWindowTitle, bool isSource,
                      bool allowsBubble) {
    const QString otherWindow =
        otherWindowTitle.isEmpty() ? u"the other window."_s : "the window '"_L1 + otherWindowTitle + "'."_L1;
    // Rows sent but not taken are those the receiving window had already. Of 5 sent and 3 taken, 2
    // are told as ignored; with none taken the sentence about sending is left out.
    const int ignored = sent - taken;
    QStringList lines;
    if (taken > 0)
        lines.append(counted(u"%1 row%2 %3 sent "_s, sent, haveBeen) + (isSource ? "to "_L1 : "from "_L1) +
                     otherWindow);
    tell(lines, ignored,
         (isSource ? u"%1 row%2 %3 ignored because destination window already contains "_s
                   : u"%1 row%2 %3 ignored because this window already contains "_s) +
             (ignored > 1 ? "them."_L1 : "it."_L1),
         were);
    return withLines({.title = u"Move to Window"_s,
                      .summary = countPhrase(taken, u"row"_s),
                      .where = allowsBubble && ignored > 0 ? Report::Bubble : Report::StatusBar},
                     lines);
}

// ---- Cells

Report aboutRevertedChanges(int reverted, int editableCells, int readOnlyCells) {
    QStringList lines;
    // That the contents are original already is only said when no cell was reverted. Read only
    // cells are counted in either case; with neither editable nor read only cells there is no
    // report.
    if (reverted)
        lines.append(counted(u"%1 change%2 in selected cell%2 %3 reverted."_s, reverted, haveBeen));
    else if (editableCells)
        lines.append(editableCells > 1 ? u"All selected cells have their original contents already."_s
                                       : u"The selected cell has its original contents already."_s);
    tell(lines, readOnlyCells, u"%1 read only cell%2 %3 ignored."_s, were);
    return withLines({.title = u"Revert"_s, .summary = countPhrase(reverted, u"change"_s), .isAnswer = false},
                     lines);
}

Report aboutCopiedCells(int copied, const QString& title, const QString& entity) {
    if (copied == 0) return {};
    return {.title = title,
            .summary = countPhrase(copied, entity),
            .message = u"The contents of selected cell%1 has been copied."_s.arg(pluralS(copied)),
            .isAnswer = false};
}

Report aboutPaste(const Changed& changed, int readOnlyCells, int linesWithoutRow, int invalid) {
    QString message = u"No changes."_s, summary = countPhrase(changed.values, u"change"_s);
    if (changed.values) {
        message = counted(u"The contents of %1 cell%2 have been changed."_s, changed.values);
        // These parts are written without a full stop, so each can go behind a comma in the
        // summary and as a line of its own into the message: 4 changes and 2 lines too many give
        // the summary “4 changes, 2 lines did not fit”.
        QStringList others;
        if (changed.fileNames) others.append(renamedFiles(changed));
        if (invalid > 1) tell(others, invalid, u"%1 value%2 %3 not accepted"_s, were);
        tell(others, linesWithoutRow, u"%1 line%2 did not fit"_s);
        for (const QString& other : others) {
            summary += ", "_L1 + other;
            message += u'\n' + other + u'.';
        }
    }
    if (readOnlyCells) {
        summary += counted(u", %1 read only cell%2 ignored"_s, readOnlyCells);
        message += u"\nRead only cell%1 %2 ignored."_s.arg(pluralS(readOnlyCells), were(readOnlyCells));
    }
    return {.title = u"Paste"_s, .summary = summary, .message = message, .isAnswer = false};
}

Report aboutClearedCells(const Changed& changed, int readOnlyCells) {
    const int cleared = changed.values;
    QStringList lines{cleared ? counted(u"%1 selected cell%2 %3 cleared."_s, cleared, haveBeen)
                              : u"No changes have been made."_s};
    QString summary = cleared ? countPhrase(cleared, u"cell"_s) : u"no changes"_s;
    if (changed.ignoredFiles) summary += ", "_L1 + toldIgnored(changed.ignoredFiles);
    tell(lines, readOnlyCells, u"%1 read only cell%2 %3 ignored."_s, were);
    return {.title = cleared == 1 ? u"Clear Cell"_s : u"Clear Cells"_s,
            .summary = summary,
            .message = lines.join(u'\n'),
            .isAnswer = false};
}

Report aboutUpdatedCells(const Changed& updated) {
    // For a single cell the summary stays empty, so the status bar has just the title, and the
    // priority is 2 instead of 4.
    const bool isSingle = updated.values < 2 && updated.ignoredFiles == 0;
    QString text = counted(u"%1 selected cell%2 %3 updated"_s, updated.values, haveBeen);
    if (updated.ignoredFiles) text += ", "_L1 + toldIgnored(updated.ignoredFiles);
    return {.title = u"Edit"_s,
            .summary = isSingle ? QString() : text,
            .message = text + u'.',
            .priority = isSingle ? 2 : 4,
            .isAnswer = false};
}

Report aboutChangedTags(const QString& title, const Changed& changed, bool withBox) {
    QStringList parts;
    // File names are among the values, so they are taken off to count the tags. 5 values with 2
    // file names and 1 picture give “3 tags changed, 1 of them artwork, 2 files will be renamed.”
    // With file names alone the part about tags is left out.
    if (const int tags = changed.values - changed.fileNames; tags > 0 || changed.fileNames == 0)
        parts.append(countPhrase(tags, u"tag"_s) + " changed"_L1);
    if (changed.pictures > 0) parts.append(QString::number(changed.pictures) + " of them artwork"_L1);
    if (changed.fileNames > 0) parts.append(renamedFiles(changed));
    QString message = parts.join(", "_L1) + u'.';
    message.front() = message.front().toUpper();
    QString summary = countPhrase(changed.values, u"change"_s);
    if (changed.ignoredFiles) {
        summary += ", "_L1 + toldIgnored(changed.ignoredFiles);
        message += u'\n' + toldIgnored(changed.ignoredFiles) + u'.';
    }
    if (changed.wasStopped) {
        summary += ", stopped"_L1;
        message += u"\nThe process has been stopped by the user."_s;
    }
    return {.title = title,
            .summary = summary,
            .message = message,
            .priority = 4,
            .where = withBox ? Report::Box : Report::StatusBar,
            .wantsBox = &VQTableSettingShowConfirmationAfterTagsUpdate};
}

Report aboutLoadedTags(const QString& title, const Changed& changed, const QStringList& failures) {
    Report report = aboutChangedTags(title, changed, true);
    if (failures.isEmpty()) return report;
    // mid(1) takes away one of the two line breaks at the start of the paragraph, so the names
    // follow directly below the heading.
    report.message += "\n\nSome services did not answer:"_L1 + failuresParagraph(failures).mid(1);
    // Without the setting whereNow() cannot turn the box into a bubble, so failures are shown in a
    // box even if the confirmation is switched off.
    report.wantsBox = nullptr;
    return report;
}

Report aboutRefusal(const QString& boxTitle, const QString& summary, const QString& reason,
                    const VQTagLibRecordPtr& record, const VQTagLibTableColumn& column) {
    // The report keeps the address of the column, so the column must outlive it.
    return {.title = u"Edit"_s,
            .summary = lowered(summary),
            .message = reason,
            .where = Report::AtCell,
            .boxTitle = boxTitle,
            .record = record,
            .column = &column};
}

namespace {

QString reasonForReadOnly(const VQTagLibRecord& record, const VQTagLibTableColumn& column) {
    if (!column.field) return "Column '"_L1 + column.title + "' is read only."_L1;
    QString reason;
    // Called for the reason it writes; the result itself is not needed. A column without a field
    // has been answered above, as there is no field to ask the song about.
    record.song().isEditable(*column.field, &reason);
    return reason;
}

} // namespace

QString cannot(const QString& verb, const VQTagLibTableColumn& column) {
    return "Cannot "_L1 + verb + u' ' + column.title + u'.';
}

Report aboutRefusedCell(const QString& title, const VQTagLibRecordPtr& record,
                        const VQTagLibTableColumn& column, const QString& reason) {
    // A reason from the caller wins. Only without one is the record looked at, and then it must
    // not be null.
    return aboutRefusal(title, title, reason.isEmpty() ? reasonForReadOnly(*record, column) : reason, record,
                        column);
}

// ---- The selection

namespace {

// One column is named, more are counted: “Year”, but “3 columns”. named() does the same for use
// within a sentence, with quotes: “column 'Year'”.
QString inShort(const QStringList& columns) {
    return columns.size() == 1 ? columns.first() : QString::number(columns.size()) + " columns"_L1;
}
QString named(const QStringList& columns) {
    return columns.size() == 1 ? "column '"_L1 + columns.first() + u'\'' : inShort(columns);
}

} // namespace

Report aboutSelectedColumns(const QStringList& titles) {
    return {.title = u"Select Column"_s,
            .summary = inShort(titles),
            .message = "All cells of "_L1 + named(titles) + " have been selected."_L1};
}

Report aboutSelectedRows(int rows) {
    const QString text = counted(u"%1 row%2"_s, rows);
    return {.title = u"Select Row"_s,
            .summary = text,
            .message = u"All cells of %1 have been selected."_s.arg(text)};
}

// ---- Artwork

Report aboutArtwork(const QSize& size) {
    const QString title = u"Artwork"_s;
    // A QSize is empty when its width or height is zero or less; here that stands for artwork that
    // was removed.
    if (size.isEmpty())
        return {.title = title, .summary = u"deleted"_s, .message = u"Artwork was deleted."_s};
    const QString update = u"updated with image of size %1x%2"_s.arg(size.width()).arg(size.height());
    return {.title = title, .summary = update, .message = "Artwork was "_L1 + update + u'.'};
}

Report aboutMissingArtwork() {
    const QString text = u"Selected file does not contain artwork."_s;
    return {.title = u"Artwork"_s,
            .summary = text,
            .message = text,
            .where = Report::Box,
            .boxTitle = u"Could not load artwork."_s};
}

Report aboutExportedArtwork(const std::string& path) {
    // An empty path is the sign that the export failed.
    const bool isExported = !path.empty();
    const QString text = isExported ? u"has been successfully exported to the image file"_s
                                    : u"could not be exported to the selected folder"_s;
    return {.title = u"Artwork"_s,
            .summary = text,
            .message = "The artwork "_L1 + text + u'.',
            .where = Report::Box,
            .boxTitle = u"Export to Image File"_s,
            .file = path};
}

// ---- The text that is being edited

Report aboutAutoComplete(bool isEnabled, const QString& explainedColumns) {
    const QString state =
        isEnabled ? u"has been enabled for columns with the associated lists."_s : u"has been disabled."_s;
    Report report{.title = u"AutoComplete"_s,
                  .summary = state,
                  .message = "AutoComplete "_L1 + state,
                  .isAnswer = false};
    // The box appears only if there are columns to name as examples; otherwise, and when
    // AutoComplete is switched off, the report stays in the status bar.
    if (isEnabled && !explainedColumns.isEmpty()) {
        report.where = Report::Box;
        report.boxTitle = u"Enable AutoComplete"_s;
        report.boxText =
            u"AutoComplete has been enabled\nfor columns with the associated lists,\nsuch as %1."_s.arg(
                explainedColumns);
    }
    return report;
}

// ---- Finding

namespace {

// Begins with a space so that it can be appended directly; for other scopes nothing is added.
QString inScope(FindScope scope) {
    return scope == FindScope::Selection ? u" in selection"_s : QString();
}
QString wasFound(const QString& query, bool isFound, FindScope scope) {
    return u'\'' + query + (isFound ? "' was found"_L1 : "' was not found"_L1) + inScope(scope);
}
QString aboutText(const char* before, const QString& text, const QString& after) {
    return QLatin1String(before) + u'\'' + text + u'\'' + after;
}

} // namespace

Report aboutFindBar(bool forReplacing) {
    const QString title = forReplacing ? u"Find and Replace"_s : u"Find"_s;
    return {.title = title, .message = title + " panel was activated."_L1};
}

Report aboutSelectionForFind(const QString& text) {
    const bool isFound = !text.isEmpty();
    return {.title = u"Use Selection for Find"_s,
            .summary = isFound ? aboutText("", text, {}) : u"selected text was not found"_s,
            .message = isFound ? aboutText("Selection ", text, u" was used for Find."_s)
                               : u"Selected text was not found."_s,
            .priority = 2};
}

Report aboutFound(const QString& query, bool isFound, bool isNext, FindScope scope) {
    Report report{.title = isNext ? u"Find Next"_s : u"Find Previous"_s,
                  .summary = wasFound(query, isFound, scope),
                  .isAnswer = false};
    if (isFound) {
        report.message =
            aboutText(isNext ? "Found next occurrence of " : "Found previous occurrence of ", query, u"."_s);
    } else if (!query.isEmpty()) {
        report.message = aboutText("Text ", query, u" was not found."_s);
    } else {
        // With nothing to look for, the summary set at the start would quote an empty text, so it
        // is replaced.
        report.summary = u"text to find is empty"_s;
        report.message = u"Text to find was not specified."_s;
    }
    return report;
}

Report aboutMatches(const QString& query, int matches, FindScope scope) {
    // Twelve matches in the selection read “12 occurrences of 'la' have been found in selection.”;
    // none reads “'la' was not found in selection.”
    const QString text = matches == 0 ? wasFound(query, false, scope) + u'.'
                                      : countPhrase(matches, u"occurrence"_s) +
                                            aboutText(" of ", query, u' ' + haveBeen(matches) + " found"_L1) +
                                            inScope(scope) + u'.';
    return {.title = u"Find"_s, .summary = text, .message = text, .priority = 2, .isAnswer = false};
}

Report aboutReplaced(const QString& query, bool isReplaced, bool isFound, FindScope scope) {
    // Starts as the report of a search for the next occurrence. If nothing was replaced, it stays
    // so under the new title; otherwise both texts are overwritten, and whether another match was
    // found is not told.
    Report report = aboutFound(query, isFound, true, scope);
    report.title = u"Find and Replace"_s;
    if (!isReplaced) return report;
    report.summary = "next occurrence was replaced"_L1 + inScope(scope);
    report.message = aboutText("Next occurrence of ", query, " was replaced"_L1 + inScope(scope) + u'.');
    return report;
}

// ---- Columns

namespace {

Report aboutFit(ColumnFit fit, const char* columns, const QString& summary, const QString& message) {
    // Any fit other than WidestValue is called “Auto Fit”.
    return {.title = QLatin1String(fit == WidestValue ? "Auto Size " : "Auto Fit ") + QLatin1String(columns),
            .summary = summary,
            .message = message,
            .isAnswer = false};
}

} // namespace

Report aboutColumnWidths(const QStringList& titles, ColumnFit fit) {
    return aboutFit(fit, "Column", inShort(titles), "The width of "_L1 + named(titles) + " was changed."_L1);
}

Report aboutFixedColumnWidth(const QString& title, ColumnFit fit) {
    return aboutFit(fit, "Column", title, "The width of "_L1 + named({title}) + " could not be changed."_L1);
}

Report aboutAllColumnWidths(ColumnFit fit) {
    return aboutFit(fit, "All Columns", {}, u"The widths of all columns have been adjusted."_s);
}

Report aboutHiddenColumns(const QString& title, const QStringList& hidden, const QStringList& notHidden) {
    QStringList lines;
    // Only a single column needs the article: “The column 'Year' has been hidden.”, but “3 columns
    // have been hidden.”
    if (!hidden.isEmpty())
        lines.append(hidden.size() == 1 ? "The "_L1 + named(hidden) + " has been hidden."_L1
                                        : named(hidden) + " have been hidden."_L1);
    if (!notHidden.isEmpty()) lines.append("Could not hide "_L1 + named(notHidden) + u'.');
    // Reached when both lists are empty. The summary then stays empty too, and the place is a
    // bubble, as for columns that could not be hidden.
    if (lines.isEmpty()) lines.append(u"Could not hide columns"_s);
    return {.title = title,
            .summary = hidden.isEmpty() ? QString() : inShort(hidden),
            .message = lines.join(u'\n'),
            .isAnswer = false,
            .where = !notHidden.isEmpty() || hidden.isEmpty() ? Report::Bubble : Report::StatusBar};
}

} // namespace lorimel
