/*
 * Turns a message into a widget of fixed size: a label up to 18 lines, a scrolling read-only field
 * beyond. Measuring and painting share one wrapping rule, so the measured size fits what is drawn.
 */
#include "msgbox/MessageText.h"

#include <QFontMetrics>
#include <QImage>
#include <QLabel>
#include <QPainter>
#include <QTextDocument>

#include "appkit/TextFields.h"

namespace lorimel {

namespace {

constexpr int mostLines = 18;

// Lines end between words, and inside one that is longer than a line, as paths are.
QTextOption wrapping() {
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    return option;
}

// QLabel itself does not break inside a long word. Drawing with the rule used for measuring keeps
// a long path within the fixed size.
class WrappedLabel : public QLabel {
  public:
    using QLabel::QLabel;

  protected:
    void paintEvent(QPaintEvent*) override { QPainter(this).drawText(rect(), text(), wrapping()); }
};

// Nothing is drawn; the tiny image just gives the painter a device to measure on. toAlignedRect
// rounds outwards, so no fraction of a pixel is cut off.
QSize measure(const QString& text, const QFont& font, int width) {
    QImage image(1, 1, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setFont(font);
    const QRectF room(0, 0, width, QWIDGETSIZE_MAX);
    return painter.boundingRect(room, text, wrapping()).toAlignedRect().size();
}

// Measuring takes long where scrolling is needed anyway.
bool isLong(const QString& text) {
    // 18 line breaks already make 19 lines, one more than a label takes.
    return text.size() > 10'000 || text.count(u'\n') >= mostLines;
}

} // namespace

int widthOfMessageText(const QString& text, const QFont& font, int limit) {
    // The limit holds for the two extra pixels, too: a text 449 wide under a limit of 450 gets
    // 450.
    return isLong(text) ? limit : std::min(measure(text, font, limit).width() + 2, limit);
}

QWidget* makeMessageText(const QString& text, const QFont& font, int width) {
    const int lineHeight = QFontMetrics(font).lineSpacing();
    // A long text gets a height that no label can have, which leads to the scrolling field. With a
    // line spacing of 15 the label ends at 270 pixels.
    const int height = isLong(text) ? QWIDGETSIZE_MAX : measure(text, font, width).height();
    if (height <= mostLines * lineHeight) {
        auto* label = new WrappedLabel(text);
        label->setTextFormat(Qt::PlainText);
        label->setFont(font);
        label->setFixedSize(width, height);
        return label;
    }
    auto* view = new MultilineField;
    view->setFont(font);
    view->setReadOnly(true);
    view->setUndoRedoEnabled(false);
    view->setPlainText(text);
    // Counted twice below, for top and bottom, so that 18 whole lines are visible.
    const int border = view->frameWidth() + int(view->document()->documentMargin());
    view->setFixedSize(width, mostLines * lineHeight + 2 * border);
    return view;
}

} // namespace lorimel
