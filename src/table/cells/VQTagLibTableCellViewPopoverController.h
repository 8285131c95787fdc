#pragma once

#include <QPointer>
#include <QPushButton>
#include <memory>

#include "cells/CellEdit.h"
#include "windows/Popover.h"

namespace lorimel {

class VQKeyboardNavigator;

// An edit in a popover. A subclass makes the content and writes the result in `commit`: it comes once, with
// Return when a button of the content called `dismiss`, and with another reason when the popover was closed
// in any other way.
//
//   std::unique_ptr<CellEdit> Cell::editByButton(const Cells& cells) {
//       return std::make_unique<CommentPopover>(table(), objectValue(), cells);
//   }
class VQTagLibTableCellViewPopoverController : public CellEdit {
    Q_OBJECT

  public:
    VQTagLibTableCellViewPopoverController(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells);
    ~VQTagLibTableCellViewPopoverController() override;

    bool open(QWidget* view, const QRect& cell) override;
    void place(const QRect& cell) override;
    QWidget* keyboard() const override;

  protected:
    virtual QWidget* makeView() = 0; // the content, which the popover takes over
    virtual void popoverDidShow() {} // the content has the keyboard
    void dismiss();
    // Dismisses, as Return does when these keys are held.
    QPushButton* makeDoneButton(Qt::KeyboardModifiers heldKeys = {});
    // For `popoverDidShow`: the arrows move among them.
    void moveWithArrows(const QList<QAbstractButton*>& choices, const QList<QPushButton*>& buttons);
    void close() override;
    bool eventFilter(QObject* popover, QEvent* event) override;

    QString popoverTitle() const; // "Comment: Artist - Title"
    Popover* popover() const { return m_popover; }

  private:
    QPointer<Popover> m_popover;
    std::unique_ptr<VQKeyboardNavigator> m_keys;
};

} // namespace lorimel
