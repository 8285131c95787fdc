#pragma once

#include <QStringList>

// The ready-made values that the menu of a cell offers. The user edits these lists; columns that name the
// same menu share one.
QStringList VQAccessoryMenuTitles(const QString& menuIdentifier); // none: the defaults of the column hold
void VQAccessoryMenuSetTitles(const QString& menuIdentifier, const QStringList& titles);

// As a list is kept: trimmed, without empty titles, each once in any letter case, and no more than 512.
QStringList VQAccessoryMenuCleanTitles(const QStringList& titles);

// Those that begin with the typed text in any letter case, sorted; all of them for an empty one.
QStringList VQAccessoryMenuCandidates(const QString& typed, const QStringList& titles);
