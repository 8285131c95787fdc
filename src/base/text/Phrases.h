#pragma once

#include <QStringList>

namespace lorimel {

// The parts of a report that follow its count, and what it lists.

inline QString pluralS(int count) {
    return count > 1 ? QStringLiteral("s") : QString();
}
inline QString haveBeen(int count) {
    return count > 1 ? QStringLiteral("have been") : QStringLiteral("has been");
}
inline QString were(int count) {
    return count > 1 ? QStringLiteral("were") : QStringLiteral("was");
}

// "1 file", "3 files", "no files".
inline QString countPhrase(int count, const QString& entity) {
    const QString plural = count == 1 ? QString() : QStringLiteral("s");
    return (count ? QString::number(count) : QStringLiteral("no")) + u' ' + entity + plural;
}

// Fills in a count, its plural and, with `haveBeen` or `were`, the verb: "%1 file%2 %3 opened."
template <typename... Verb>
QString counted(const QString& text, int count, Verb... verb) {
    return text.arg(QString::number(count), pluralS(count), verb(count)...);
}

// "Genre, Tags and Work".
inline QString listed(QStringList names) {
    if (names.size() < 2) return names.join(QString());
    const QString last = names.takeLast();
    return names.join(QStringLiteral(", ")) + QStringLiteral(" and ") + last;
}

} // namespace lorimel
