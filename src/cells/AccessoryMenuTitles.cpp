/*
 * Keeps the titles of each menu as one text in the settings, under the menu's identifier, and
 * picks those that match what is typed. Lists are cleaned both when stored and when read.
 */
#include "cells/AccessoryMenuTitles.h"

#include <QSet>
#include <algorithm>

#include "core/Settings.h"

namespace {

constexpr char domain[] = "VQTagLibTableCellViewTextAccBtnMenu";
constexpr QChar endOfTitle(1);
constexpr int longestList = 512;

} // namespace

QStringList VQAccessoryMenuCleanTitles(const QStringList& titles) {
    QStringList clean;
    QSet<QString> known;
    for (const QString& raw : titles) {
        const QString title = raw.trimmed();
        // Compared without case, stored as written: of "Rock" and "rock " the first stays.
        if (title.isEmpty() || known.contains(title.toCaseFolded())) continue;
        known.insert(title.toCaseFolded());
        clean.append(title);
        if (clean.size() == longestList) break;
    }
    return clean;
}

QStringList VQAccessoryMenuTitles(const QString& menuIdentifier) {
    const std::string stored = VQSettingGetData(domain, menuIdentifier.toStdString());
    return VQAccessoryMenuCleanTitles(QString::fromStdString(stored).split(endOfTitle));
}

void VQAccessoryMenuSetTitles(const QString& menuIdentifier, const QStringList& titles) {
    QString stored;
    // The mark also follows the last title, so splitting gives an empty part at the end, which the
    // cleaning drops.
    for (const QString& title : VQAccessoryMenuCleanTitles(titles)) stored += title + endOfTitle;
    VQSettingSetData(domain, menuIdentifier.toStdString(), stored.toStdString());
}

QStringList VQAccessoryMenuCandidates(const QString& typed, const QStringList& titles) {
    const QString beginning = typed.trimmed();
    QStringList candidates;
    for (const QString& title : titles)
        if (title.startsWith(beginning, Qt::CaseInsensitive)) candidates.append(title);
    // Removes exact repeats only; titles that differ in case stay, and the stable sort keeps their
    // order.
    candidates.removeDuplicates();
    std::stable_sort(candidates.begin(), candidates.end(), [](const QString& a, const QString& b) {
        return a.compare(b, Qt::CaseInsensitive) < 0;
    });
    return candidates;
}
