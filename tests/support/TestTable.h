/*
 * Builds a table view in an open window and drives it with mouse and key events, or by running
 * commands on its table. The constructor adjusts the settings, opens the window, fills the table
 * with copied songs, selects the title cell of the first row and then empties the reports, so that
 * each test starts from the same state. Keys go to the open cell editor if there is one, otherwise
 * to the view.
 */
#pragma once

#include <QAbstractButton>
#include <QHeaderView>
#include <QMainWindow>
#include <QMenu>
#include <QTest>

#include "agreed/Records.h"
#include "agreed/TableSelection.h"
#include "appkit/Menus.h"
#include "cells/LineEdit.h"
#include "cells/VQTagLibTableCellViewText.h"
#include "commands/CommandTable.h"
#include "commands/Files.h"
#include "commands/TableSettings.h"
#include "files/Settings.h"
#include "support/Alerts.h"
#include "support/EventLoop.h"
#include "support/OrdinaryPermissions.h"
#include "support/PrivateSettings.h"
#include "support/TestMedia.h"
#include "support/Told.h"
#include "view/CellPool.h"
#include "view/VQTagLibTableView.h"
#include "windows/Popover.h"
#include "windows/WindowFrame.h"

namespace lorimel {

// A table in a window with as many songs as asked for, titled "Song 1", "Song 2" and so on. What it reports
// is kept.
class TestTable : public Alerts {
  public:
    explicit TestTable(int songs) {
        VQSettingSet("VQCPreferencesIntroToolTips", "TextCellStartEditing", "1"); // the tip has been seen
        VQTableSettingShowFindInterfaceInNewWindow(false);
        VQTableSettingAdjustColumnWidthsAtOpening(false); // the columns stay where the test clicks
        window = new QMainWindow;
        // Closing deletes the window and the table in it, so both are held in pointers that turn
        // null when a test closes the window itself.
        window->setAttribute(Qt::WA_DeleteOnClose);
        window->resize(1000, 500);
        table = new VQTagLibTableView;
        window->setCentralWidget(table);
        QObject::connect(&table->table(), &Table::report, [this](const Report& report) {
            if (!report.title.isEmpty()) reports.append(told(report));
        });
        WindowFrame::open(window);
        WindowFrame::activate(window);

        Records records;
        for (int number = 1; number <= songs; ++number) {
            // Padded to four digits, so names sort like numbers: "song0002.mp3" comes before
            // "song0010.mp3".
            const QString path = folder.path(QStringLiteral("song%1.mp3").arg(number, 4, 10, QChar(u'0')));
            records.append(makeRecord(TestMedia::copyTo(path).toStdString()));
            records.last()->setValueForKey(QStringLiteral("Song %1").arg(number), QStringLiteral("title"));
        }
        addRecords(table->table(), records);
        view()->selectCellAtRow(0, column("title"), false);
        // Work queued by opening and filling runs now, so that what it reports is cleared as well
        // and does not turn up in the test.
        runPendingEvents();
        reports.clear();
    }
    ~TestTable() {
        // Closing only schedules the deletion. The pending events carry it out while the settings
        // and the folder, destroyed after this body, still exist.
        if (window) window->close();
        runPendingEvents();
    }

    VQTagLibTableContentView* view() const { return table->tableView(); }
    VQTagLibRecordPtr record(int row) const { return table->recordController()->objectAtIndexSafe(row); }
    int column(const char* identifier) const {
        return view()->columnWithIdentifier(QString::fromLatin1(identifier));
    }
    QString text(int row, const char* identifier) const {
        return record(row)->textForKey(QString::fromLatin1(identifier));
    }
    // Null when no edit is open or the open one is not a LineEdit; key() and type() then turn to
    // the view.
    VQTagLibTableCellEditor* editor() const {
        auto* line = qobject_cast<LineEdit*>(view()->openEdit());
        return line ? line->editor() : nullptr;
    }
    // Of the edit that is open in a bubble.
    template <typename Widget>
    Widget* contentOfBubble(const QString& name = {}) const {
        // When several bubbles are shown, the last one in the list counts.
        const Popover* bubble = nullptr;
        for (const QWidget* widget : QApplication::topLevelWidgets())
            if (const auto* popover = qobject_cast<const Popover*>(widget); popover && popover->isShown())
                bubble = popover;
        if (!bubble) return nullptr;
        for (auto* widget : bubble->findChildren<Widget*>()) {
            // Read as a property, so that any widget class will do. A widget without one gives an
            // empty text and is found only when no name is asked for.
            const QVariant text = widget->property("text");
            if (name.isEmpty() || text.toString() == name) return widget;
        }
        return nullptr;
    }
    void pressInBubble(const QString& button) const {
        auto* found = contentOfBubble<QAbstractButton>(button);
        // A failure leaves only this method; the calling test goes on unless it checks for it.
        ASSERT_TRUE(found) << qPrintable(button);
        QTest::mouseClick(found, Qt::LeftButton);
        runPendingEvents();
    }
    void runContextMenuItem(int row, const char* identifier, const QString& title) const {
        // Owned by this call and deleted on return, after the events that the triggered item
        // caused have run.
        const std::unique_ptr<QMenu> menu(table->cellContextMenuForColumn(column(identifier), row));
        for (QAction* item : menu->actions())
            if (menuItemTitle(item) == title) return item->trigger(), runPendingEvents();
        FAIL() << qPrintable(title);
    }
    QPoint centre(int row, int column) const { return view()->cellRect(row, column).center(); }
    void click(int row, int column, Qt::KeyboardModifiers modifiers = {}) const {
        QTest::mouseClick(view()->viewport(), Qt::LeftButton, modifiers, centre(row, column));
    }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) const {
        QWidget* focus = editor() ? static_cast<QWidget*>(editor()) : view();
        QTest::keyClick(focus, key, modifiers);
    }
    // The name must be one that findCommand knows, as its result is dereferenced; the same holds
    // for run().
    bool isPossible(const char* command) const {
        return lorimel::isPossible(table->table(), *findCommand(QLatin1String(command)));
    }
    void type(const QString& text) const {
        // The editor is looked up anew for each letter: if the first one, sent to the view, opens
        // an editor, the rest go there. Letters outside Latin-1 would arrive as zero.
        for (const QChar letter : text)
            QTest::keyClick(editor() ? static_cast<QWidget*>(editor()) : view(), letter.toLatin1());
    }
    void run(const char* command) const {
        lorimel::run(table->table(), *findCommand(QLatin1String(command)));
    }

    // Members are made from top to bottom and destroyed in reverse, so permissions, settings and
    // folder are all in place before the constructor's body opens the window.
    OrdinaryPermissions permissions; // before the first job starts a thread
    PrivateSettings settings;
    TempFolder folder;
    QPointer<QMainWindow> window;
    QPointer<VQTagLibTableView> table;
    QStringList reports;
};

} // namespace lorimel
