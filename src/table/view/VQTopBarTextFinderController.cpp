/*
 * Makes the find bar on demand and shows or hides it in a panel container at the top of a layout.
 * Showing it sets the mode first, then lets the bar tell its delegate everything, and only then
 * makes it visible.
 */
#include "view/VQTopBarTextFinderController.h"

namespace lorimel {

VQTopBarTextFinderController::VQTopBarTextFinderController(QBoxLayout& container, QObject* parent)
    : QObject(parent), m_topBar(new VQNSPanelContainerView(container.parentWidget())) {
    m_topBar->hide();
    container.insertWidget(0, m_topBar);
}

VQTopBarTextFinderView* VQTopBarTextFinderController::findBarView() {
    // setDelegate must have been called by now, as the bar keeps a reference to the delegate.
    if (!m_findBarView) m_findBarView = new VQTopBarTextFinderView(*m_delegate, m_topBar);
    return m_findBarView;
}

void VQTopBarTextFinderController::show(bool forReplacing) {
    findBarView()->setReplace(forReplacing);
    findBarView()->postInitialNotifications();
    m_topBar->setCurrentPanel(m_findBarView);
    m_topBar->show();
}

void VQTopBarTextFinderController::showMatches(const QString& count, bool areEditable) {
    findBarView()->setRightLabelText(count);
    findBarView()->setEditableOccurrencesFound(areEditable);
}

void VQTopBarTextFinderController::hideTextFinderPanel() {
    m_topBar->hide();
}

bool VQTopBarTextFinderController::textFinderPanelVisible() const {
    // isHidden, unlike isVisible, ignores whether the window itself is shown.
    return m_findBarView && !m_topBar->isHidden() && m_topBar->currentPanel() == m_findBarView;
}

} // namespace lorimel
