#include "windows/SheetRegistry.h"

#include <QMoveEvent>
#include <QPointer>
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

struct Sheet {
    QPointer<QWidget> window;
    QDialog* dialog;
    SheetRegistry::OnEnd onEnd;
    QMetaObject::Connection finished, destroyed;
    bool isShown = false; // else it waits for the one before it
};

std::vector<Sheet>& openSheets() {
    static auto* const sheets = new std::vector<Sheet>;
    return *sheets;
}

// Keeps a sheet at its place on the window, with the keyboard. The desktop moves a new window only after it
// was shown, often with a sheet on it already.
class SheetFollower : public QObject {
  public:
    SheetFollower(QWidget* window, QDialog* sheet) : QObject(sheet) { window->installEventFilter(this); }

  private:
    bool eventFilter(QObject*, QEvent* event) override {
        auto* const sheet = static_cast<QDialog*>(parent());
        if (event->type() == QEvent::Move && sheet->isVisible()) {
            const auto* const move = static_cast<QMoveEvent*>(event);
            sheet->move(sheet->pos() + move->pos() - move->oldPos());
        }
        if (event->type() == QEvent::WindowActivate && sheet->isVisible() && sheet->isModal())
            sheet->activateWindow();
        return false;
    }
};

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
    if (window && dialog->parentWidget() != window) {
        dialog->setParent(window, dialog->windowFlags() | Qt::Dialog);
        new SheetFollower(window->window(), dialog);
    }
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
