/*
 * Offers a find bar through the FindBar interface and passes nearly every call on to the view that
 * does the work. Calls that go through findBarView make the bar if there is none yet, so a
 * delegate has to be set before them.
 */
#pragma once

#include <QBoxLayout>
#include <QPointer>

#include "appkit/PanelContainerView.h"
#include "view/VQTopBarTextFinderView.h"

namespace lorimel {

// The place for the find bar at the top of a layout. The bar is made when it is first wanted, and keeps its
// texts while it is hidden.
class VQTopBarTextFinderController final : public QObject, public FindBar {
    Q_OBJECT

  public:
    explicit VQTopBarTextFinderController(QBoxLayout& container, QObject* parent = nullptr);

    void setDelegate(VQTopBarTextFinderDelegate& delegate) override { m_delegate = &delegate; }

    void showFindInterface() override { show(false); }
    void showReplaceInterface() override { show(true); }
    // Comes back in the mode the bar had last; a new bar starts without the replace row.
    void showInterface() override { show(findBarView()->replace()); }
    void hideTextFinderPanel() override;
    bool textFinderPanelVisible() const override;
    // False for a hidden bar, even if it will come back with its replace row.
    bool showsReplaceInterface() const override {
        return textFinderPanelVisible() && m_findBarView->replace();
    }
    void makeFirstResponder() override { findBarView()->makeFirstResponder(); }
    void makeFirstResponderLastControl() override { findBarView()->makeFirstResponderLastControl(); }

    void setFindText(const QString& text) override { findBarView()->setFindText(text); }
    // Does not make the bar, so one must exist already.
    VQTextFinderOptions options() const override { return m_findBarView->options(); }
    void setFilter(bool isOn) override { findBarView()->setFilter(isOn); }
    void showMatches(const QString& count, bool areEditable) override;
    void reportWaitingTexts() override { findBarView()->reportWaitingTexts(); }

    VQTopBarTextFinderView* findBarView();

  private:
    void show(bool forReplacing);

    VQTopBarTextFinderDelegate* m_delegate = nullptr;
    // Parent widgets own both views; these pointers turn null when the views are deleted.
    QPointer<VQNSPanelContainerView> m_topBar;
    QPointer<VQTopBarTextFinderView> m_findBarView;
};

} // namespace lorimel
