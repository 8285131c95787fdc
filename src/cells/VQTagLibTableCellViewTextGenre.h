/*
 * Declares a text cell that composes one genre value for several cells, and the popover controller
 * that builds such a value from genres and their weights. The controller keeps the genres next to
 * one button for each, and composeResult() turns its state into the text.
 */
#pragma once

#include <QLabel>
#include <QPushButton>

#include "cells/GenreWeights.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"

// Its menus compose one value of the genres in the selected cells.
class VQTagLibTableCellViewTextGenre : public VQTagLibTableCellViewText {
  protected:
    QList<lorimel::CellAction> accessoryButtonMenuContextMenuSpecialItemsTop() const override;

  private:
    std::unique_ptr<lorimel::CellEdit> composeContent(const lorimel::Cells& cells) const;
};

class VQTagLibTableCellViewTextGenrePopoverController : public VQTagLibTableCellViewPopoverController {
  public:
    VQTagLibTableCellViewTextGenrePopoverController(lorimel::Table& table, const VQTagLibRecordPtr& shown,
                                                    const lorimel::Cells& cells, VQGenreWeights weights);

  protected:
    QWidget* makeView() override;
    void popoverDidShow() override;
    bool commit(VQEditEnd reason) override;

  private:
    QString composeResult() const;
    void showResult();

    VQGenreWeights m_weights;
    std::vector<std::string> m_genres;
    QList<QAbstractButton*> m_buttons; // those of the view, one for each genre
    QPushButton* m_doneButton = nullptr;
    // Turns null by itself once the label is destroyed, whereas the raw button pointers above do
    // not.
    QPointer<QLabel> popoverExampleLabel;
};
