#pragma once

#include "commands/Reports.h"
#include "commands/Table.h"

class QMenu;

namespace lorimel {

// Which columns a table shows, and how wide. Where a command takes the tag of a menu item, that is the place
// of the column on which the menu was opened; the command is for the selected columns when it is one of them,
// or 0.

Columns columnsMeant(const Table& table, int tag); // by such a command

void showAllColumns(Table& table, int tag);
void showDefaultColumns(Table& table, int tag);
void showFilledColumns(Table& table, int tag); // those that are not empty, and no others
void hideEmptyColumns(Table& table, int tag);
bool canHideEmptyColumns(const Table& table);

void showCategory(Table& table, int category);
void hideCategory(Table& table, int category);
void hideColumns(Table& table, int tag);
void hideOtherColumns(Table& table, int tag);
void toggleColumn(Table& table, int tag); // see `tagOfToggle`
int tagOfToggle(const VQTagLibTableColumn& column, int after);
void showColumnAfter(Table& table, const VQTagLibTableColumn& column, const VQTagLibTableColumn& after);

// Widths, measured at the values of the rows. Those of a large table follow a moment later.
void fitColumns(Table& table, const Columns& columns, ColumnFit fit); // and reports it
void fitColumnsQuietly(Table& table, const Columns& columns, ColumnFit fit);
void fitAllColumnsSoon(Table& table); // when the user wants that for new values
void fitSelectedColumns(Table& table, int tag);
void fitAllColumns(Table& table, int tag);
void averageSelectedColumns(Table& table, int tag);
void averageAllColumns(Table& table, int tag);

// The menu of a column header, or the one in the menu bar, which alone has keys.
void fillColumnMenu(QMenu* menu, Table& table, int column, bool isInMenuBar);

} // namespace lorimel
