#pragma once

#include "cells/VQTagLibTableCellViewPopoverController.h"

class QLayout;
class QPushButton;

namespace lorimel {

// The whole artwork of a song, and what can be done with it.
class VQTagLibTableCellViewArtworkPopoverController : public VQTagLibTableCellViewPopoverController {
    Q_OBJECT

  public:
    using VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController;

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    enum Button { None, Done, Replace, Save, Delete };
    QLayout* makeButtons();
    void press(Button button);

    Button m_buttonPressed = None;
    QList<QPushButton*> m_buttons;
};

} // namespace lorimel
