#pragma once

#include <QStringList>

#include "commands/Report.h"
#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// The texts of all reports. None of them does anything.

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

Report aboutSelectAll();
Report aboutDeselectAll();
Report aboutSelectedColumns(const QStringList& titles);
Report aboutSelectedRows(int rows);

// ---- Finding; with a scope when only the selected cells are searched

enum class FindScope : bool { Table, Selection };
Report aboutFindBar(bool forReplacing);
Report aboutSelectionForFind(const QString& text); // that became the query
Report aboutFound(const QString& query, bool isFound, bool isNext, FindScope scope);
Report aboutMatches(const QString& query, int matches, FindScope scope);
Report aboutReplaced(const QString& query, bool isReplaced, bool isFound, FindScope scope);
Report aboutFilter(bool isEnabled);

// ---- Artwork

Report aboutArtwork(const QSize& size); // invalid: there is none any more
Report aboutMissingArtwork();           // in the file that was chosen
Report aboutExportedArtwork(const std::string& path);

// ---- The text that is being edited

Report aboutRevertedText();
Report aboutClearedText();
Report aboutAutoComplete(bool isEnabled, const QString& explainedColumns); // explained in a box

// ---- Columns

enum ColumnFit { WidestValue = 0, AverageValue = 1 };
Report aboutColumnWidths(const QStringList& titles, ColumnFit fit);
Report aboutFixedColumnWidth(const QString& title, ColumnFit fit);
Report aboutAllColumnWidths(ColumnFit fit);
Report aboutHiddenColumns(const QString& title, const QStringList& hidden, const QStringList& notHidden);
Report aboutColumnVisibility(const QString& column, bool isHidden);
Report aboutAllColumns();
Report aboutDefaultColumns();
Report aboutEmptyColumns();
Report aboutNonEmptyColumns();
Report aboutShownCategory(const QString& category);
Report aboutHiddenCategory(const QString& category);

} // namespace lorimel
