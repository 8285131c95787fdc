#pragma once

#include "columns/VQTagLibTableColumn.h"

class QWidget;

namespace lorimel {

// The ready-made values that the menu of a cell offers. The user edits these lists; columns that name the
// same menu share one.
QString accessoryMenuIdentifier(const AccessoryRow& accessory);
QStringList accessoryMenuTitles(const AccessoryRow& accessory); // without a list: the defaults
void setAccessoryMenuTitles(const AccessoryRow& accessory, const QStringList& titles);
void editAccessoryMenuTitles(const AccessoryRow& accessory,
                             QWidget* page); // lets the user do it

// As a list is kept: trimmed, without empty titles, each once in any letter case, and no more than 512.
QStringList cleanAccessoryMenuTitles(const QStringList& titles);

// Those that begin with the typed text in any letter case, sorted; all of them for an empty one.
QStringList accessoryMenuCandidates(const QString& typed, const QStringList& titles);

} // namespace lorimel
