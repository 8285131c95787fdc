#pragma once

#include <QList>
#include <QMainWindow>
#include <QObject>
#include <QPointer>
#include <functional>
#include <string>
#include <vector>

#include "view/VQTagLibTableView.h"
#include "windows/Responder.h"

namespace lorimel {

class VQTagLibTableWindow;

// One table window, and all of them. A controller belongs to its window and answers the commands that are for
// it (see WindowCommands).
class VQTagLibTableWindowController : public QObject, public CommandTarget {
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

    // Every edited record, filtered or not, and what is being typed. Only a failure is told.
    void saveAllEdits(const std::function<void(bool isDone)>& done);

    // ---- _Closing: nothing closes over unsaved work. True when everything is closed; otherwise a question
    // has been put, and its answer closes the windows later or leaves them open.
    bool closeWindowWithPrompt();
    static bool closeWindowsWithPrompt(bool quits);
    void close(); // without a question

    // Called by the window.
    bool windowShouldClose();
    void windowWillClose();
    void showIntroductoryToolTips(); // each time it gets the keyboard

    // ---- _MoveRows: the selected rows go to another window; null: to a new one
    void moveToWindow(VQTagLibTableWindowController* destination);
    void moveToTab(VQTagLibTableWindowController* destination);

    std::optional<NamedCommand> answerCommand(const QString& name) override;

    // ---- Options
    bool statusBarVisible() const;
    void showStatusBar(bool show); // also what new windows begin with
    static bool isStayInFront();
    static void toggleStayInFront(); // of all windows, until the program ends

  protected:
    // A frame that closes asks once for all its tabs.
    bool eventFilter(QObject* frame, QEvent* event) override;

  private:
    VQTagLibTableWindowController(unsigned flags, QMainWindow* host);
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
