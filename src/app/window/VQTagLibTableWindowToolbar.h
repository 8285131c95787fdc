#pragma once

#include <QToolBar>
#include <string_view>

class VQTagLibTableWindow;

struct VQToolbarSegment {
    std::string_view group;
    const char* action;
    const char* label;
    const char* symbol;
    const char* tip = nullptr; // of a command that no menu item has
};

// The commands at hand above a table. They are for this table, whatever window has the keyboard.
class VQTagLibTableWindowToolbar : public QToolBar {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindowToolbar(VQTagLibTableWindow& window);

    // Finds out which commands are possible now; while something is asked on the window all stay as they are.
    void validateVisibleItems();

  protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    void validateSoon();
    QAction* makeCommand(const VQToolbarSegment& segment, const QAction* command);

    VQTagLibTableWindow& m_window;
    QList<QAction*> m_commands;
};
