/*
 * Declares the edit that lays a one-line editor over its cell; the editor exists only from `open`
 * to `close`.
 */
#pragma once

#include <QPointer>

#include "cells/CellEdit.h"
#include "cells/VQTagLibTableCellEditor.h"
#include "columns/VQTagLibTableColumn.h"

namespace lorimel {

// A line of text in the place of the cell's own.
class LineEdit : public CellEdit {
    Q_OBJECT

  public:
    LineEdit(Table& table, const VQTagLibTableColumn& column, const VQTagLibRecordPtr& shown,
             const Cells& cells, const QString& typed);
    ~LineEdit() override;

    bool open(QWidget* view, const QRect& cell) override;
    void place(const QRect& cell) override;
    bool coversCell() const override { return true; }
    // Null before `open` and after `close`.
    QWidget* keyboard() const override { return m_editor; }
    VQTagLibTableCellEditor* editor() const { return m_editor; }

  protected:
    bool commit(VQEditEnd reason) override;
    void close() override;

  private:
    void selectFirstMatch();

    // Not a copy: the column must outlive the edit.
    const VQTagLibTableColumn& m_column;
    QString m_typed;
    // The view is its parent and may delete it first, which this pointer notices.
    QPointer<VQTagLibTableCellEditor> m_editor;
};

} // namespace lorimel
