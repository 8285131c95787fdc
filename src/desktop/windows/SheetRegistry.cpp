#include "windows/SheetRegistry.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QMoveEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "platform/NotificationCentre.h"
#include "windows/Activation.h"
#include "windows/HeldKeys.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {

void showAgain(QDialog& dialog);

// Keeps a sheet at its place on the window, with the keyboard. Desktops move a new window only after it was
// shown, often with a sheet on it already, and some let the user minimize a question alone: a click on what
// it blocks brings it back.
class SheetFollower : public QObject, QAbstractNativeEventFilter {
  public:
    explicit SheetFollower(QDialog* sheet) : m_sheet(sheet) {
        qApp->installEventFilter(this);
        qApp->installNativeEventFilter(this);
    }

  private:
    bool isOn(const QObject* window) const {
        const QWidget* const page = m_sheet ? m_sheet->parentWidget() : nullptr;
        return page && page->window() == window && m_sheet->isVisible();
    }
    bool blocks(const QWidget* window) const {
        if (!m_sheet || !m_sheet->isVisible() || !m_sheet->isModal()) return false;
        return m_sheet->parentWidget() ? isOn(window) : WindowFrame::of(window) != nullptr;
    }

    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::Move && isOn(object)) {
            const auto* const move = static_cast<QMoveEvent*>(event);
            m_sheet->move(m_sheet->pos() + move->pos() - move->oldPos());
        }
        const auto* const widget = qobject_cast<QWidget*>(object);
        if (event->type() == QEvent::WindowActivate && widget && widget->isWindow() && blocks(widget))
            activate();
        return false;
    }

    bool nativeEventFilter(const QByteArray& type, void* event, qintptr*) override {
        if (m_sheet && m_sheet->isMinimized() && isMousePress(type, event) &&
            blocks(QApplication::topLevelAt(QCursor::pos())))
            QTimer::singleShot(0, this, [this] { showAgain(*m_sheet); });
        return false;
    }

    // Wayland tells nobody what is minimized, and may refuse. A dialog of the desktop would begin anew.
    void activate() {
        constexpr int enoughMs = 200;
        m_sheet->activateWindow();
        if (!WindowFrame::isPlacedByDesktop()) return;
        QTimer::singleShot(enoughMs, this, [this] {
            if (blocks(QApplication::activeWindow()) && !m_sheet->testAttribute(Qt::WA_DontShowOnScreen))
                showAgain(*m_sheet);
        });
    }

    const QPointer<QDialog> m_sheet;
};

struct Sheet {
    QPointer<QWidget> window;
    QDialog* dialog;
    SheetRegistry::OnEnd onEnd;
    QMetaObject::Connection finished, destroyed;
    bool isShown = false; // else it waits for the one before it
    std::unique_ptr<SheetFollower> follower = std::make_unique<SheetFollower>(dialog);
};

std::vector<Sheet>& openSheets() {
    static auto* const sheets = new std::vector<Sheet>;
    return *sheets;
}

Sheet* firstSheetOf(const QWidget* window) {
    auto& sheets = openSheets();
    const auto found =
        std::ranges::find_if(sheets, [&](const Sheet& sheet) { return window && sheet.window == window; });
    return found == sheets.end() ? nullptr : &*found;
}

// Minimized alone it would go on blocking all windows, and nothing would show why.
void placeAbove(const QWidget& window, QDialog& dialog) {
    dialog.winId(); // makes its handle
    dialog.windowHandle()->setTransientParent(window.window()->windowHandle());
}

void show(Sheet& sheet) {
    sheet.isShown = true;
    const QPointer<QWidget> window = sheet.window;
    QDialog* const dialog = sheet.dialog;
    NotificationCentre::post(SheetRegistry::willBeginNotification, window);
    // One that leaves the keyboard to its window must not block it.
    const bool takesKeys = !dialog->windowFlags().testFlag(Qt::WindowDoesNotAcceptFocus);
    dialog->setWindowModality(!takesKeys ? Qt::NonModal : window ? Qt::WindowModal : Qt::ApplicationModal);
    if (window)
        WindowFrame::restore(window);
    else if (const QWidget* front = WindowFrame::main())
        placeAbove(*front, *dialog);
    dialog->show();
}

// Above the window that is in front by now.
void showAgain(QDialog& dialog) {
    const auto sheet = std::ranges::find(openSheets(), &dialog, &Sheet::dialog);
    dialog.hide();
    dialog.setWindowState(dialog.windowState() & ~Qt::WindowMinimized);
    show(*sheet);
}

void finish(QDialog* dialog, int code) {
    auto& sheets = openSheets();
    const auto found = std::ranges::find(sheets, dialog, &Sheet::dialog);
    if (found == sheets.end()) return;
    const Sheet sheet = std::move(*found);
    sheets.erase(found);
    QObject::disconnect(sheet.finished); // the dialog may be shown again
    QObject::disconnect(sheet.destroyed);
    NotificationCentre::post(WindowFrame::willCloseNotification, nullptr);
    if (sheet.onEnd) sheet.onEnd(code);
    if (Sheet* next = firstSheetOf(sheet.window); next && !next->isShown) show(*next);
}

} // namespace

void SheetRegistry::attach(QWidget* window, QDialog* dialog, OnEnd onEnd) {
    const bool isFree = !sheetOf(window);
    openSheets().push_back(
        {window, dialog, std::move(onEnd),
         QObject::connect(dialog, &QDialog::finished, dialog, [dialog](int code) { finish(dialog, code); }),
         QObject::connect(dialog, &QObject::destroyed, [dialog] { finish(dialog, windowClosed); })});
    if (window && dialog->parentWidget() != window)
        dialog->setParent(window, dialog->windowFlags() | Qt::Dialog);
    if (isFree) show(openSheets().back());
}

void SheetRegistry::end(QDialog* dialog, int code) {
    QWidget* const page = dialog->parentWidget();
    std::optional<HeldKeys> lastKeys; // they were typed after the one that ends it
    if (page && dialog->isActiveWindow() && passKeyboardTo(*page->window()))
        lastKeys.emplace(page, dialog).waitForKeyboard();
    dialog->done(code);
}

// Those that wait first: none of them is to be shown any more.
void SheetRegistry::endAll(QWidget* window) {
    const auto last = [window]() -> QDialog* {
        const auto& sheets = openSheets();
        const auto found = std::find_if(sheets.rbegin(), sheets.rend(),
                                        [&](const Sheet& sheet) { return sheet.window == window; });
        return found == sheets.rend() ? nullptr : found->dialog;
    };
    while (const QPointer<QDialog> dialog = last()) {
        dialog->done(windowClosed);
        if (dialog) finish(dialog, windowClosed); // a dialog may refuse to close
    }
}

QDialog* SheetRegistry::sheetOf(const QWidget* window) {
    const Sheet* sheet = firstSheetOf(window);
    return sheet ? sheet->dialog : nullptr;
}

bool SheetRegistry::isOpen(const QDialog* dialog) {
    return std::ranges::find(openSheets(), dialog, &Sheet::dialog) != openSheets().end();
}

bool SheetRegistry::groupHasSheet(QWidget* window) {
    if (sheetOf(window)) return true;
    const auto tabs = WindowFrame::tabs(window);
    return std::any_of(tabs.begin(), tabs.end(), [](QWidget* tab) { return sheetOf(tab) != nullptr; });
}

bool SheetRegistry::anyOpen() {
    return !openSheets().empty();
}

} // namespace lorimel
