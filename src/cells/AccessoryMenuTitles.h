#pragma once

#include "columns/ColumnTable.h"

class QWidget;

// The ready-made values that the menu of a cell offers. The user edits these lists; columns that name the
// same menu share one.
QString VQAccessoryMenuIdentifier(const VQTagLibTableAccessoryRow& accessory);
QStringList VQAccessoryMenuTitles(const VQTagLibTableAccessoryRow& accessory); // without a list: the defaults
void VQAccessoryMenuSetTitles(const VQTagLibTableAccessoryRow& accessory, const QStringList& titles);
void VQAccessoryMenuEditTitles(const VQTagLibTableAccessoryRow& accessory,
                               QWidget* page); // lets the user do it

// As a list is kept: trimmed, without empty titles, each once in any letter case, and no more than 512.
QStringList VQAccessoryMenuCleanTitles(const QStringList& titles);

// Those that begin with the typed text in any letter case, sorted; all of them for an empty one.
QStringList VQAccessoryMenuCandidates(const QString& typed, const QStringList& titles);
