/*
 * Swaps the one visible panel in a layout without margins, whose fixed vertical policy makes the
 * view follow the panel's height.
 */
#include "appkit/PanelContainerView.h"

#include <QVBoxLayout>

namespace lorimel {

VQNSPanelContainerView::VQNSPanelContainerView(QWidget* parent) : QWidget(parent) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void VQNSPanelContainerView::setCurrentPanel(QWidget* panel) {
    if (m_panel == panel) return;
    if (m_panel) {
        // Leaving the layout does not change the parent, so the old panel stays a child.
        layout()->removeWidget(m_panel);
        m_panel->hide();
    }
    m_panel = panel;
    if (!panel) return;
    layout()->addWidget(panel);
    panel->show();
}

} // namespace lorimel
