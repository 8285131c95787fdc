#include "windows/KeyboardLetters.h"

namespace lorimel {

QStringList withKeyboardLetters(QStringList titles) {
    QString taken;
    for (QString& title : titles) {
        qsizetype best = -1;
        for (qsizetype i = title.size() - 1; i >= 0; --i) {
            if (!title[i].isLetter() || taken.contains(title[i], Qt::CaseInsensitive)) continue;
            const bool beginsWord = i == 0 || title[i - 1] == u' ';
            if (beginsWord || best < 0 || !title[best].isUpper()) best = i;
        }
        if (best < 0) continue;
        taken += title[best];
        title.insert(best, u'&');
    }
    return titles;
}

} // namespace lorimel
