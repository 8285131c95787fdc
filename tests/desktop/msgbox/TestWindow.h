/*
 * TestWindow opens and activates a main window, then finds the sheet on it and reads or presses
 * what that sheet shows. The sheet is looked up anew on each call, so one object serves a test
 * through several boxes.
 */
#pragma once

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QMainWindow>
#include <QPushButton>
#include <QTest>
#include <QWindow>

#include "support/EventLoop.h"
#include "windows/Popover.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

namespace lorimel {

// With two popovers open, which one is returned depends on Qt's list of windows; with none it is
// null.
inline Popover* shownPopover() {
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (auto* popover = qobject_cast<Popover*>(widget); popover && popover->isShown()) return popover;
    return nullptr;
}

// A window of the program on the screen, and what is asked on it.
class TestWindow {
  public:
    TestWindow() {
        page->resize(800, 500);
        WindowFrame::open(page);
        WindowFrame::activate(page);
        runPendingEvents();
    }
    ~TestWindow() {
        // Closing comes first and its events are run, so that boxes on the page can end before it
        // is deleted. A test may have deleted the page itself; then it is null here and the delete
        // does nothing.
        if (page) page->close();
        runPendingEvents();
        delete page;
    }

    QDialog* sheet() const { return SheetRegistry::sheetOf(page); }

    // Through the window, as the keyboard does it.
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) const {
        // A failed ASSERT leaves only this function; the test goes on.
        ASSERT_TRUE(sheet());
        QTest::keyClick(sheet()->windowHandle(), key, modifiers);
    }
    QPushButton* button(const QString& title) const {
        // The mnemonic mark is left out, so a button labelled &Yes is found as Yes.
        for (auto* button : sheet() ? sheet()->findChildren<QPushButton*>() : QList<QPushButton*>())
            if (button->text().remove(u'&') == title) return button;
        return nullptr;
    }
    QStringList texts() const {
        QStringList texts;
        for (const auto* label : sheet()->findChildren<QLabel*>())
            if (label->pixmap().isNull()) texts.append(label->text());
        return texts;
    }

    const QPointer<QMainWindow> page = new QMainWindow;
};

} // namespace lorimel
