#pragma once

#include <QDialog>
#include <QIcon>

class QHBoxLayout;
class QToolButton;

namespace lorimel {

class VQNSPanelContainerView;

// One page of the preferences. It shows settings and stores each of them as soon as it is changed.
class VQPreferencesViewController : public QWidget {
    Q_OBJECT

  public:
    virtual QString identifier() const = 0; // the name under which the dialog remembers it
    virtual QString toolbarItemLabel() const = 0;
    virtual QIcon toolbarItemImage() const = 0;
    virtual bool commitEditing() = 0; // false: something has to be put right first
};

// A window with a button for each panel. It comes back with the panel and at the place where it was left.
// Dialogs of more than check boxes derive from it.
class VQPreferencesDialogController : public QDialog {
    Q_OBJECT

  public:
    explicit VQPreferencesDialogController(const QList<VQPreferencesViewController*>& panels);

    void showWindow();
    bool closeWindow(); // false: the panel refuses

    int indexOfSelectedController() const;
    void selectControllerAtIndex(int index);
    void goNextTab() { step(+1); }
    void goPreviousTab() { step(-1); }

  Q_SIGNALS:
    void panelChanged();

  protected:
    void addPanel(VQPreferencesViewController* panel);
    const QList<VQPreferencesViewController*>& panels() const { return m_panels; }
    VQPreferencesViewController* selectedPanel() const { return m_panels.value(indexOfSelectedController()); }
    const QList<QToolButton*>& buttons() const { return m_buttons; } // of the panels
    QHBoxLayout* buttonRow() const { return m_buttonRow; }           // with them alone

    void reject() override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

  private:
    QToolButton* makeButton(const VQPreferencesViewController& panel);
    void addShortcuts();
    void step(int by);
    void placeWhereItWasLeft();
    void storePlace() const;

    QList<VQPreferencesViewController*> m_panels;
    QList<QToolButton*> m_buttons;
    QHBoxLayout* m_buttonRow;
    VQNSPanelContainerView* m_container;
};

} // namespace lorimel
