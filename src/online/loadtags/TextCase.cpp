/*
 * Changes the case of UTF-8 text by converting it to UTF-16, working there by Qt's character
 * classes, and converting back. Lower, upper, capitalized and sentence case follow the default
 * QLocale, while title case uses rules that are the same in each language. Title case goes from
 * word to word, and the form of a word depends on the text already written before it and on
 * whether a cased letter is still to come.
 */
#include "loadtags/TextCase.h"

#include <QLocale>
#include <QTextBoundaryFinder>
#include <algorithm>

#include "text/TextEncoding.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Words that stay small inside a title.
constexpr QStringView smallWords[] = {
    u"a",   u"an",  u"and", u"as",  u"at",  u"but", u"by",   u"feat", u"for", u"from", u"ft",    u"if",
    u"in",  u"is",  u"of",  u"on",  u"or",  u"out", u"the",  u"to",   u"v",   u"via",  u"vs",    u"als",
    u"aus", u"das", u"der", u"des", u"für", u"mit", u"oder", u"sei",  u"und", u"von",  u"zu",    u"con",
    u"da",  u"de",  u"em",  u"en",  u"la",  u"ma",  u"non",  u"van",  u"fr",  u"http", u"https", u"ot",
    u"pt",  u"s",   u"th",  u"без", u"в",   u"во",  u"для",  u"за",   u"и",   u"из",   u"к",     u"ка",
    u"ли",  u"мл",  u"на",  u"не",  u"ни",  u"по",  u"под",  u"с",    u"у",   u"чем",
};

// Outside of Turkey a small "İ" would keep its dot as an accent.
QString lowercase(const QString& text, const QLocale& locale = QLocale()) {
    return locale.toLower(text).replace(u"i\u0307"_s, u"i"_s);
}

// Chinese letters, for one, have neither category, so title case copies them as they stand.
bool isCased(QChar c) {
    return c.category() == QChar::Letter_Uppercase || c.category() == QChar::Letter_Lowercase;
}
bool isInTitleWord(QChar c) {
    return isCased(c) || c.isMark() || QStringView(u".&`'’").contains(c);
}
// "Song (The Remix)", "Part Two: The Return"
bool opensText(QChar c) {
    return QStringView(u"([{:").contains(c);
}
bool isSpace(QChar c) {
    return c.isSpace();
}

// The word that begins with the text. What is no letter belongs to it only inside, or when the text ends
// there.
QStringView titleWordAt(QStringView text) {
    // The text has to begin with a cased letter; that is where the chopping below stops at the
    // latest. "Mr. Jones" gives "Mr", but "Jr." at the end of a title keeps its dot.
    const auto end = std::ranges::find_if_not(text, isInTitleWord);
    QStringView word = text.first(end - text.begin());
    if (!std::all_of(end, text.end(), isSpace))
        while (!isCased(word.back()) && !word.back().isMark()) word.chop(1);
    return word;
}

// The letters of "21st", "B-52's" and "P!nk" that stand behind something else than a letter.
bool isInsideWord(QStringView before) {
    if (before.isEmpty()) return false;
    if (before.back().isDigit()) return true;
    // The mark must itself follow a letter or digit. In "Rock 'n" the quote follows a space, so
    // the n begins a word of its own.
    return before.size() > 1 && QStringView(u"'’!$*@").contains(before.back()) &&
           before[before.size() - 2].isLetterOrNumber();
}

QString titledWord(QStringView word, bool isFirst, bool isLast) {
    const QString lower = lowercase(word.toString(), QLocale::c());
    // Title case differs from upper case for digraphs: ǆ becomes ǅ, not Ǆ.
    const QString capitalized =
        (word.front().isUpper() ? word.front() : lower.front().toTitleCase()) + lower.sliced(1);
    const bool isSmall = std::ranges::find(smallWords, QStringView(lower)) != std::end(smallWords);
    // The order of these tests matters. A small word at the end is capitalized first, so "OF"
    // becomes "Of" there, while elsewhere its second capital makes it count as a name and it
    // stays. "iPhone" stays for the same reason, and "r&b", having no capital, goes on to become
    // "R&B".
    if (isSmall && isLast) return capitalized;
    const auto isOfAName = [](QChar c) { return c.isUpper() || c == u'.'; };
    if (std::ranges::any_of(word.sliced(1), isOfAName)) return word.toString();
    if (word.contains(u'&')) return lower.toUpper();
    return isSmall && !isFirst ? lower : capitalized;
}

} // namespace

std::string VQTextLowercase(std::string_view text) {
    return VQStringUTF16ToUTF8(lowercase(VQStringUTF8ToUTF16(text)));
}

std::string VQTextUppercase(std::string_view text) {
    return VQStringUTF16ToUTF8(QLocale().toUpper(VQStringUTF8ToUTF16(text)));
}

std::string VQTextCapitalize(std::string_view text) {
    const QLocale locale;
    const QString source = VQStringUTF8ToUTF16(text);
    QString words = lowercase(source);
    bool inWord = false;
    for (QChar& c : words) {
        // Both halves of a surrogate pair count as part of a word, so a letter stored as a pair
        // does not split it.
        const bool isWord = c.isLetterOrNumber() || c.isMark() || c.isSurrogate();
        if (isWord && !inWord) {
            const QChar before = source.size() == words.size() ? source[&c - words.data()] : c;
            const QString upper = locale.toUpper(QString(before));
            // ß has the two letters SS as its upper case, which do not fit into one place, so it
            // stays.
            if (upper.size() == 1) c = upper.front();
        }
        // An apostrophe continues a word but does not begin one: "don't" becomes "Don't", and
        // "'til" becomes "'Til".
        inWord = isWord || (inWord && (c == u'\'' || c == u'’'));
    }
    return VQStringUTF16ToUTF8(words);
}

std::string VQTextSentenceCase(std::string_view text) {
    const QLocale locale;
    const QString source = VQStringUTF8ToUTF16(text);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Sentence, source);
    QString sentences;
    // At the end of the text toNextBoundary() answers -1, which is not above start and ends the
    // loop.
    for (qsizetype start = 0, end; (end = finder.toNextBoundary()) > start; start = end) {
        qsizetype letter = start;
        while (letter + 1 < end && isSpace(source[letter])) ++letter;
        // A letter stored as a surrogate pair takes two places and must not be cut in half.
        const qsizetype rest = letter + (source[letter].isHighSurrogate() ? 2 : 1);
        sentences += locale.toUpper(source.sliced(start, rest - start));
        sentences += lowercase(source.sliced(rest, end - rest));
    }
    return VQStringUTF16ToUTF8(sentences);
}

std::string VQTextTitleCase(std::string_view text) {
    const QString source = VQStringUTF8ToUTF16(text);
    QString title;
    bool isFirst = true;
    for (QStringView rest = source; !rest.isEmpty();) {
        const qsizetype start = std::ranges::find_if(rest, isCased) - rest.begin();
        // An opening mark in the gap before a word makes it a first word again: in "song (the
        // remix)" the gap " (" gives "The" instead of "the".
        isFirst = isFirst || std::ranges::any_of(rest.first(start), opensText);
        title += rest.first(start);
        rest = rest.sliced(start);
        if (rest.isEmpty()) break;
        const QStringView word = titleWordAt(rest);
        // This has to come before the word is written, because the last word is the one with no
        // cased letter in the rest. Digits and brackets behind it do not count.
        rest = rest.sliced(word.size());
        if (isInsideWord(title))
            title += word;
        else
            title += titledWord(word, isFirst, std::ranges::none_of(rest, isCased));
        isFirst = false;
    }
    return VQStringUTF16ToUTF8(title);
}

} // namespace lorimel
