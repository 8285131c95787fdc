#pragma once

#include <QList>
#include <QMainWindow>
#include <QObject>
#include <QPointer>
#include <string>
#include <vector>

#include "view/VQTagLibTableView.h"

class QAction;

namespace lorimel {

class VQTagLibTableWindow;

// One table window, and all of them. A controller belongs to its window and answers the commands that the
// table does not know.
class VQTagLibTableWindowController : public QObject {
    Q_OBJECT

  public:
    using Controllers = QList<VQTagLibTableWindowController*>;

    enum CreationFlags : unsigned {
        OpenAsTab = 1,  // of the host, else of the top window
        StayBehind = 2, // does not come to the front
    };
    static VQTagLibTableWindowController* createController(unsigned flags = 0, QMainWindow* host = nullptr);

    // ---- The open windows
    static const Controllers& controllers(); // in the order of their creation
    static Controllers fromFrontToBack();
    static VQTagLibTableWindowController* topController(); // the one the user works with; may be null
    static VQTagLibTableWindowController* controllerForLoadingNewFiles(); // empty and not asking, else new

    VQTagLibTableWindow* window() const { return m_window; }
    VQTagLibTableView* tableView() const;
    QString title() const;
    bool isModified() const; // any record, filtered or not
    bool isEmpty() const;
    bool hasRowsToWorkOn() const; // and nothing is asked on the window

    // ---- _Closing: nothing closes over unsaved work. True when everything is closed; otherwise a question
    // has been put, and its answer closes the windows later or leaves them open.
    bool closeWindowWithPrompt();
    static bool closeWindowsWithPrompt(bool quits);
    Q_INVOKABLE void performClose(QObject* sender);
    void close(); // without a question

    // Called by the window.
    bool windowShouldClose();
    void windowWillClose();
    void showIntroductoryToolTips(); // each time it gets the keyboard

    // ---- _Toolbar: what only its buttons do; the menus open below them
    Q_INVOKABLE void moveToWindowMenu(QObject* sender);
    Q_INVOKABLE bool moveToWindowMenuAccessible() const { return hasRowsToWorkOn(); }
    Q_INVOKABLE void exportMenu(QObject* sender);
    Q_INVOKABLE bool exportMenuAccessible() const { return hasRowsToWorkOn(); }
    Q_INVOKABLE void openSupportURLToolbar(QObject* sender);
    Q_INVOKABLE bool openSupportURLToolbarAccessible() const;

    // ---- _MoveRows: the selected rows go to another window
    Q_INVOKABLE void moveToWindow(QObject* sender);
    Q_INVOKABLE void moveToTab(QObject* sender);

    // ---- The song of the current row in a panel
    Q_INVOKABLE void quickLook(QObject* sender);
    Q_INVOKABLE bool quickLookAccessible() const;

    // ---- Options
    bool statusBarVisible() const;
    void showStatusBar(bool show); // also what new windows begin with
    Q_INVOKABLE void toggleStatusBar(QObject* sender);
    Q_INVOKABLE void showStatusBarHints(QObject* sender); // or hides them, in all windows
    Q_INVOKABLE bool showStatusBarHintsAccessible() const { return statusBarVisible(); }
    static bool isStayInFront();
    static void toggleStayInFront(); // of all windows, until the program ends
    Q_INVOKABLE void selectNextTab(QObject* sender);
    Q_INVOKABLE bool selectNextTabAccessible() const;
    Q_INVOKABLE void selectPreviousTab(QObject* sender);
    Q_INVOKABLE bool selectPreviousTabAccessible() const { return selectNextTabAccessible(); }
    Q_INVOKABLE bool validateItem(QAction* item);

  protected:
    // A frame that closes asks once for all its tabs.
    bool eventFilter(QObject* frame, QEvent* event) override;

  private:
    VQTagLibTableWindowController(unsigned flags, QMainWindow* host);
    void selectTab(int step);
    bool showColumnTip();
    bool showHelpTip();
    void saveAndClose();
    void closeUnlessModified();

    void moveRows(const Records& rows, unsigned flags, VQTagLibTableWindowController* destination);
    void transferRows(const Records& rows, unsigned flags, VQTagLibTableWindowController& destination);

    VQTagLibTableWindow* m_window;
    bool m_mayClose = false; // the question has been answered
};

} // namespace lorimel
