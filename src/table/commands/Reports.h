#pragma once

#include <QStringList>

#include "commands/Report.h"
#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// The texts of all reports. None of them does anything.

// Reports of one sentence, which may have a subject.
struct Sentence {
    const char *title, *message, *summary = "";
    Report operator()(const QString& subject = {}) const;
};
inline constexpr Sentence aboutSelectAll{"Select All", "All cells have been selected."},
    aboutDeselectAll{"Deselect All", "The selection was removed."},
    aboutRevertedText{"Revert", "The contents of text field was reverted.", "active text field"},
    aboutClearedText{"Clear", "The contents of text field was cleared.", "active text field"},
    aboutShownColumn{"Show Column", "The column '%1' is visible.", "%1"},
    aboutHiddenColumn{"Hide Column", "The column '%1' is hidden.", "%1"},
    aboutAllColumns{"Show All Columns", "All columns are visible."},
    aboutDefaultColumns{"Show Default Columns", "Default columns are visible."},
    aboutEmptyColumns{"Hide Empty Columns", "Empty columns have been hidden."},
    aboutNonEmptyColumns{"Show Non-Empty Columns", "Non-Empty columns are visible"},
    aboutShownCategory{"Show All: %1", "All %1 columns are visible."},
    aboutHiddenCategory{"Hide All: %1", "All %1 columns are hidden."},
    aboutFilterOn{"Find", "Filter was enabled.\nOnly rows that match the text to find will be shown.",
                  "filter was enabled"},
    aboutFilterOff{"Find", "Filter was disabled.\nAll rows will be shown.", "filter was disabled"};

QString lowered(QString text); // behind a title and a colon

// What an error of a job comes to.
Report aboutFailure(const QString& title, const QString& error);

// ---- Files and rows

Report aboutOpenedFiles(const OpenedSongs& opened, bool wasStopped);
Report aboutReloadedFiles(int reloaded, const VQTagLibPreprocessStats& changes);
QString aboutHiddenEdits(int count); // songs that a filter hides
Report aboutSavedObjects(const SavedSongs& songs);
Report aboutStrippedObjects(const SavedSongs& songs);
Report aboutFilesMovedToTheBin(int moved, int notMoved);
Report aboutRemovedRows(int removed);
// To or from another window.
Report aboutMovedRows(int taken, int sent, const QString& otherWindowTitle, bool isSource, bool allowsBubble);

// ---- Cells

Report aboutRevertedChanges(int reverted, int editableCells, int readOnlyCells);
Report aboutCopiedCells(int copied, const QString& title, const QString& entity);
Report aboutPaste(const Changed& changed, int readOnlyCells, int linesWithoutRow = 0, int invalid = 0);
Report aboutClearedCells(const Changed& cleared, int readOnlyCells);
Report aboutUpdatedCells(const Changed& updated);
Report aboutLoadedTags(const QString& title, const Changed& changed, const QStringList& failures);
Report aboutChangedTags(const QString& title, const Changed& changed, bool withBox);
// Why a cell does not take the value, or cannot be edited at all.
Report aboutRefusal(const QString& boxTitle, const QString& summary, const QString& reason,
                    const VQTagLibRecordPtr& record, const VQTagLibTableColumn& column);
QString cannot(const QString& verb, const VQTagLibTableColumn& column); // "Cannot clear Year."
// Without a reason the column or the song is read-only, and says why.
Report aboutRefusedCell(const QString& title, const VQTagLibRecordPtr& record,
                        const VQTagLibTableColumn& column, const QString& reason = {});

// ---- The selection

Report aboutSelectedColumns(const QStringList& titles);
Report aboutSelectedRows(int rows);

// ---- Finding; with a scope when only the selected cells are searched

enum class FindScope : bool { Table, Selection };
Report aboutFindBar(bool forReplacing);
Report aboutSelectionForFind(const QString& text); // that became the query
Report aboutFound(const QString& query, bool isFound, bool isNext, FindScope scope);
Report aboutMatches(const QString& query, int matches, FindScope scope);
Report aboutReplaced(const QString& query, bool isReplaced, bool isFound, FindScope scope);

// ---- Artwork

Report aboutArtwork(const QSize& size); // invalid: there is none any more
Report aboutMissingArtwork();           // in the file that was chosen
Report aboutExportedArtwork(const std::string& path);

// ---- The text that is being edited

Report aboutAutoComplete(bool isEnabled, const QString& explainedColumns); // explained in a box

// ---- Columns

enum ColumnFit { WidestValue = 0, AverageValue = 1 };
Report aboutColumnWidths(const QStringList& titles, ColumnFit fit);
Report aboutFixedColumnWidth(const QString& title, ColumnFit fit);
Report aboutAllColumnWidths(ColumnFit fit);
Report aboutHiddenColumns(const QString& title, const QStringList& hidden, const QStringList& notHidden);

} // namespace lorimel
