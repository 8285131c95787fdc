#pragma once

#include <QLabel>

#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

namespace lorimel {

// The button makes file names of tags.
class VQTagLibTableCellViewTextFile : public VQTagLibTableCellViewText {
  protected:
    bool hasError() const override;
    std::unique_ptr<CellEdit> editByButton(const Cells& cells) const override;
};

class VQTagLibTableCellViewTextFilePopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    using VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController;

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    unsigned currentComposeFlags() const;
    void updateExampleField();

    QList<QAbstractButton*> m_checkBoxes; // those of the view, in the order of their table
    QPushButton* m_doneButton = nullptr;
    QPointer<QLabel> exampleField;
};

} // namespace lorimel
