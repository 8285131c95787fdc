#pragma once

#include "agreed/TableSelection.h"
#include "commands/Files.h"
#include "commands/SelectionPrompt.h"

namespace lorimel {

// A table view by rows, columns and identifiers, for those who know nothing of its `Table`.

// ---- Its selection; -1 without one

int selectedStartRow(const VQTagLibTableView& view);
int selectedEndRow(const VQTagLibTableView& view);
int selectedStartColumn(const VQTagLibTableView& view);
int selectedEndColumn(const VQTagLibTableView& view);
QList<int> selectedCellRowIndexes(const VQTagLibTableView& view);
QStringList selectedColumnIdentifiers(const VQTagLibTableView& view);
QStringList selectedColumnIdentifiersBlankingReadOnly(const VQTagLibTableView& view);
bool isAllSelected(const VQTagLibTableView& view);
QString lastSelectedColumnIdentifier(const VQTagLibTableView& view);
int lastSelectedColumnIndexSafe(const VQTagLibTableView& view);

void selectRowsFromIndex(VQTagLibTableView& view, int fromIndex, int toIndex);
void selectAllColumnCellsFromIndex(VQTagLibTableView& view, int fromIndex, int toIndex);
void deselectAllWithLeavingCurrentCell(VQTagLibTableView& view);

// Moves the current cell; without `moveLastSelectedCell` only the range grows or shrinks.
void shiftSelectionByRows(VQTagLibTableView& view, int rows, int columns, bool extendSelection,
                          bool moveLastSelectedCell = true);

// Runs a change of rows, columns or values, during which nothing is edited, and then takes the keyboard.
enum RestoreFlags : unsigned { KeepFirstResponder = 1 };
void performOperationAndRestoreSelection(VQTagLibTableView& view, const std::function<void()>& operation,
                                         unsigned flags = 0);

Records selectedObjects(const VQTagLibTableView& view);
VQTagLibRecordPtr lastSelectedObject(const VQTagLibTableView& view);

// ---- Its columns

QStringList identifiersOfVisibleColumns(const VQTagLibTableView& view);
QStringList identifiersOfVisibleSearchableColumns(const VQTagLibTableView& view);
QStringList identifiersOfVisibleEditableColumns(const VQTagLibTableView& view);
QStringList identifiersOfVisibleEditableSearchableColumns(const VQTagLibTableView& view);
QStringList selectionIdentifiersAmong(const VQTagLibTableView& view, const QStringList& identifiers,
                                      int& startRow, int& endRow, bool allIfSingleSelection);
QString titlesOfColumnsSeparatedByComma(const QStringList& identifiers);
QString titlesOfColumnsSeparatedByCommaSupportingAutoComplete();
void showColumnsWithIdentifiers(VQTagLibTableView& view, const QStringList& identifiers, int toIndex = 0);
void autoSizeColumn(VQTagLibTableView& view, const QString& identifier);

// ---- Its files

void loadFiles(VQTagLibTableView& view, const std::vector<std::string>& paths);
// Without `notify` only failures are told.
void saveObjects(VQTagLibTableView& view, const Records& records, bool notify, const WhenSaved& completion);

// ---- What it tells, asks and does

enum MessageFlags : unsigned { KeepShortMessageCase = 1 };
void postMessageWithTitle(VQTagLibTableView& view, const QString& title, const QString& shortMessage,
                          const QString& message, int priority = 3, unsigned flags = 0);
void browseForFilesWithWindow(QWidget* window, const ChosenFiles& completion);
void browseForFileWithPrompt(QWidget* window, const ChoosingTexts& texts, const ChosenFiles& completion);
void browseForFolderWithPrompt(QWidget* window, const ChoosingTexts& texts,
                               const std::function<void(const std::string&)>& completion);
// The operation tells when it is done how many values it has changed, which is then reported.
enum OperationFlags : unsigned { NoReport = 0x08 }; // beside PromptFlags
using ReportedOperation = std::function<void(const Columns& columns, int firstRow, int lastRow,
                                             const std::function<void(int changed)>& done)>;
void performWithSelectionPrompt(VQTagLibTableView& view, const QString& title, unsigned flags,
                                const ReportedOperation& operation);
// "loadTagsFromPaths", "composeFileName" or "generateTrackNumbers" in the selected rows.
void commitToSelection(VQTagLibTableView& view, const QString& identifier, const QString& commitType,
                       const QVariant& object);
void performTextFinderAction(VQTagLibTableView& view, int code); // of a menu item
void setTextFinderFilter(VQTagLibTableView& view, bool on);

} // namespace lorimel
