#pragma once

#include <QToolBar>

class QToolButton;

namespace lorimel {

class VQTagLibTableWindowController;

// The commands at hand above a table. They are for this table, whatever window has the keyboard.
class VQTagLibTableWindowToolbar : public QToolBar {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindowToolbar(VQTagLibTableWindowController& controller);

    // Finds out which commands are possible now; while something is asked on the window all stay as they are.
    void validateVisibleItems();

    QToolButton* helpButton() const;

  protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    void validateSoon();
    void followSettings();
    void showItems();

    VQTagLibTableWindowController& m_controller;
    QList<QAction*> m_commands; // Help is the last one
};

} // namespace lorimel
