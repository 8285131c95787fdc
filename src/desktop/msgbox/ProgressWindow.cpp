/*
 * Draws a small frameless box with a bar, two lines of text and a round stop button, and keeps the
 * page below from reacting while it is up. Progress and mode come in through setters that share
 * the range of the bar, where a maximum of 0 means that no fraction is known. The button, Escape
 * and a request to close all end in reject, which drops the held keys and calls the function given
 * at construction, but hides nothing. Whether the box has a parent when it is shown decides if it
 * guards a page or can be dragged about.
 */
#include "msgbox/ProgressWindow.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QWindow>
#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Icon, bar and button share the middle of the height: 20 + 60 / 2, 44 + 12 / 2 and 41 + 18 / 2
// are all 50, so whoever moves one has to move the others.
constexpr QSize boxSize(450, 100);
constexpr QRect iconPlace(20, 20, 60, 60);
constexpr QRect textPlace(100, 19, 330, 18);
constexpr QRect barPlace(100, 44, 312, 12);
constexpr QRect stopPlace(414, 41, 18, 18);
constexpr QRect detailPlace(100, 63, 330, 18);
constexpr int barSteps = 1000;

class StopButton : public QToolButton {
  public:
    using QToolButton::QToolButton;

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        QColor disc = palette().color(QPalette::WindowText);
        disc.setAlphaF(isDown() ? 0.8f : underMouse() ? 0.65f : 0.45f);
        const QRectF circle = QRectF(rect()).adjusted(2, 2, -2, -2);
        painter.setPen(Qt::NoPen);
        painter.setBrush(disc);
        painter.drawEllipse(circle);

        painter.setPen(QPen(palette().color(QPalette::Window), 1.6, Qt::SolidLine, Qt::RoundCap));
        // In a button of 18 pixels the middle is (9, 9), so the strokes run from 6.4 to 11.6 and
        // stay within the disc of radius 7.
        const QPointF middle = circle.center(), arm(2.6, 2.6), other(2.6, -2.6);
        painter.drawLine(middle - arm, middle + arm);
        painter.drawLine(middle - other, middle + other);
    }
};

} // namespace

ProgressWindow::ProgressWindow(std::function<void()> stop)
    : QDialog(nullptr, Qt::Dialog | Qt::FramelessWindowHint), m_stop(std::move(stop)) {
    setFixedSize(boxSize);
    const QIcon icon = QApplication::windowIcon();
    if (!icon.isNull()) {
        auto* image = new QLabel(this);
        image->setGeometry(iconPlace);
        image->setPixmap(icon.pixmap(iconPlace.size(), devicePixelRatio()));
    }
    text = addLine(textPlace, QFont::Bold);
    detailText = addLine(detailPlace, QFont::Normal);

    m_bar = new QProgressBar(this);
    m_bar->setGeometry(barPlace);
    m_bar->setTextVisible(false);
    m_bar->setRange(0, barSteps);
    m_bar->setValue(0);
    m_bar->setToolTip(u"Shows progress of current process."_s);

    stopButton = new StopButton(this);
    stopButton->setGeometry(stopPlace);
    stopButton->setFocusPolicy(Qt::NoFocus); // a stray Space must not stop the job
    stopButton->setAccessibleName(u"Stop"_s);
    stopButton->setToolTip(u"Press this button to stop the process."_s);
    connect(stopButton, &QToolButton::clicked, this, &ProgressWindow::reject);
}

// The first page stays; later calls change nothing. The hold ends with this object and not in
// hideEvent.
void ProgressWindow::holdKeysOf(QWidget* page) {
    if (!m_keys) m_keys.emplace(page, this);
}

void ProgressWindow::showEvent(QShowEvent* event) {
    QDialog::showEvent(event);
    if (!parentWidget()) return;
    qApp->installEventFilter(this);
    m_escape = KeyMonitor::install(parentWidget(), [this](const QKeyEvent* key) {
        if (key->key() != Qt::Key_Escape) return KeyMonitor::Pass;
        reject();
        return KeyMonitor::Swallow;
    });
}

// Without a parent showEvent has installed nothing: Qt ignores the removal of a filter that is not
// there, and the token is still 0.
void ProgressWindow::hideEvent(QHideEvent* event) {
    QDialog::hideEvent(event);
    qApp->removeEventFilter(this);
    KeyMonitor::remove(std::exchange(m_escape, 0));
}

// All input of a window comes through its QWindow.
bool ProgressWindow::eventFilter(QObject* object, QEvent* event) {
    static constexpr QEvent::Type keys[] = {QEvent::KeyPress, QEvent::ShortcutOverride},
                                  others[] = {QEvent::MouseButtonPress, QEvent::MouseButtonDblClick,
                                              QEvent::MouseMove,        QEvent::Wheel,
                                              QEvent::ContextMenu,      QEvent::TouchBegin,
                                              QEvent::TabletPress,      QEvent::DragEnter,
                                              QEvent::DragMove,         QEvent::Drop};
    const bool isKey = std::ranges::find(keys, event->type()) != std::end(keys);
    if (!isKey && std::ranges::find(others, event->type()) == std::end(others)) return false;
    // There is a parent here, as showEvent installs the filter only for a box that has one.
    const QWindow* const page = parentWidget()->window()->windowHandle();
    const auto* window = qobject_cast<QWindow*>(object);
    if (!window || window->type() == Qt::Popup || (isKey && window == page))
        return false; // its keys are held
    // What asks above the page is no part of it.
    while (window && window != page && window != windowHandle() && !window->isModal())
        window = window->transientParent();
    // A tool window of the page leads up to the page and is blocked like it. The climb stops at
    // this box, so its button works, and at a modal dialog, which can be answered; a window that
    // does not belong to the page ends at null and passes.
    return window && window == page;
}

// Any fraction ends the indeterminate mode. The value is cut and not rounded: 0.9999 gives 999 of
// 1000, so the bar is full only at 1.
void ProgressWindow::setProgress(double fraction) {
    if (m_bar->maximum() == 0) setIndeterminate(false);
    m_bar->setValue(int(limitFraction(fraction) * barSteps));
}

void ProgressWindow::setProgressWithEstimate(double fraction) {
    setProgress(fraction);
    if (!estimate) return;
    // Has to come before remainingSeconds, which works from the last update. A result of 200 then
    // reads "Time remaining: about 3 minutes".
    estimate->update(fraction);
    const int seconds = estimate->remainingSeconds();
    detailText->setStringValue(seconds < 0
                                   ? u"Estimating time remaining..."_s
                                   : "Time remaining: "_L1 + VQFormatRemainingTime(seconds).toLower());
}

void ProgressWindow::setIndeterminate(bool indeterminate) {
    m_bar->setRange(0, indeterminate ? 0 : barSteps);
    // A remaining time would go stale while no fractions come. The estimate itself keeps what it
    // has measured.
    if (indeterminate) detailText->setStringValue({});
}

// Does not call QDialog::reject, so the box stays visible, and QDialog then refuses a request to
// close. The keys are forgotten first, so that nothing the stop sets off can still deliver them.
void ProgressWindow::reject() {
    if (m_keys) m_keys->forget();
    m_stop();
}

void ProgressWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    QColor border = palette().color(QPalette::WindowText);
    border.setAlphaF(0.3f);
    painter.setPen(border);
    // Half a pixel inwards the line runs through the middle of the outermost pixels, from 0.5 to
    // 449.5 across, and is not cut off at the edge.
    painter.drawRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5));
}

void ProgressWindow::mousePressEvent(QMouseEvent* event) {
    if (!parentWidget() && event->button() == Qt::LeftButton) windowHandle()->startSystemMove();
}

VQNSTextFieldTrackingArea* ProgressWindow::addLine(const QRect& place, QFont::Weight weight) {
    auto* line = new VQNSTextFieldTrackingArea(this);
    line->setGeometry(place);
    QFont font = line->font();
    font.setPixelSize(12);
    font.setWeight(weight);
    line->setFont(font);
    return line;
}

} // namespace lorimel
