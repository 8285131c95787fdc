/*
 * Translates between copied cells and the HTML table in which spreadsheets pass them on. Writing
 * walks through the lines and tabs of the text and escapes each cell, taking its full value where
 * there is one. Reading is a single pass: tags open and close rows and cells, text gathers in the
 * open cell, and closing the cell files it in the text or, if it would not survive there, among
 * the full values. Reading stops without a result as soon as the markup proves to be more than a
 * simple table.
 */
#include "commands/CellMarkup.h"

#include <QRegularExpression>
#include <QTextDocumentFragment>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// What stands for a character of a text; null for one that stands for itself.
const char* escapeOf(QStringView text, qsizetype at) {
    // In "a  b" the first blank stands for itself and the second is escaped. A blank at the very
    // beginning has nothing before it and is escaped too.
    const bool isFirstOfBlanks = at > 0 && !text[at - 1].isSpace();
    switch (text[at].unicode()) {
        case u'&':
            return "&amp;";
        case u'<':
            return "&lt;";
        case u'>':
            return "&gt;";
        case u'\r':
            // A carriage return before a line feed is dropped, so that the pair gives one break
            // and not two.
            return text.sliced(at + 1).startsWith(u'\n') ? "" : "<br>";
        case u'\n':
            return "<br>";
        case u'\t':
            return "&#9;";
        case u' ': // spreadsheets drop one that follows another, or begins a cell
            return isFirstOfBlanks ? nullptr : "&#32;";
        default:
            // The empty string drops a control character, while null keeps the character as it is.
            return text[at] < u' ' ? "" : nullptr;
    }
}

void appendEscaped(QByteArray& markup, QStringView text) {
    // The first character not yet written. Stretches without escapes are converted in one piece:
    // for "a<b" that is "a" with the escape, then "b" after the loop.
    qsizetype start = 0;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const char* const escape = escapeOf(text, at);
        if (!escape) continue;
        markup += text.sliced(start, at - start).toUtf8() + escape;
        start = at + 1;
    }
    markup += text.sliced(start).toUtf8();
}

// The characters that "&eacute;" and its like stand for. Qt knows the names.
class NamedCharacters {
  public:
    QString operator[](QStringView name) {
        constexpr qsizetype mostNames = 2'000; // beyond them are no more
        // Answered here because toPlainText would turn it into an ordinary blank.
        if (name == "nbsp"_L1) return QString(QChar::Nbsp);
        if (name.startsWith(u'#')) {
            const bool isHex = name.sliced(1).startsWith(u'x', Qt::CaseInsensitive);
            // "#x41" is read as hexadecimal 41 and gives "A", as does "#65". What is no number
            // becomes 0 and gives an empty string, like a code beyond Unicode.
            const char32_t code = name.sliced(isHex ? 2 : 1).toUInt(nullptr, isHex ? 16 : 10);
            return code > 0 && code <= QChar::LastValidCodePoint ? QString::fromUcs4(&code, 1) : QString();
        }
        // A new name costs the parsing of an HTML fragment, so each result is kept. Once the table
        // is full, names not yet in it give an empty string, which bounds both memory and work.
        const auto known = m_known.constFind(name.toString());
        if (known != m_known.cend()) return *known;
        if (m_known.size() == mostNames) return {};
        return *m_known.insert(name.toString(),
                               QTextDocumentFragment::fromHtml(u'&' + name.toString() + u';').toPlainText());
    }

  private:
    QHash<QString, QString> m_known;
};

// Takes the table apart as it comes, whatever is left open or out: browsers write it in many ways.
class TableReader {
  public:
    // Only a view is kept, so the markup has to outlive the reader.
    explicit TableReader(QStringView markup) : m_markup(markup) {}

    // To be called once, since the cells are moved out at the end.
    std::optional<CopiedCells> read() {
        while (m_isPlain && m_at < m_markup.size()) {
            if (isTag())
                readTag();
            else
                readText();
        }
        // A cell still open at the end of the markup counts as well.
        endCell();
        if (!m_isPlain || m_row < 0) return std::nullopt;
        // The other rows get their line feed when the next one begins. Rows of "a", "b" and of "c"
        // thus give "a", tab, "b", line feed, "c", line feed.
        m_cells.text += u'\n';
        return std::move(m_cells);
    }

  private:
    bool isTag() const {
        const QStringView rest = m_markup.sliced(m_at);
        // A "<" before anything else, as in "3 < 5", is text.
        return rest.size() > 1 && rest[0] == u'<' &&
               (rest[1].isLetter() || rest[1] == u'/' || rest[1] == u'!' || rest[1] == u'?');
    }

    void goBehind(QLatin1StringView end) {
        const qsizetype found = m_markup.indexOf(end, m_at, Qt::CaseInsensitive);
        // If the end is missing, the rest of the markup is skipped.
        m_at = found < 0 ? m_markup.size() : found + end.size();
    }

    // Up to its end, which is no ">" in quotation marks.
    QStringView takeTag() {
        const qsizetype start = ++m_at;
        for (QChar quote; m_at < m_markup.size(); ++m_at) {
            const QChar character = m_markup[m_at];
            if (quote.isNull() && character == u'>') break;
            if (quote.isNull() && (character == u'"' || character == u'\''))
                quote = character;
            else if (character == quote)
                quote = QChar();
        }
        const QStringView tag = m_markup.sliced(start, m_at - start);
        // Steps over the ">", or stays at the end if the markup breaks off within the tag.
        m_at = std::min(m_at + 1, m_markup.size());
        return tag;
    }

    void readTag() {
        // Has to come before takeTag, which would end at the first ">" inside the comment and take
        // an apostrophe for an opening quotation mark.
        if (m_markup.sliced(m_at).startsWith("<!--"_L1)) return goBehind("-->"_L1);
        const QStringView tag = takeTag();
        // The slash is kept in the name, which tells "/td" from "td" below.
        qsizetype length = tag.startsWith(u'/') ? 1 : 0;
        while (length < tag.size() && tag[length].isLetterOrNumber()) ++length;
        const QStringView name = tag.first(length);
        const auto is = [&](const auto&... names) {
            return ((name.compare(names, Qt::CaseInsensitive) == 0) || ...);
        };
        if (is("td"_L1, "th"_L1))
            beginCell(tag);
        else if (is("br"_L1))
            addLineBreak();
        else if (is("/td"_L1, "/th"_L1, "/tr"_L1))
            endCell();
        else if (is("tr"_L1))
            beginRow();
        else if (is("p"_L1, "div"_L1, "li"_L1)) {
            // Only separates a block from text before it: one at the beginning of a cell, or right
            // after a break, adds no empty line.
            if (!m_cell.isEmpty() && !m_cell.endsWith(u'\n')) addLineBreak();
        } else if (is("table"_L1))
            m_isPlain = !std::exchange(m_hasTable, true);
        else if (is("/table"_L1)) {
            endCell();
            m_isInTable = false;
        } else if (is("style"_L1))
            goBehind("</style>"_L1);
        else if (is("script"_L1))
            goBehind("</script>"_L1);
        else if (is("title"_L1))
            goBehind("</title>"_L1);
        else if (is("comment"_L1)) // what somebody has noted beside the cell
            goBehind("</comment>"_L1);
    }

    void beginRow() {
        // Comes before the row is counted, as endCell files a full value under the current row and
        // column.
        endCell();
        if (++m_row > 0) m_cells.text += u'\n';
        m_column = -1;
    }

    void beginCell(QStringView tag) {
        static const QRegularExpression span(uR"((?:row|col)span\s*=\s*["']?0*([2-9]|1\d))"_s,
                                             QRegularExpression::CaseInsensitiveOption);
        // Cells before the table or behind its end make the result void, and so does a span of 2
        // or more, since the places of the others would shift. A span of 1 is harmless. The plain
        // search spares most cells the regular expression.
        m_isPlain &= m_hasTable && m_isInTable &&
                     !(tag.contains("span"_L1, Qt::CaseInsensitive) && span.match(tag.toString()).hasMatch());
        // A cell may come without a row tag before it.
        if (m_row < 0) beginRow();
        endCell();
        if (++m_column > 0) m_cells.text += u'\t';
        m_isInCell = true;
    }

    void endCell() {
        // The end of a cell, of its row and of the table may all arrive here; only the first of
        // them finds an open cell.
        if (!std::exchange(m_isInCell, false)) return;
        if (m_cell.endsWith(u'\n')) m_cell.chop(1); // which only gives an empty cell its height
        // Tabs and line feeds would be taken for separators, and outer blanks are kept only in a
        // full value. Such a cell leaves its place in the text empty and is found by row and
        // column instead.
        const bool fitsIntoText =
            m_cell.trimmed().size() == m_cell.size() && !m_cell.contains(u'\n') && !m_cell.contains(u'\t');
        if (fitsIntoText)
            m_cells.text += m_cell;
        else
            m_cells.fullValues[{m_row, m_column}] = m_cell;
        m_cell.clear();
        m_hasBreak = false;
    }

    void addLineBreak() {
        if (m_isInCell) m_cell += u'\n';
        m_hasBreak = false;
    }

    void add(QStringView text) {
        if (!m_isInCell) {
            // Words outside the cells mean that there is more than a table. Blanks between the
            // tags do not matter.
            m_isPlain &= text.trimmed().isEmpty();
            return;
        }
        // The pending line end becomes a blank only between two pieces of text, not at the
        // beginning of a cell or after a line break.
        if (std::exchange(m_hasBreak, false) && !m_cell.isEmpty() && !m_cell.endsWith(u'\n')) m_cell += u' ';
        m_cell += text;
    }

    // Where a line of the markup ends, a blank is meant, or nothing. Other blanks belong to the text.
    void readText() {
        const auto isBlank = [&](qsizetype at) { return at < m_markup.size() && m_markup[at].isSpace(); };
        const qsizetype start = m_at;
        if (m_markup[m_at] == u'&') return readCharacter();
        if (isBlank(m_at)) {
            // A no-break space counts as a space for isSpace, but here it is text and ends the
            // run.
            bool endsLine = false;
            for (; isBlank(m_at) && m_markup[m_at] != QChar::Nbsp; ++m_at)
                endsLine |= m_markup[m_at] == u'\n' || m_markup[m_at] == u'\r';
            // Blanks on both sides of a line end vanish with it: "foo ", line end, "  bar" becomes
            // "foo bar" once add puts in the one blank.
            if (endsLine) {
                while (m_cell.endsWith(u' ')) m_cell.chop(1);
                m_hasBreak = true;
                return;
            }
        }
        // Takes at least one character. Otherwise a "<" that opens no tag, or a no-break space,
        // would hold the loop in read() at the same place forever.
        if (m_at == start) ++m_at;
        while (m_at < m_markup.size() && !u"<&\r\n"_s.contains(m_markup[m_at])) ++m_at;
        add(m_markup.sliced(start, m_at - start));
    }

    void readCharacter() {
        constexpr qsizetype longestName = 32;
        const QStringView rest = m_markup.sliced(m_at + 1).left(longestName);
        // Without a semicolon within these 32 characters the name is empty, and the "&" is then
        // taken as it stands.
        const QStringView name = rest.first(std::max<qsizetype>(rest.indexOf(u';'), 0));
        const auto isPartOfName = [](QChar character) { return character.isLetterOrNumber(); };
        const bool isNumber = name.startsWith(u'#');
        if (name.isEmpty() || !std::ranges::all_of(name.sliced(isNumber ? 1 : 0), isPartOfName)) {
            add(m_markup.sliced(m_at++, 1));
            return;
        }
        // Past the "&", the name and the semicolon: a name of 6 letters moves on by 8.
        m_at += name.size() + 2;
        add(m_characters[name]);
    }

    const QStringView m_markup;
    NamedCharacters m_characters;
    qsizetype m_at = 0;
    CopiedCells m_cells{.text = u""_s};
    QString m_cell;
    // Both are -1 before the first, so that counting up gives 0 and no separator is written. A row
    // still at -1 in the end means that no table row was found.
    int m_row = -1, m_column = -1;
    bool m_isPlain = true, m_hasTable = false, m_isInTable = true, m_isInCell = false;
    bool m_hasBreak = false; // between the text and what follows
};

} // namespace

QByteArray markupOfCells(const CopiedCells& cells) {
    QByteArray markup =
        "<html><head><meta http-equiv=\"content-type\" content=\"text/html; charset=utf-8\"></head>"
        "<body><table>\n";
    int line = 0;
    for (const QStringView row : QStringView(cells.text).tokenize(u'\n')) {
        int column = 0;
        markup += "<tr>";
        for (const QStringView text : row.tokenize(u'\t')) {
            // Row and column count from 0, like the keys that TableReader writes. A full value
            // that is no string is passed over in favour of the text.
            const auto full = cells.fullValues.constFind({line, column++});
            const bool isText = full != cells.fullValues.cend() && full->typeId() == QMetaType::QString;
            markup += "<td sdnum=\"1033;0;@\">"; // a text, whatever it looks like
            appendEscaped(markup, isText ? QStringView(full->toString()) : text);
            markup += "</td>";
        }
        markup += "</tr>\n";
        ++line;
    }
    return markup + "</table></body></html>\n";
}

std::optional<CopiedCells> cellsOfMarkup(QStringView markup) {
    return TableReader(markup).read();
}

} // namespace lorimel
