/*
 * Declares the main window around one table, which gives access to its parts and reports closing
 * and activation to its controller.
 */
#pragma once

#include <QMainWindow>

namespace lorimel {

class VQTagLibTableView;
class VQTagLibTableWindowController;
class VQTagLibTableWindowStatusbar;

// The page of one table: menus, toolbar, table and status bar.
class VQTagLibTableWindow : public QMainWindow {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindow(VQTagLibTableWindowController& controller);

    VQTagLibTableWindowController& controller() const { return m_controller; }
    VQTagLibTableView* tableView() const { return m_tableView; }
    VQTagLibTableWindowStatusbar* statusbar() const { return m_statusbar; }

  protected:
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void updateCaption();

    // Stays valid as long as the window, being a child of it.
    VQTagLibTableWindowController& m_controller;
    // Must stay declared before the status bar, whose initializer already uses the table view.
    VQTagLibTableView* m_tableView;
    VQTagLibTableWindowStatusbar* m_statusbar;
};

} // namespace lorimel
