#pragma once

#include <QBoxLayout>
#include <QPointer>

#include "appkit/PanelContainerView.h"
#include "find/VQTopBarTextFinderView.h"

namespace lorimel {

// The place for the find bar at the top of a layout. The bar is made when it is first wanted, and keeps its
// texts while it is hidden.
class VQTopBarTextFinderController {
  public:
    VQTopBarTextFinderController(QBoxLayout& container, VQTopBarTextFinderDelegate& delegate);

    void showFindInterface() { show(false); }
    void showReplaceInterface() { show(true); }
    void showInterface() { show(findBarView()->replace()); } // as it was last
    void hideTextFinderPanel();
    bool textFinderPanelVisible() const;

    VQTopBarTextFinderView* findBarView();

  private:
    void show(bool forReplacing);

    VQTopBarTextFinderDelegate& m_delegate;
    QPointer<VQNSPanelContainerView> m_topBar;
    QPointer<VQTopBarTextFinderView> m_findBarView;
};

} // namespace lorimel
