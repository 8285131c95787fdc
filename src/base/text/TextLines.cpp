/*
 * Finds, replaces and trims line breaks, and walks through a text line by line. The QString
 * functions share one idea of a line break, isLineBreak; those for std::string work on single
 * bytes and have rules of their own.
 */
#include "text/TextLines.h"

#include <algorithm>

#include "text/Characters.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

bool isLineBreak(QChar c) {
    // The range from \n to \r takes in vertical tab and form feed too.
    return (c >= u'\n' && c <= u'\r') || c == u'\u0085' || c == u'\u2028' || c == u'\u2029';
}

} // namespace

QString VQTextFirstLine(const QString& text) {
    const auto end = std::find_if(text.begin(), text.end(), isLineBreak);
    return end == text.end() ? text : text.left(end - text.begin());
}

bool VQTextIsMultiline(const QString& text) {
    const QString trimmed = text.trimmed();
    return std::any_of(trimmed.begin(), trimmed.end(), isLineBreak);
}

QString textInOneLine(QString text) {
    // Makes CR LF a single break first; otherwise it would leave two blanks.
    text.replace(QLatin1String("\r\n"), QLatin1String("\n"));
    std::replace_if(text.begin(), text.end(), isLineBreak, u' ');
    return text;
}

std::string textInOneLine(std::string text) {
    std::ranges::replace_if(text, VQIsSpaceOrControl, ' ');
    return text;
}

std::string withoutTerminalCodes(std::string text, char substitute) {
    const auto isBetween = [](char c, int first, int last) {
        // Where char is signed, bytes from 0x80 on are negative and would fail the comparison
        // without the cast.
        return static_cast<unsigned char>(c) >= first && static_cast<unsigned char>(c) <= last;
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Only the control byte goes: with '?' as substitute, "\x1B[31m" becomes "?[31m", and the
        // length stays the same.
        if ((isBetween(text[i], 0, 0x1F) && text[i] != '\t') || text[i] == 0x7F) text[i] = substitute;
        // The codes of one byte, as U+0080 to U+009F.
        if (text[i] == '\xC2' && i + 1 < text.size() && isBetween(text[i + 1], 0x80, 0x9F))
            text[i] = text[i + 1] = substitute;
    }
    return text;
}

QString trimLineBreaks(const QString& text) {
    qsizetype begin = 0, end = text.size();
    while (begin < end && isLineBreak(text[begin])) ++begin;
    while (begin < end && isLineBreak(text[end - 1])) --end;
    return text.mid(begin, end - begin);
}

std::size_t VQTextForEachLine(std::string_view text, char lineCharacter, LineBlanks blanks,
                              const std::function<bool(std::string_view)>& handler) {
    text = textBeforeZero(text);
    std::size_t count = 0, start = 0, end = 0;
    // A break at the very end starts no further line: "a\n" is one line, "a\n\nb" three.
    while (start < text.size()) {
        // The next end is only looked for when the last one has been passed: nothing is searched twice.
        if (end <= start) end = std::min(text.find(lineCharacter, start), text.size());
        std::string_view line = text.substr(start, end - start);
        std::size_t next = end + 1;

        const std::size_t carriageReturn = lineCharacter == '\n' ? line.find('\r') : line.npos;
        if (carriageReturn != line.npos) {
            // A CR right before the end belongs to it; an earlier one is a line end of its own. In
            // "a\rb\r\nc" the LF is at 4: the CR at 1 gives "a" and next = 2, the one at 3 gives
            // "b" and next = 5.
            const bool partOfLineEnd = start + carriageReturn + 1 == end;
            if (!partOfLineEnd) next = start + carriageReturn + 1;
            line = line.substr(0, carriageReturn);
        }
        if (!handler(blanks == LineBlanks::Trim ? trimBlanks(line) : line)) break;
        ++count;
        start = next;
    }
    return count;
}

} // namespace lorimel
