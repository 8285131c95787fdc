#pragma once

#include <QDialog>
#include <QWidget>
#include <functional>

namespace lorimel {

// The dialogs that are asking something on a window. A window with a sheet takes no new files and does
// not close by itself.
class SheetRegistry {
  public:
    using OnEnd = std::function<void(int code)>;
    static constexpr int windowClosed = -1;

    // Posted by the window (null for a dialog of the whole program) before the dialog is shown.
    inline static const QString willBeginNotification = QStringLiteral("NSWindowWillBeginSheetNotification");

    // Opens the dialog on the window, or for the whole program when there is none. On a window with a sheet
    // it waits until that one has ended. `onEnd` runs exactly once: with the dialog's result, or with
    // `windowClosed` when the window or the dialog went away first.
    // The dialog is deleted afterwards when it has WA_DeleteOnClose.
    static void attach(QWidget* window, QDialog* dialog, OnEnd onEnd = {});
    static void end(QDialog* dialog, int code);
    static void endAll(QWidget* window);

    static bool isOpen(const QDialog* dialog); // or waits

    // The sheet of the window itself, and whether any tab of its frame has one.
    static QDialog* sheetOf(const QWidget* window);
    static bool groupHasSheet(QWidget* window);
    static bool anyOpen();
};

} // namespace lorimel
