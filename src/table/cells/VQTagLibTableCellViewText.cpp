/*
 * Turns the first line of a value into the text of a table cell. `refresh` takes the text and its
 * highlights from the record and, when either changed, sets `m_fittedWidth` to -1. `paint` then
 * finds that the width of the text area differs and has `fitText` cut, shape and highlight the
 * text; later paints at the same width reuse the result. An edit begins in `edit`, which hands a
 * click on the button to `editByButton` and otherwise opens a line editor.
 */
#include "cells/VQTagLibTableCellViewText.h"

#include <algorithm>

#include "cells/LineEdit.h"
#include "columns/LetterWidths.h"
#include "text/TextLines.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int buttonRoom = 17; // at the right end of the cells of a column with buttons

// Shaping a text is most of the work of showing it. Letters that neither join nor carry loose accents look
// the same without it.
bool needsNoShaping(QChar letter) {
    // The gaps between these ranges hold combining accents, joining scripts and zero-width marks;
    // surrogates are outside, too. A ready-made "é" (U+00E9) passes, but "e" followed by U+0301
    // has to be shaped.
    const char16_t c = letter.unicode();
    return c < 0x300 || (c >= 0x370 && c < 0x483) || (c >= 0x48a && c < 0x530) ||
           (c >= 0x1e00 && c < 0x2000) || (c >= 0x2010 && c < 0x2028);
}

struct Fonts {
    explicit Fonts(const QFont& font) : shaped(font), unshaped(font), letters(font) {
        unshaped.setStyleStrategy(QFont::PreferNoShaping);
    }
    // Keeps one set, for the font asked for last. Another font replaces it in place, so a
    // reference from an earlier call must not be used after that.
    static Fonts& of(const QFont& font) {
        static std::optional<Fonts> fonts;
        if (!fonts || fonts->shaped != font) fonts.emplace(font);
        return *fonts;
    }

    QFont shaped, unshaped;
    LetterWidths letters;
};

} // namespace

// ---- Showing the value

QString VQTagLibTableCellViewText::shownText() const {
    return VQTextFirstLine(objectValue()->textForKey(identifier()));
}

void VQTagLibTableCellViewText::refresh() {
    VQTagLibTableCellView::refresh();
    const QString text = shownText();
    Highlights highlights;
    if (table().findMatches) highlights = table().findMatches({row(), &column()}, text);
    // Compares with the old members, so it has to come before they are overwritten.
    if (text != m_text || highlights != m_highlights) m_fittedWidth = -1;
    m_text = text;
    m_highlights = highlights;
    m_hasError = hasError();
}

bool VQTagLibTableCellViewText::hasError() const {
    return objectValue()->hasLoadError() || objectValue()->hasWriteError();
}

// The whole text, and what is wrong with the song.
QString VQTagLibTableCellViewText::tip() const {
    constexpr qsizetype longest = 2'000;
    const Song song = objectValue()->song();
    const QString value = song.textOf(identifier());
    QStringList parts;
    // `m_isCut` comes from the last fit. A value that can be read completely in its cell is not
    // repeated here.
    if (m_isCut || VQTextIsMultiline(value))
        parts.append(value.size() > longest ? value.left(longest) + u'…' : value);
    QString why = song.hasRenameError() ? song.error() : QString();
    // Called for the reason it may write into `why`; its answer is not used.
    if (m_hasError) song.isEditable(&why);
    if (!why.isEmpty()) parts.append(why);
    return parts.join("\n\n"_L1);
}

QRect VQTagLibTableCellViewText::textRect(const QRect& cellRect) const {
    // The room is kept in every cell of such a column, though just the current cell draws the
    // button, so the text need not be fitted again when the current cell changes. A cell 100 wide
    // leaves 92 for the text, or 75 with a button.
    return cellRect.adjusted(4, 2, -4 - (hasButton() ? buttonRoom : 0), -2);
}

void VQTagLibTableCellViewText::fitText(const QPainter& painter, int width) {
    m_fittedWidth = width;
    // At a width of 100, a text of 5000 letters is reduced to its first and last 100, so the work
    // below does not grow with the length of the value.
    Fonts& fonts = Fonts::of(painter.font());
    // Of a long text the ends are enough.
    const QString ends = m_text.size() > 2 * width ? m_text.left(width) + m_text.right(width) : m_text;
    // One letter that needs shaping is enough to have the whole text shaped.
    m_isShaped = !std::all_of(ends.begin(), ends.end(), needsNoShaping);
    const QFont& font = m_isShaped ? fonts.shaped : fonts.unshaped;
    m_isCut = fonts.letters.widthOfFirstLine(ends) > width;
    const QString fitted = !m_isCut ? ends : QFontMetrics(font).elidedText(ends, Qt::ElideMiddle, width);
    // Plain text, or a value such as "<b>" could be taken for markup.
    if (!m_fittedText) m_fittedText.emplace().setTextFormat(Qt::PlainText);
    m_fittedText->setText(fitted);
    const QTransform& device = painter.deviceTransform();
    // Lays the text out now for the scale and font of this paint. The offset is left out because
    // the position is given at drawing.
    m_fittedText->prepare(QTransform(device.m11(), device.m12(), device.m21(), device.m22(), 0, 0), font);
    m_highlightedText.reset(m_highlights.isEmpty() ? nullptr : layoutHighlights(fitted, font));
}

// The middle of the text may be missing: what is highlighted there is not to be seen.
QTextLayout* VQTagLibTableCellViewText::layoutHighlights(const QString& fitted, const QFont& font) const {
    // If "abcdefghijklmnopqrst" was cut to "abcd…qrst", 11 letters are missing and `start` becomes
    // 4. Position 17, the "r", moves to 6. Positions 6 to 10 lie in the gap and both ends become
    // 5, which leaves a highlight of no length. In an uncut text nothing moves.
    const int missing = int(m_text.size() - fitted.size());
    int start = 0;
    while (start < fitted.size() && fitted[start] == m_text[start]) ++start;
    const auto placeOf = [&](int position) {
        return position <= start ? position : std::max(start + 1, position - missing);
    };
    Highlights highlights = m_highlights;
    for (QTextLayout::FormatRange& range : highlights) {
        // Needs the old start, so it is computed before `range.start` changes.
        const int end = placeOf(range.start + range.length);
        range.start = placeOf(range.start);
        range.length = end - range.start;
        range.format.setForeground(Qt::black); // in selected cells and dark windows, too
    }
    // The caller owns the layout. It has a single line for all the letters, as the text is already
    // fitted.
    auto* layout = new QTextLayout(fitted, font);
    layout->setFormats(highlights);
    layout->beginLayout();
    layout->createLine().setNumColumns(int(fitted.size()));
    layout->endLayout();
    return layout;
}

namespace {

// An error goes before read-only. The current cell keeps the ordinary colors even when it is
// selected.
const QColor& textColor(const CellState& state, bool isReadOnly, bool hasError) {
    const CellColors& colors = state.colors;
    if (state.isSelected && !state.isCurrent)
        return hasError     ? colors.selectedError
               : isReadOnly ? colors.selectedReadOnlyText
                            : colors.selectedText;
    return hasError ? colors.error : isReadOnly ? colors.readOnlyText : colors.text;
}

void drawButton(QPainter& painter, const QRectF& button) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(50, 100, 210));
    painter.drawRoundedRect(button, 3, 3);
    painter.setPen(QPen(Qt::white, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QPointF tip = button.center() + QPointF(0, 2);
    painter.drawPolyline(QPolygonF({tip + QPointF(-3.5, -3.5), tip, tip + QPointF(3.5, -3.5)}));
    painter.restore();
}

} // namespace

void VQTagLibTableCellViewText::paint(QPainter& painter, const QRect& rect, const CellState& state) {
    paintBackground(painter, rect, state);
    if (state.isEdited) return;
    if (state.isCurrent && hasButton() && !readOnly()) drawButton(painter, buttonRect(rect));
    // Past this point `m_fittedText` exists: a text that is not empty was fitted at least once, as
    // `refresh` had reset the width.
    if (m_text.isEmpty()) return;

    const QRect area = textRect(rect);
    if (area.width() != m_fittedWidth) fitText(painter, area.width());
    const QSizeF size = m_fittedText->size();
    const Qt::Alignment alignment = column().textAlignment();
    const double room = area.width() - size.width();
    // With 92 for the area and 60 for the text, it begins at 32 when aligned right, at 16 when
    // centered and at 0 otherwise.
    const double left = alignment & Qt::AlignRight ? room : alignment & Qt::AlignHCenter ? room / 2 : 0;
    const QPointF position(area.left() + left, area.top() + (area.height() - size.height()) / 2);
    const QFont font = painter.font();
    const Fonts& fonts = Fonts::of(font);
    // Has to be the font that `fitText` prepared the text with, or it would be laid out again
    // while drawing.
    painter.setFont(m_isShaped ? fonts.shaped : fonts.unshaped);
    painter.setPen(textColor(state, readOnly(), m_hasError));
    if (m_highlightedText)
        m_highlightedText->draw(&painter, position);
    else
        painter.drawStaticText(position, *m_fittedText);
    painter.setFont(font);
}

// ---- Editing

std::unique_ptr<CellEdit> VQTagLibTableCellViewText::edit(const Cells& cells, const EditStart& start) const {
    if (start.byButton) return editByButton(cells);
    return std::make_unique<LineEdit>(table(), column(), objectValue(), cells, start.typed);
}

std::unique_ptr<CellEdit> VQTagLibTableCellViewText::editByButton(const Cells& cells) const {
    // An empty start does not count as a click on the button, so `edit` does not come back here.
    // It is virtual: a subclass with its own editor gets that one.
    return edit(cells, {});
}

} // namespace lorimel
