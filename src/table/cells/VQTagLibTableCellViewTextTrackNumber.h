/*
 * Declares the text cell that numbers tracks and the popover controller that goes with it, which
 * holds its inputs through QPointers, so a deleted widget reads as null.
 */
#pragma once

#include <QCheckBox>
#include <QSpinBox>

#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

namespace lorimel {

// The button gives the selected rows numbers in a row.
class VQTagLibTableCellViewTextTrackNumber : public VQTagLibTableCellViewText {
  protected:
    CellAction loadTagsFromPathMenuItem() const override;
    std::unique_ptr<CellEdit> editByButton(const Cells& cells) const override;
};

class VQTagLibTableCellViewTextTrackNumberPopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    using VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController;

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    void loadSettings();
    void saveSettings() const;
    // Counts the start number itself: starting at 5 with 3 records gives 5 + 3 - 1 = 7. The spin
    // box must exist by then.
    int lastNumber() const {
        return textFieldStartWithTrackNumber->value() + int(cells().records.size()) - 1;
    }

    QPointer<QSpinBox> textFieldStartWithTrackNumber, textFieldUpdateTracksTotal;
    QPointer<QCheckBox> checkBoxUpdateTracksTotal, checkBoxRandomize;
};

} // namespace lorimel
