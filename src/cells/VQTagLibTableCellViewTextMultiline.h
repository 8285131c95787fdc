#pragma once

#include <QPlainTextEdit>

#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

// For long texts: a value of several lines is edited in a window of its own, whatever begins the edit.
class VQTagLibTableCellViewTextMultiline : public VQTagLibTableCellViewText {
  public:
    std::unique_ptr<lorimel::CellEdit> edit(const lorimel::Cells& cells,
                                            const lorimel::EditStart& start) const override;

  protected:
    std::unique_ptr<lorimel::CellEdit> editByButton(const lorimel::Cells& cells) const override;
};

class VQTagLibTableCellViewTextMultilinePopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    using VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController;

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    QString editedText() const;

    QPointer<QPlainTextEdit> textView;
};
