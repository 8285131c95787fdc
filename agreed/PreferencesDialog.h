#pragma once

#include "app/VQPreferencesDialogController.h"

namespace lorimel {

// A panel that wants more of its dialog than a button. What it does not override is as with any other panel.
class PreferencesPanel : public VQPreferencesViewController {
  public:
    virtual QString titleLabel() const { return toolbarItemLabel(); } // of the window
    virtual QString toolbarItemTooltip() const { return {}; }
    virtual QIcon toolbarItemHighlightedImage() const { return {}; } // while the panel is shown
    virtual QWidget* initialKeyView() const { return nullptr; }

    virtual bool hasResizableWidth() const { return false; }
    virtual bool hasResizableHeight() const { return false; }

    // What "Help" opens: the links of a keyword, or else whatever the panel does itself. Without both it is
    // the support page.
    virtual std::string getAppInfoNetworkMenuKeyword() const { return {}; }
    virtual bool handleHelpCommand(QWidget*) { return false; }
};

struct PreferencesDialogOptions {
    int defaultIndex = 0; // of the panel that is shown first; with one that does not exist it is the first
    bool hasHelpButton = false;
    QString helpButtonCaption = QStringLiteral("Help");
    QIcon helpButtonImage = {}; // else that of the program
    int helpButtonRightOffset = 8;
};

// The preferences of any panels; a null pointer among them is a flexible space. After each change of the
// panel it posts the notification "VQPreferencesDialogKey_DialogDidChange".
class PreferencesDialog : public VQPreferencesDialogController {
  public:
    explicit PreferencesDialog(const QList<VQPreferencesViewController*>& panels,
                               const PreferencesDialogOptions& options = {});

    void addViewController(VQPreferencesViewController* panel);
    VQPreferencesViewController* viewControllerForIdentifier(const QString& identifier) const;
    VQPreferencesViewController* firstViewController() const { return panels().value(0); }

    QToolButton* helpButton() const { return m_helpButton; } // may be null

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void changeEvent(QEvent* event) override;

  private:
    void dressButton(int index);
    void addHelpButton(const PreferencesDialogOptions& options);
    void openHelp();
    std::string helpKeyword() const; // of the shown panel; may be empty
    PreferencesPanel* panel() const { return dynamic_cast<PreferencesPanel*>(selectedPanel()); }
    void welcomePanel();
    void fitToPanel();
    void storeSize();

    VQPreferencesViewController* m_resized = nullptr; // and not stored yet
    QToolButton* m_helpButton = nullptr;
    int m_helpButtonRightOffset = 0;
};

} // namespace lorimel
