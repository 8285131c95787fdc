#pragma once

#include "commands/Reports.h"
#include "commands/Table.h"

class QMenu;

namespace lorimel {

// Which columns a table shows, and how wide.

// Those a click on a column is for: the selected ones when it is one of them.
Columns columnsMeant(const Table& table, int column);

void showAllColumns(Table& table);
void showDefaultColumns(Table& table);
void showFilledColumns(Table& table); // those that are not empty, and no others
void hideEmptyColumns(Table& table);
bool canHideEmptyColumns(const Table& table);

void showCategory(Table& table, int category);
void hideCategory(Table& table, int category);
void toggleColumn(Table& table, const VQTagLibTableColumn& column, int place); // where it is to stand

// A column in which something can be found must remain.
bool canHideColumns(const Table& table, const Columns& columns);
void hideColumns(Table& table, const Columns& columns);
bool canHideOtherColumns(const Table& table, const Columns& columns);
void hideOtherColumns(Table& table, const Columns& columns);
void showColumnAfter(Table& table, const VQTagLibTableColumn& column, const VQTagLibTableColumn& after);

// Widths, measured at the values of the rows. Those of a large table follow a moment later.
void fitColumns(Table& table, const Columns& columns, ColumnFit fit); // and reports it
void fitAllColumns(Table& table, ColumnFit fit);
bool canFitColumns(const Table& table, const Columns& columns);

// What the user has not asked for measures all songs: those that a filter hides come back.
void fitChangedColumn(Table& table, Field field); // and reports it
void fitColumnsQuietly(Table& table, const Columns& columns);
// When the user wants that for new values. Other songs take all columns, the same songs only those that the
// user has not dragged.
enum class DraggedColumns : bool { Fit, Stay };
void fitColumnsSoon(Table& table, DraggedColumns dragged);

// The menu of a column header, or the one in the menu bar, which alone has keys. Commands are for the
// selected columns, or for the column of the header when that is none of them.
void fillColumnMenu(QMenu* menu, Table& table, int column, bool isInMenuBar);

} // namespace lorimel
