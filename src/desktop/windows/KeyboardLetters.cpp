#include "windows/KeyboardLetters.h"

#include <QHash>
#include <QSet>
#include <algorithm>
#include <functional>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Of the letters that may be underlined, the first ones of words in front.
QList<qsizetype> placesOfLetters(const QString& title) {
    QList<qsizetype> places;
    for (qsizetype i = 0; i < title.size(); ++i)
        if (title[i].isLetter()) places.append(i);
    std::ranges::stable_partition(places, [&](qsizetype i) { return i == 0 || title[i - 1] == u' '; });
    return places;
}

// "Cu&t" has its letter already; "&&" is a plain character.
qsizetype placeOfMark(const QString& title) {
    for (qsizetype i = title.indexOf(u'&'); i >= 0 && i + 1 < title.size(); i = title.indexOf(u'&', i + 2))
        if (title[i + 1] != u'&') return i;
    return -1;
}

} // namespace

QStringList withKeyboardLetters(QStringList titles) {
    constexpr qsizetype none = -1;
    QList<qsizetype> places(titles.size(), none);
    QHash<QChar, qsizetype> owners;
    for (QString& title : titles) {
        const qsizetype mark = placeOfMark(title);
        if (mark < 0) continue;
        const QChar letter = title[mark + 1].toLower();
        if (owners.contains(letter))
            title.remove(mark, 1); // two that stand in different menus elsewhere
        else
            owners.insert(letter, none);
    }

    // Where no letter is free, the owner of one goes to another, and so on.
    QSet<QChar> tried;
    const std::function<bool(qsizetype)> findLetter = [&](qsizetype title) {
        const auto take = [&](const auto& canHave) {
            for (const qsizetype place : placesOfLetters(titles[title])) {
                const QChar letter = titles[title][place].toLower();
                if (!canHave(letter)) continue;
                owners[letter] = title;
                places[title] = place;
                return true;
            }
            return false;
        };
        return take([&](QChar letter) { return !owners.contains(letter); }) || take([&](QChar letter) {
                   if (tried.contains(letter)) return false;
                   tried.insert(letter);
                   return owners[letter] != none && findLetter(owners[letter]);
               });
    };
    for (qsizetype i = 0; i < titles.size(); ++i) {
        tried.clear();
        if (placeOfMark(titles[i]) < 0) findLetter(i);
    }
    for (qsizetype i = 0; i < titles.size(); ++i)
        if (places[i] != none) titles[i].insert(places[i], u'&');
    return titles;
}

QString withPlainAmpersands(QString title) {
    return title.replace(u'&', "&&"_L1);
}

} // namespace lorimel
