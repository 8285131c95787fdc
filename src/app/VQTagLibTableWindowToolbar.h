#pragma once

#include <QToolBar>

class QToolButton;

namespace lorimel {

class VQTagLibTableWindow;

// The commands at hand above a table. They are for this table, whatever window has the keyboard.
class VQTagLibTableWindowToolbar : public QToolBar {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindowToolbar(VQTagLibTableWindow& window);

    // Finds out which commands are possible now; while something is asked on the window all stay as they are.
    void validateVisibleItems();

    QToolButton* helpButton() const;

  protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    void validateSoon();

    VQTagLibTableWindow& m_window;
    QList<QAction*> m_commands;
};

} // namespace lorimel
