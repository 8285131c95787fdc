/*
 * A cell whose menus offer to compose a value, and the popover that does it. The cell weighs the
 * genres first and hands the weights over, so the popover never reads the selected records for
 * them itself.
 */
#pragma once

#include <QLabel>
#include <QPushButton>

#include "cells/GenreWeights.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

namespace lorimel {

// Its menus compose one value of the genres in the selected cells.
class VQTagLibTableCellViewTextGenre : public VQTagLibTableCellViewText {
  protected:
    QList<CellAction> accessoryButtonMenuContextMenuSpecialItemsTop() const override;

  private:
    std::unique_ptr<CellEdit> composeContent(const Cells& cells) const;
};

class VQTagLibTableCellViewTextGenrePopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    // The weights must yield at least one genre, since `popoverDidShow` gives the focus to the
    // first button.
    VQTagLibTableCellViewTextGenrePopoverController(Table& table, const VQTagLibRecordPtr& shown,
                                                    const Cells& cells, GenreWeights weights);

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    QString composeResult() const;
    void showResult();

    // Declared before `m_genres`, which the constructor makes from it.
    GenreWeights m_weights;
    std::vector<std::string> m_genres;
    // In the order of `m_genres`, so one index serves both.
    QList<QAbstractButton*> m_buttons; // those of the view, one for each genre
    QPushButton* m_doneButton = nullptr;
    QPointer<QLabel> popoverExampleLabel;
};

} // namespace lorimel
