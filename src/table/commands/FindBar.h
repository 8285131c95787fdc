#pragma once

#include <QString>

#include "find/TextMatcher.h"

class QWidget;

namespace lorimel {

// What the user does in the find bar.
class VQTopBarTextFinderDelegate {
  public:
    virtual ~VQTopBarTextFinderDelegate() = default;

    virtual void topBarTextFinderOnOptions(const VQTextFinderOptions& options,
                                           const VQTextFinderOptions& oldOptions) = 0;
    virtual void topBarTextFinderOnReplaceCheckbox(bool isOn) = 0;
    virtual void topBarTextFinderOnTyping() = 0; // of a text to find, which is told a moment later
    // The sender is the field in which the text was typed; null when the bar is shown.
    virtual void topBarTextFinderOnFindText(const QString& text, QWidget* sender) = 0;
    virtual void topBarTextFinderOnReplaceText(const QString& text, QWidget* sender) = 0;
    virtual void topBarTextFinderOnNextButton() = 0;
    virtual void topBarTextFinderOnPrevButton() = 0;
    virtual void topBarTextFinderOnDoneButton() = 0;
    virtual void topBarTextFinderOnReplaceButton() = 0;
    virtual void topBarTextFinderOnReplaceAllButton() = 0;
    virtual void topBarTextFinderOnMovingFocusOut() = 0; // by a key that leads into the table
    virtual void topBarTextFinderOnLeftField() = 0;
};

// The find bar, as commands see it. Nothing that is set here is told to the delegate, but whoever shows the
// bar hears of its texts and options.
class FindBar {
  public:
    virtual ~FindBar() = default;

    virtual void setDelegate(VQTopBarTextFinderDelegate& delegate) = 0; // before all else

    virtual void showFindInterface() = 0;
    virtual void showReplaceInterface() = 0;
    virtual void showInterface() = 0; // as it was last
    virtual void hideTextFinderPanel() = 0;
    virtual bool textFinderPanelVisible() const = 0;
    virtual bool showsReplaceInterface() const = 0;
    virtual void makeFirstResponder() = 0;
    virtual void makeFirstResponderLastControl() = 0;

    virtual void setFindText(const QString& text) = 0;
    virtual VQTextFinderOptions options() const = 0;
    virtual void setFilter(bool isOn) = 0;
    virtual void showMatches(const QString& count, bool areEditable) = 0;
    virtual void reportWaitingTexts() = 0; // what was typed is told now
};

} // namespace lorimel
