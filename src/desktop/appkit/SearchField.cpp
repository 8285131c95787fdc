/*
 * Lays a small label over the right end of a line edit and draws the magnifying glass at its left.
 * Setting the label's text, typing and resizing all lead to updateLayout(), which places the label
 * and keeps the text margin in step with it. The icon depends on the palette and on whether there
 * is a menu, so updateIcon() draws it anew when either is changed.
 */
#include "appkit/SearchField.h"

#include <QEvent>
#include <QLabel>
#include <QMenu>
#include <QPainter>

namespace lorimel {

namespace {

constexpr int labelFontSize = 11;
// Room left free at the right edge, where Qt puts the clear button.
constexpr int clearButtonWidth = 28;
constexpr int labelGap = 4;

QIcon magnifyingGlass(const QColor& color, bool hasMenu) {
    constexpr int size = 16, scale = 4;
    QPixmap picture(size * scale, size * scale);
    // Set before the painter begins, so the drawing below counts in 16 units while the picture has
    // 64 pixels a side.
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, 1.6, Qt::SolidLine, Qt::RoundCap));
    painter.drawEllipse(QPointF(6, 7), 4, 4);
    painter.drawLine(QPointF(9, 10), QPointF(12, 13));
    if (hasMenu) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawPolygon(QPolygonF{{11.5, 5}, {15.5, 5}, {13.5, 7.5}});
    }
    return picture;
}

} // namespace

VQNSSearchFieldWithLabel::VQNSSearchFieldWithLabel(QWidget* parent)
    : QLineEdit(parent),
      m_rightLabel(new QLabel(this)),
      m_searchButton(addAction(QIcon(), QLineEdit::LeadingPosition)) {
    setClearButtonEnabled(true);
    m_rightLabel->setTextFormat(Qt::PlainText);
    m_rightLabel->setForegroundRole(QPalette::PlaceholderText);
    // Without this the label would show the text cursor of the field around it.
    m_rightLabel->setCursor(Qt::ArrowCursor);
    QFont labelFont = font();
    labelFont.setPixelSize(labelFontSize);
    labelFont.setBold(true);
    m_rightLabel->setFont(labelFont);
    m_rightLabel->hide();

    updateIcon();
    // Emptying the field hides the label but keeps its text; typing shows that text again until a
    // new one is set.
    connect(this, &QLineEdit::textChanged, this,
            [this](const QString& text) { showRightLabel(!text.isEmpty()); });
    connect(m_searchButton, &QAction::triggered, this, &VQNSSearchFieldWithLabel::openSearchMenu);
}

void VQNSSearchFieldWithLabel::openSearchMenu() {
    // Null when no menu was set or when the menu has since been deleted.
    if (m_searchMenu) m_searchMenu->popup(mapToGlobal(rect().bottomLeft()));
}

QString VQNSSearchFieldWithLabel::rightLabelText() const {
    return m_rightLabel->text();
}

void VQNSSearchFieldWithLabel::setRightLabelText(const QString& text) {
    m_rightLabel->setText(text);
    showRightLabel(!text.isEmpty());
}

void VQNSSearchFieldWithLabel::setRightLabelTooltip(const QString& text) {
    m_rightLabel->setToolTip(text);
}

// The menu stays the caller's. A null one takes the small triangle off the icon.
void VQNSSearchFieldWithLabel::setSearchMenu(QMenu* menu, const QString& tooltip) {
    m_searchMenu = menu;
    m_searchButton->setText(tooltip); // for screen readers, too
    updateIcon();
}

void VQNSSearchFieldWithLabel::showRightLabel(bool show) {
    // Visibility comes first, because updateLayout() derives the margin from it.
    m_rightLabel->setVisible(show);
    updateLayout();
}

// The typed text never runs under the label.
void VQNSSearchFieldWithLabel::updateLayout() {
    const QSize size = m_rightLabel->sizeHint();
    const int right = width() - clearButtonWidth;
    m_rightLabel->setGeometry(right - size.width(), (height() - size.height()) / 2, size.width(),
                              size.height());
    // A field 200 wide and 24 high with a label of 40 by 14 puts the label at x = 172 - 40 = 132,
    // y = 5, with a margin of 44. isHidden() rather than isVisible(), which would also be false
    // while the window is not yet shown.
    setTextMargins(0, 0, m_rightLabel->isHidden() ? 0 : size.width() + labelGap, 0);
}

void VQNSSearchFieldWithLabel::updateIcon() {
    m_searchButton->setIcon(
        magnifyingGlass(palette().color(QPalette::PlaceholderText), !m_searchMenu.isNull()));
}

void VQNSSearchFieldWithLabel::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    updateLayout();
}

void VQNSSearchFieldWithLabel::changeEvent(QEvent* event) {
    QLineEdit::changeEvent(event);
    if (event->type() == QEvent::PaletteChange) updateIcon();
}

} // namespace lorimel
