/*
 * Plays the find bar's part by calling the delegate directly: first the options, then the text to
 * find, then the replacement. Showing, hiding and focusing do nothing, while the panel counts as
 * visible with its replace part. The delegate must be set before the first search.
 */
#pragma once

#include "commands/FindBar.h"

namespace lorimel {

// The find bar without a window.
class QuietBar final : public FindBar {
  public:
    void find(const QString& text, bool filters) {
        const VQTextFinderOptions before = m_options;
        m_text = text;
        m_options.filterEnabled = filters;
        // Gets the new options and the copy from before the change; text() and options() already
        // answer with the new values during these calls.
        m_delegate->topBarTextFinderOnOptions(m_options, before);
        m_delegate->topBarTextFinderOnFindText(text, nullptr);
        m_delegate->topBarTextFinderOnReplaceText(QStringLiteral("left"), nullptr);
    }
    const QString& text() const { return m_text; }
    void setDelegate(VQTopBarTextFinderDelegate& delegate) override { m_delegate = &delegate; }
    void showFindInterface() override {}
    void showReplaceInterface() override {}
    void showInterface() override {}
    void hideTextFinderPanel() override {}
    bool textFinderPanelVisible() const override { return true; }
    bool showsReplaceInterface() const override { return true; }
    void makeFirstResponder() override {}
    void makeFirstResponderLastControl() override {}
    void setFindText(const QString&) override {}
    VQTextFinderOptions options() const override { return m_options; }
    // Tells the delegate nothing; the next find() sets the filter anew and passes this value on as
    // the earlier one.
    void setFilter(bool isOn) override { m_options.filterEnabled = isOn; }
    void showMatches(const QString&, bool) override {}
    void reportWaitingTexts() override {}

  private:
    VQTopBarTextFinderDelegate* m_delegate = nullptr;
    VQTextFinderOptions m_options = VQTextFinderOptionsLoad();
    QString m_text;
};

} // namespace lorimel
