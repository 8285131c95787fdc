#pragma once

#include <QPointer>

#include "cells/VQTagLibTableCellView.h"
#include "windows/Popover.h"

// Edits the value of one cell in a popover. A controller serves one appearance: the cell makes it and shows
// it, and when the popover has closed, however that came about, it applies its result once.
class VQTagLibTableCellViewPopoverController : public QObject {
    Q_OBJECT

  public:
    explicit VQTagLibTableCellViewPopoverController(VQTagLibTableCellView& cellView);
    ~VQTagLibTableCellViewPopoverController() override;

    VQTagLibTableCellView* cellView() const { return m_cellView; } // null once nothing is to be applied
    const VQTagLibRecordPtr& representedObject() const { return m_record; }
    QString popoverTitle() const; // "Comment: Artist - Title"

    bool show(QWidget* view, const QRect& anchor);
    bool isShown() const { return m_popover && m_popover->isShown(); }
    void dismiss();
    void cleanup(); // closes without applying anything

  protected:
    virtual QWidget* makeView() = 0; // the content of the popover, which takes it over
    virtual void popoverDidShow() {}
    virtual void popoverDidClose() {} // the result goes into the cell here

  private:
    void closed();

    QPointer<VQTagLibTableCellView> m_cellView;
    VQTagLibRecordPtr m_record;
    QPointer<Popover> m_popover;
};
