#include "msgbox/ProgressBox.h"

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QProgressBar>
#include <QToolButton>
#include <QWindow>
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include "appkit/TextFields.h"
#include "msgbox/RemainingTime.h"
#include "platform/MainQueue.h"
#include "windows/HeldKeys.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr QSize boxSize(450, 100);
constexpr QRect iconPlace(20, 20, 60, 60);
constexpr QRect textPlace(100, 19, 330, 18);
constexpr QRect barPlace(100, 44, 312, 12);
constexpr QRect stopPlace(414, 41, 18, 18);
constexpr QRect detailPlace(100, 63, 330, 18);
constexpr int barSteps = 1000;
constexpr int endedByProgram = QDialog::Accepted;
constexpr auto pauseOfWorkers = std::chrono::milliseconds(300);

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
        const QPointF middle = circle.center(), arm(2.6, 2.6), other(2.6, -2.6);
        painter.drawLine(middle - arm, middle + arm);
        painter.drawLine(middle - other, middle + other);
    }
};

class ProgressWindow : public QDialog {
  public:
    explicit ProgressWindow(std::function<void()> stop)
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

    // What is typed is meant for the page, also while a question of the job hides the box.
    void holdKeysOf(QWidget* page) {
        if (!m_keys) m_keys.emplace(page, this);
    }

    void setProgress(double fraction) {
        if (m_bar->maximum() == 0) setIndeterminate(false);
        m_bar->setValue(int(limitFraction(fraction) * barSteps));
    }

    void setProgressWithEstimate(double fraction) {
        setProgress(fraction);
        if (isEstimateDisabled) return;
        m_estimate.update(fraction);
        const int seconds = m_estimate.remainingSeconds();
        detailText->setStringValue(seconds < 0
                                       ? u"Estimating time remaining..."_s
                                       : "Time remaining: "_L1 + VQFormatRemainingTime(seconds).toLower());
    }

    void setIndeterminate(bool indeterminate) {
        m_bar->setRange(0, indeterminate ? 0 : barSteps);
        if (indeterminate) detailText->setStringValue({});
    }

    VQNSTextFieldTrackingArea* text;
    VQNSTextFieldTrackingArea* detailText;
    QToolButton* stopButton;
    bool isEstimateDisabled = false;

  protected:
    // Escape and the window manager ask the job to stop; the job closes the box.
    void reject() override {
        if (m_keys) m_keys->forget();
        m_stop();
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QColor border = palette().color(QPalette::WindowText);
        border.setAlphaF(0.3f);
        painter.setPen(border);
        painter.drawRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5));
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (!parentWidget() && event->button() == Qt::LeftButton) windowHandle()->startSystemMove();
    }

  private:
    VQNSTextFieldTrackingArea* addLine(const QRect& place, QFont::Weight weight) {
        auto* line = new VQNSTextFieldTrackingArea(this);
        line->setGeometry(place);
        QFont font = line->font();
        font.setPixelSize(12);
        font.setWeight(weight);
        line->setFont(font);
        return line;
    }

    std::function<void()> m_stop;
    QProgressBar* m_bar;
    VQETACalculator m_estimate;
    std::optional<HeldKeys> m_keys;
};

enum class Element { Text, Detail, Progress, Mode };

struct Update {
    Element element;
    std::function<void(ProgressWindow&)> apply;
};

} // namespace

struct ProgressBoxState {
    std::atomic<bool> stopPressed = false;

    // Of the main thread.
    QPointer<ProgressWindow> window; // null when the box is closed
    std::function<void()> stopBlock;

    // What workers have sent and the main thread has not shown yet.
    std::mutex mutex;
    std::vector<Update> waiting;

    ~ProgressBoxState() {
        if (window) MainQueue::post([window = window] { delete window; });
    }

    void stop() {
        stopPressed = true;
        if (const auto block = stopBlock) block();
    }
};

namespace {

void applyWaiting(ProgressBoxState& box) {
    std::vector<Update> updates;
    {
        std::lock_guard lock(box.mutex);
        updates.swap(box.waiting);
    }
    for (const Update& update : updates)
        if (box.window) update.apply(*box.window);
}

// A job may report faster than the window can show: a waiting update gives way to a newer one of its kind.
void addWaiting(std::vector<Update>& waiting, Update update) {
    // A change of the mode also empties the detail text, so nothing may move past it.
    for (size_t i = waiting.size(); i > 0 && waiting[i - 1].element != Element::Mode; --i) {
        if (waiting[i - 1].element != update.element) continue;
        waiting.erase(waiting.begin() + ptrdiff_t(i) - 1);
        break;
    }
    waiting.push_back(std::move(update));
}

void show(const VQProgressBox& box, Element element, std::function<void(ProgressWindow&)> apply) {
    if (!box) return;
    if (MainQueue::isMain()) {
        if (box->window) apply(*box->window);
        return;
    }
    std::lock_guard lock(box->mutex);
    if (box->waiting.empty()) MainQueue::post([box] { applyWaiting(*box); });
    addWaiting(box->waiting, {element, std::move(apply)});
}

void runWithPause(const VQProgressBox& box, std::function<void(ProgressBoxState&)> change) {
    if (!box) return;
    if (MainQueue::isMain()) return change(*box);
    MainQueue::post([box, change = std::move(change)] { change(*box); });
    std::this_thread::sleep_for(pauseOfWorkers);
}

void hide(ProgressBoxState& box) {
    if (box.window && SheetRegistry::isOpen(box.window)) SheetRegistry::end(box.window, endedByProgram);
}

} // namespace

VQProgressBox VQProgressBoxCreate() {
    Q_ASSERT(MainQueue::isMain());
    auto box = std::make_shared<ProgressBoxState>();
    const std::weak_ptr<ProgressBoxState> weak = box;
    box->window = new ProgressWindow([weak] {
        if (const auto box = weak.lock()) box->stop();
    });
    box->stopBlock = [weak] { VQProgressBoxSetText(weak.lock(), u"Stopping..."_s); };
    return box;
}

void VQProgressBoxSetStopBlock(const VQProgressBox& box, std::function<void()> block) {
    if (box) box->stopBlock = std::move(block);
}

void VQProgressBoxDisableETA(const VQProgressBox& box, bool disable) {
    if (box && box->window) box->window->isEstimateDisabled = disable;
}

void VQProgressBoxShowStopButton(const VQProgressBox& box, bool show) {
    if (box && box->window) box->window->stopButton->setVisible(show);
}

void VQProgressBoxSetText(const VQProgressBox& box, const QString& text) {
    show(box, Element::Text, [text](ProgressWindow& window) { window.text->setStringValue(text); });
}

void VQProgressBoxSetDetailText(const VQProgressBox& box, const QString& text) {
    show(box, Element::Detail, [text](ProgressWindow& window) { window.detailText->setStringValue(text); });
}

void VQProgressBoxSetProgress(const VQProgressBox& box, double fraction) {
    show(box, Element::Progress,
         [fraction](ProgressWindow& window) { window.setProgressWithEstimate(fraction); });
}

void VQProgressBoxSetProgressNoETA(const VQProgressBox& box, double fraction) {
    show(box, Element::Progress, [fraction](ProgressWindow& window) { window.setProgress(fraction); });
}

void VQProgressBoxSetIndeterminate(const VQProgressBox& box, bool indeterminate) {
    show(box, Element::Mode,
         [indeterminate](ProgressWindow& window) { window.setIndeterminate(indeterminate); });
}

void VQProgressBoxShow(const VQProgressBox& box, QWidget* window) {
    const std::weak_ptr<ProgressBoxState> weak = box;
    runWithPause(box, [weak, hasParent = window != nullptr,
                       parent = QPointer<QWidget>(window)](ProgressBoxState& state) {
        if (!state.window || SheetRegistry::isOpen(state.window) || (hasParent && !parent)) return;
        SheetRegistry::attach(parent, state.window, [weak](int code) {
            const auto box = weak.lock();
            if (!box || code == endedByProgram) return;
            if (code == SheetRegistry::windowClosed)
                box->window = nullptr; // goes with the page, or is half gone
            box->stop();
        });
        state.window->holdKeysOf(parent);
    });
}

void VQProgressBoxHide(const VQProgressBox& box) {
    runWithPause(box, hide);
}

void VQProgressBoxClose(const VQProgressBox& box) {
    runWithPause(box, [](ProgressBoxState& state) {
        hide(state);
        if (state.window) state.window->deleteLater(); // and then the keys arrive
        state.window = nullptr;
    });
}

bool VQProgressBoxStopPressed(const VQProgressBox& box) {
    return box && box->stopPressed;
}

void VQProgressBoxSetStopPressed(const VQProgressBox& box) {
    if (box) box->stopPressed = true;
}

} // namespace lorimel
