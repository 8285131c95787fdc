/*
 * Draws the invitation that covers an empty table and turns clicks, drops and its link into calls
 * of the actions set by the owner. setHidden fades it in or out; m_isHidden holds the goal from
 * the start, and the end of the fade applies it. Drags are checked on entering and again on
 * dropping, and the dropped paths are handed on only after the event is over.
 */
#include "app/VQTagLibTableWindowDropZoneView.h"

#include <QDropEvent>
#include <QGraphicsOpacityEffect>
#include <QMainWindow>
#include <QPainter>
#include <QPropertyAnimation>
#include <QVBoxLayout>

#include "app/MainMenu.h"
#include "appkit/MediaPasteboard.h"
#include "appkit/Menus.h"
#include "appkit/TextFields.h"
#include "appkit/Views.h"
#include "music/MusicPlaylists.h"
#include "platform/MainQueue.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {
constexpr int fadeMs = 100;
constexpr double titleScale = 1.9;
constexpr int frameMargin = 18, frameRadius = 14;
constexpr int buttonWidth = 150;
} // namespace

VQTagLibTableWindowDropZoneView::VQTagLibTableWindowDropZoneView(QWidget* parent) : QWidget(parent) {
    setAcceptDrops(true);

    m_label = new QLabel(u"Drop media files or folders here"_s);
    QFont font = m_label->font();
    font.setPointSizeF(font.pointSizeF() * titleScale);
    font.setBold(true);
    m_label->setFont(font);
    m_label->setAlignment(Qt::AlignCenter);
    m_label->setWordWrap(true);
    updateLabelColor();

    auto* button = new QPushButton(u"Open..."_s);
    button->setMinimumWidth(buttonWidth);
    button->setFocusPolicy(Qt::TabFocus); // the table begins with the keyboard, and Return opens there
    button->setDefault(true);             // which shows
    // Focus given to this view lands on the button. setHidden relies on the proxy being set when
    // it asks whether the focus must move.
    setFocusProxy(button);
    connect(button, &QPushButton::clicked, this, &VQTagLibTableWindowDropZoneView::runButtonAction);

    auto* import = new VQNSTextFieldLink;
    import->setStringValue(u"Import from "_s + VQScriptingBridgeiTunesAppName());
    connect(import, &VQNSTextFieldLink::clicked, this, [this] {
        // The action may not have been set; the link then does nothing.
        if (m_importAction) m_importAction();
    });

    auto* layout = new QVBoxLayout(this);
    layout->setSpacing(16);
    // The side margins are twice the frame's, 36 against 18, so that the wrapped text keeps clear
    // of the dashed line.
    layout->setContentsMargins(2 * frameMargin, frameMargin, 2 * frameMargin, frameMargin);
    layout->addStretch();
    layout->addWidget(m_label);
    layout->addWidget(button, 0, Qt::AlignHCenter);
    layout->addWidget(import, 0, Qt::AlignHCenter);
    layout->addStretch();

    auto* opacity = new QGraphicsOpacityEffect(this);
    // The effect is on only during a fade, since an enabled one makes Qt paint the view through an
    // extra pixmap each time.
    opacity->setEnabled(false);
    setGraphicsEffect(opacity);
    m_fade = new QPropertyAnimation(opacity, "opacity", this);
    m_fade->setDuration(fadeMs);
    m_fade->setEasingCurve(QEasingCurve::InOutSine);
    // Visibility follows m_isHidden, so the fade that ends last leaves the state that was asked
    // for last.
    connect(m_fade, &QPropertyAnimation::finished, this, [this, opacity] {
        opacity->setEnabled(false);
        setVisible(!m_isHidden);
    });
}

void VQTagLibTableWindowDropZoneView::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    // The label holds its own faded copy of the text colour, which would not follow a change of
    // theme by itself.
    if (event->type() == QEvent::PaletteChange) updateLabelColor();
}

void VQTagLibTableWindowDropZoneView::updateLabelColor() {
    QColor color = palette().color(QPalette::Text);
    color.setAlphaF(0.55F);
    QPalette colors;
    colors.setColor(QPalette::WindowText, color);
    m_label->setPalette(colors);
}

void VQTagLibTableWindowDropZoneView::setHidden(bool hidden, bool animated) {
    // A repeated request is ignored even while the fade towards it is still running, because
    // m_isHidden already holds the goal.
    if (hidden == m_isHidden) return;
    m_isHidden = hidden;
    if (hidden && focusProxy()->hasFocus()) parentWidget()->setFocus(); // the user goes on in the cells
    m_fade->stop();
    // A fade that nobody could see is skipped, and the view takes its final state at once.
    const bool canFade = animated && parentWidget() && parentWidget()->isVisible();
    graphicsEffect()->setEnabled(canFade);
    if (!canFade) return setVisible(!hidden);
    m_fade->setStartValue(hidden ? 1.0 : 0.0);
    m_fade->setEndValue(hidden ? 0.0 : 1.0);
    m_fade->start();
    // Called for both directions: a view that appears must be visible to fade in, and one that
    // goes stays visible until the fade has finished. Starting the animation first sets the
    // opacity to 0.0, so an appearing view does not flash.
    show();
}

void VQTagLibTableWindowDropZoneView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // Opaque, so that the table below does not show through.
    painter.fillRect(rect(), palette().color(QPalette::Base));

    QColor line = palette().color(m_isHighlighted ? QPalette::Highlight : QPalette::Text);
    // The fill takes the colour of the line at 15 percent while files hover over the view, and is
    // fully transparent otherwise.
    QColor ground = line;
    line.setAlphaF(m_isHighlighted ? 1.0F : 0.25F);
    ground.setAlphaF(m_isHighlighted ? 0.15F : 0.0F);
    QPen pen(line, 2);
    pen.setDashPattern({5, 4});
    painter.setPen(pen);
    painter.setBrush(ground);
    painter.drawRoundedRect(rect().adjusted(frameMargin, frameMargin, -frameMargin, -frameMargin),
                            frameRadius, frameRadius);
}

// ---- Mouse: nothing of it reaches the table below

void VQTagLibTableWindowDropZoneView::runButtonAction() {
    if (m_buttonAction) m_buttonAction();
}

void VQTagLibTableWindowDropZoneView::mousePressEvent(QMouseEvent* event) {
    // The base class is not called, here or for the double click: its handler would ignore the
    // event, and Qt would then pass it on to the parent.
    if (event->button() == Qt::MiddleButton) runButtonAction();
}

void VQTagLibTableWindowDropZoneView::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) runButtonAction();
}

void VQTagLibTableWindowDropZoneView::wheelEvent(QWheelEvent* event) {
    event->accept();
}

void VQTagLibTableWindowDropZoneView::contextMenuEvent(QContextMenuEvent* event) {
    const auto* window = VQNSViewFindSuperviewOfClass<QMainWindow>(this);
    QMenu* menu = window ? VQTagLibAppContextMenu(*window) : nullptr;
    if (!menu) return;
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->popup(event->globalPos());
}

// ---- Drops

bool VQTagLibTableWindowDropZoneView::accepts(const QDropEvent& event) {
    // A sheet on any tab of the group refuses the drop, as the table must not change under an open
    // question.
    return !SheetRegistry::groupHasSheet(VQNSViewFindSuperviewOfClass<QMainWindow>(this)) &&
           VQTagLibPasteboardMediaPathHas(event.mimeData());
}

void VQTagLibTableWindowDropZoneView::setHighlighted(bool highlighted) {
    m_isHighlighted = highlighted;
    update();
}

void VQTagLibTableWindowDropZoneView::dragEnterEvent(QDragEnterEvent* event) {
    if (!accepts(*event)) return;
    setHighlighted(true);
    // Copying is named whatever the other program proposes, so that it does not take the files as
    // moved and remove its own.
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

void VQTagLibTableWindowDropZoneView::dragLeaveEvent(QDragLeaveEvent*) {
    setHighlighted(false);
}

void VQTagLibTableWindowDropZoneView::dropEvent(QDropEvent* event) {
    // Qt sends no leave event after a drop, so the highlight is taken off here, before the check
    // below can return.
    setHighlighted(false);
    // Asked again, since a sheet may have opened after the drag came in.
    if (!accepts(*event)) return;
    event->setDropAction(Qt::CopyAction);
    event->accept();
    // The folders are walked after the other program's drag has ended.
    MainQueue::after(this, u"drop"_s, 0, [this, paths = VQTagLibPasteboardMediaPathGet(event->mimeData())] {
        // The paths were taken from the event while it was still being handled, because its data
        // need not outlive it. An empty list starts nothing.
        if (m_dropAction && !paths.empty()) m_dropAction(paths);
    });
}

} // namespace lorimel
