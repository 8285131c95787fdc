/*
 * Builds the widget for a message text: a label as high as its text, or a scrolling view of fixed
 * height when the text needs more than 18 lines.
 */
#include "msgbox/MessageText.h"

#include <QFontMetrics>
#include <QLabel>
#include <QPlainTextEdit>
#include <QTextDocument>

namespace {

constexpr int mostLines = 18;

QRect measure(const QString& text, const QFont& font, int width) {
    return QFontMetrics(font).boundingRect(QRect(0, 0, width, QWIDGETSIZE_MAX), Qt::TextWordWrap, text);
}

// Measuring takes long where scrolling is needed anyway.
bool isLong(const QString& text) {
    // 18 line breaks make 19 lines, one more than fits; 17 breaks may still fit, if no line wraps.
    return text.size() > 10'000 || text.count(u'\n') >= mostLines;
}

} // namespace

int VQMessageTextWidth(const QString& text, const QFont& font, int limit) {
    return isLong(text) ? limit : std::min(measure(text, font, limit).width() + 2, limit);
}

// The widget has no parent yet, so the caller must take ownership. Plain text keeps markup in a
// message from being interpreted.
QWidget* VQMessageText(const QString& text, const QFont& font, int width) {
    const int lineHeight = QFontMetrics(font).lineSpacing();
    if (!isLong(text) && measure(text, font, width).height() <= mostLines * lineHeight) {
        auto* label = new QLabel(text);
        label->setTextFormat(Qt::PlainText);
        label->setFont(font);
        label->setWordWrap(true);
        label->setFixedWidth(width);
        label->setFixedHeight(label->heightForWidth(width));
        return label;
    }
    auto* view = new QPlainTextEdit;
    view->setFont(font);
    view->setReadOnly(true);
    view->setUndoRedoEnabled(false);
    view->setPlainText(text);
    // Frame and document margin take room on both sides, hence twice the border on top of the 18
    // lines.
    const int border = view->frameWidth() + int(view->document()->documentMargin());
    view->setFixedSize(width, mostLines * lineHeight + 2 * border);
    return view;
}
