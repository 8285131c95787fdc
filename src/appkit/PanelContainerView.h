#pragma once

#include <QPointer>
#include <QWidget>

// Shows one panel at a time, as wide as itself and as high as the panel.
class VQNSPanelContainerView : public QWidget {
    Q_OBJECT

  public:
    explicit VQNSPanelContainerView(QWidget* parent = nullptr);

    QWidget* currentPanel() const { return m_panel; }
    void setCurrentPanel(QWidget* panel); // the one before is only taken out

  private:
    QPointer<QWidget> m_panel;
};
