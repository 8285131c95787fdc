/*
 * Moves rows from this table window to another one, which may have to be created first. The
 * commands pass their rows to moveRows, which settles the destination and has the audio properties
 * read if the destination shows them; transferRows then adds the rows there, removes them here and
 * reports in both windows. Since reading can take a while, both windows are checked again before
 * anything moves.
 */
#include <QApplication>

#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/UsageEvents.h"
#include "commands/Files.h"
#include "commands/Reports.h"
#include "commands/Rows.h"
#include "commands/Sound.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {

// A window that was closed is still there for a moment.
bool isOpen(VQTagLibTableWindowController* controller) {
    return controller && VQTagLibTableWindowController::controllers().contains(controller);
}

} // namespace

void VQTagLibTableWindowController::moveToWindow(VQTagLibTableWindowController* destination) {
    VQUsageEventRecord("ae_lr_menu_file_move_to_window");
    moveRows(tableView()->table().cells().records, 0, destination);
}

void VQTagLibTableWindowController::moveToTab(VQTagLibTableWindowController* destination) {
    VQUsageEventRecord("ae_lr_menu_file_move_to_tab");
    moveRows(tableView()->table().cells().records, OpenAsTab | StayBehind, destination);
}

// The audio properties are read before anything moves, and under a sheet of this window, so that its rows
// cannot change meanwhile.
void VQTagLibTableWindowController::moveRows(const Records& rows, unsigned flags,
                                             VQTagLibTableWindowController* destination) {
    if (rows.isEmpty()) return;
    tableView()->tableView()->endEditing();
    // isNew is remembered on its own because a null target has two meanings later: a new window
    // was wanted, or the destination has been closed meanwhile.
    const auto transfer = [=, this, isNew = destination == nullptr, target = QPointer(destination)] {
        if (isNew) {
            VQTagLibTableView::dragDropViewHideAtNextLaunch();
            // The second call has a destination, so it ends in transferRows and not here again.
            moveRows(rows, flags, createController(flags, m_window)); // it may show other columns
        } else if (isOpen(target) && !SheetRegistry::sheetOf(target->window())) {
            transferRows(rows, flags, *target);
        } else {
            QApplication::beep();
        }
    };
    // Without a destination, the columns of this window stand in for those of the new one.
    const Table& shown = (destination ? destination : this)->tableView()->table();
    if (!showsSound(shown)) return transfer();
    withSound(tableView()->table(), rows, [self = QPointer(this), transfer] {
        if (isOpen(self)) transfer();
    });
}

void VQTagLibTableWindowController::transferRows(const Records& rows, unsigned flags,
                                                 VQTagLibTableWindowController& destination) {
    Table& target = destination.tableView()->table();
    const Records taken = target.records.objectsWithoutRecords(rows);
    if (!taken.isEmpty()) {
        // The filter goes before the rows are added, since it could hide the very rows that have
        // just arrived.
        if (isFiltered(target)) Q_EMIT target.allRowsWanted();
        destination.tableView()->dragDropViewHideAnimated(false);
        addRecords(target, taken);
        selectRecords(target, taken);
    }

    // A file that stands there already leaves its row here, unless the row holds edits of its own.
    const QSet<VQTagLibRecordPtr> moved(taken.begin(), taken.end());
    // Say five rows are sent, two of them stand there already, and one of these two has edits:
    // three are added there, four leave here, and the edited one stays.
    Records leaving = rows;
    leaving.removeIf(
        [&](const VQTagLibRecordPtr& record) { return !moved.contains(record) && record->isModified(); });
    // Read now, because the report below may come after this window has closed.
    const QString from = title();
    Table& source = tableView()->table();
    removeRecords(source, leaving);

    const int takenCount = int(taken.size()), sentCount = int(rows.size());
    const bool staysInFront = flags & StayBehind;
    // Nothing is left that could be lost, so the window closes without a question. The destination
    // then comes to the front even if StayBehind is set.
    if (isEmpty()) {
        close();
        WindowFrame::activate(destination.window());
        Q_EMIT target.report(aboutMovedRows(takenCount, sentCount, from, false, true));
        return;
    }
    // The last argument tells each report whether its own window is the one that ends up in front.
    Q_EMIT source.report(aboutMovedRows(takenCount, sentCount, destination.title(), true, staysInFront));
    Q_EMIT target.report(aboutMovedRows(takenCount, sentCount, from, false, !staysInFront));
    WindowFrame::activate(staysInFront ? window() : destination.window());
}

} // namespace lorimel
