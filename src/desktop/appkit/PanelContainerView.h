#pragma once

#include <QPointer>
#include <QWidget>

namespace lorimel {

// Shows one panel at a time, as wide as itself, and is as high as that panel. It owns the panels that it has
// shown and keeps them hidden.
class VQNSPanelContainerView : public QWidget {
    Q_OBJECT

  public:
    explicit VQNSPanelContainerView(QWidget* parent = nullptr);

    QWidget* currentPanel() const { return m_panel; }
    void setCurrentPanel(QWidget* panel);

  private:
    QPointer<QWidget> m_panel;
};

} // namespace lorimel
