#pragma once

#include <span>

#include "app/VQPreferencesDialogController.h"
#include "commands/TableSettings.h"

class QCheckBox;

namespace lorimel {

// A setting that is on or off, with its check box.
struct Switch {
    const char* heading; // above the first one of a group
    const char* title;
    const TableSetting<bool>* setting;
    int preprocessFlag = 0; // without a setting of its own
};

struct SwitchPanelTexts {
    const char *identifier, *label, *symbol;
};

class SwitchPanel : public VQPreferencesViewController {
    Q_OBJECT

  public:
    SwitchPanel(const SwitchPanelTexts& texts, std::span<const Switch> switches);

    QString identifier() const override { return QString::fromLatin1(m_texts.identifier); }
    QString toolbarItemLabel() const override { return QString::fromLatin1(m_texts.label); }
    QIcon toolbarItemImage() const override;
    bool commitEditing() override;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    void loadSettings();

    const SwitchPanelTexts& m_texts;
    const std::span<const Switch> m_switches;
    QList<QCheckBox*> m_boxes;
};

// The preferences of the program, in one window for all tables.
class VQTagLibTablePreferences {
  public:
    static void show();
    static void close();
    static void setStayInFront(bool stay);
};

} // namespace lorimel
