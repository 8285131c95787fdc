#pragma once

#include "appkit/TextFields.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

namespace lorimel {

// For long texts: a value of several lines is edited in a window of its own, whatever begins the edit.
class VQTagLibTableCellViewTextMultiline : public VQTagLibTableCellViewText {
  public:
    std::unique_ptr<CellEdit> edit(const Cells& cells, const EditStart& start) const override;

  protected:
    std::unique_ptr<CellEdit> editByButton(const Cells& cells) const override;
};

class VQTagLibTableCellViewTextMultilinePopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    VQTagLibTableCellViewTextMultilinePopoverController(Table& table, const VQTagLibRecordPtr& shown,
                                                        const Cells& cells, const QString& typed = {})
        : VQTagLibTableCellViewPopoverController(table, shown, cells), m_typed(typed.trimmed()) {}

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    QString editedText() const;

    QString m_typed; // at the beginning, where the text is safe
    QPointer<MultilineField> textView;
};

} // namespace lorimel
