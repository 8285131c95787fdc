#pragma once

#include "commands/Table.h"

namespace lorimel {

// What happens to whole rows.

bool isFiltered(const Table& table);                      // the table has more records than rows
Records stillThere(const Table& table, Records records);  // a question may have taken long
void selectRecords(Table& table, const Records& records); // from the first row of them to the last
int removeRecords(Table& table, const Records& records);  // without a word; answers how many were there
QString fileNameOfOnly(const Records& records);           // when it is about one file

void removeRows(Table& table);
void moveToBin(Table& table);

bool canMoveUp(const Table& table);
bool canMoveDown(const Table& table);
void moveUp(Table& table);
void moveDown(Table& table);

} // namespace lorimel
