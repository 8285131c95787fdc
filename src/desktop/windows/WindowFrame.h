#pragma once

#include <QMainWindow>
#include <QPointer>
#include <QTabBar>
#include <QWidget>

class QStackedWidget;

namespace lorimel {

// The window of the desktop around the program's windows, which are its pages. A frame with more than one
// page shows them as tabs, between the page's menus and toolbars and its central widget. Everything here
// speaks of pages ("windows"); the frame stays behind them.
class WindowFrame : public QWidget {
    Q_OBJECT

  public:
    // Posted by a window that goes away, and by nobody when a dialog does.
    inline static const QString willCloseNotification = QStringLiteral("NSWindowWillCloseNotification");

    // Puts the window into a frame of its own, not yet shown.
    static void open(QMainWindow* window);

    // Puts the window behind the host as a tab of its frame and shows it; without a host it gets a frame of
    // its own with a visible tab bar. False when the host is in no frame.
    static bool addTab(QMainWindow* host, QMainWindow* window);

    // The windows of the frame in the order of their tabs; none while a lone window's tab bar is hidden.
    static QList<QMainWindow*> tabs(QWidget* window);
    static bool sameGroup(QWidget* a, QWidget* b);
    static void showTabBar(QWidget* window, bool isShown = true); // several tabs always show theirs

    // All windows in frames, the last used first, and those behind them in the same frame after it.
    static QList<QMainWindow*> ordered();
    static QMainWindow* key();  // has the keyboard; null while another program has it
    static QMainWindow* main(); // the one that commands are for

    static void activate(QWidget* window); // brings it to the front, out of the task bar if need be
    static bool restore(QWidget* window);  // out of the task bar; false when it was not there
    static bool isMinimized(QWidget* window);
    // Whether the desktop alone decides where windows stand, and which is above which.
    static bool isPlacedByDesktop();
    static void setStayInFront(QWidget* window, bool stay); // any window, in a frame or not
    static bool staysInFront(QWidget* window);
    static bool anyStaysInFront(); // of those that ask nothing

    // A window's title as the user reads it, and such a text as a title whose end shows unsaved changes.
    static QString plainTitle(const QWidget* window);
    static QString titleOf(QString plainTitle);

    static WindowFrame* of(const QWidget* window);
    QMainWindow* currentWindow() const;
    QTabBar* tabBar() const { return m_tabBar; }

  protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    WindowFrame();
    ~WindowFrame() override;

    void insert(QMainWindow* window, int index);
    void remove(QObject* window);
    void showCurrent();
    void updateTabBar();
    void placeTabBar();
    void updateTitle();
    void noteUse();
    QMainWindow* windowAt(int index) const;

    QTabBar* m_tabBar;
    QStackedWidget* m_pages;
    bool m_showsLoneTab = false;
};

} // namespace lorimel
