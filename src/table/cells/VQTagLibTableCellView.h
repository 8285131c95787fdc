#pragma once

#include <QPainter>
#include <QRect>
#include <memory>

#include "cells/CellColors.h"
#include "cells/CellEdit.h"
#include "columns/VQTagLibTableColumn.h"

class QMimeData;

namespace lorimel {

class VQTagLibTableArtworkCache;

// How a cell stands in its table when it is painted.
struct CellState {
    // On which it borders the outside of the selection.
    enum Edge { Bottom = 1, Top = 2, Right = 4, Left = 8 };

    const CellColors& colors;
    VQTagLibTableArtworkCache& thumbnails;
    bool isSelected = false, isCurrent = false;
    bool isEdited = false;     // something lies over its text
    bool isDropTarget = false; // of what is being dragged above it
    int edges = 0;
};

// What began an edit.
struct EditStart {
    QString typed = {};    // the beginning of the new text, or a blank
    bool byButton = false; // the one in the cell, or what stands for it
};

// What a menu offers for a cell. `run` may open an edit; the cells are those selected in its column. Without
// a title it separates.
struct CellAction {
    QString title = {};
    std::function<std::unique_ptr<CellEdit>(const Cells& cells)> run = {};
    QList<CellAction> submenu = {};
    bool isEnabled = true, isChecked = false;
};

// One cell that is on the screen. It shows a field of a record and paints itself when the table asks; it
// knows neither its place nor the view. One of a pool, it shows other fields later.
class VQTagLibTableCellView {
  public:
    static std::unique_ptr<VQTagLibTableCellView> make(const VQTagLibTableColumn& column);
    virtual ~VQTagLibTableCellView() = default;

    void show(Table& table, const VQTagLibTableColumn& column, const VQTagLibRecordPtr& record, int row);
    void release() { m_record.reset(); }
    virtual void refresh(); // the values of the record may be others
    virtual void paint(QPainter& painter, const QRect& rect, const CellState& state);

    virtual QString tip() const { return {}; } // what the cell has no room for

    const VQTagLibTableColumn& tableColumn() const { return *m_column; }
    const QString& identifier() const { return m_column->identifier(); }
    const VQTagLibRecordPtr& objectValue() const { return m_record; }
    bool readOnly() const { return m_readOnly; }
    bool modified() const { return m_modified; }

    // Null when there is nothing to edit. A cell that is read-only is not asked.
    virtual std::unique_ptr<CellEdit> edit(const Cells& cells, const EditStart& start) const;
    // Reports why the cell takes no value: "Cannot edit Title."
    void showCannotEditMessage(const QString& verb, const QString& message = {}) const;

    // The button at the right end of the current cell opens this menu, or else an edit.
    virtual bool hasButton() const { return false; }
    static QRect buttonRect(const QRect& cell);
    virtual QList<CellAction> buttonMenu() const { return {}; }

    // What is dropped on the cell itself, not on the table.
    virtual bool takesDrop(const QMimeData&) const { return false; }
    virtual void drop(const QMimeData&, const Cells&) const {}

    // In the context menu of the table.
    virtual QList<CellAction> contextMenuSpecialItemsTop() const { return {}; }
    virtual QList<CellAction> contextMenuSpecialItemsBottom() const { return {}; }

  protected:
    Table& table() const { return *m_table; }
    const VQTagLibTableColumn& column() const { return *m_column; }
    int row() const { return m_row; }
    // Reports why something cannot be done with the cell; without a message since it is read-only.
    void showRefusal(const QString& title, const QString& message = {}) const;
    void paintBackground(QPainter& painter, const QRect& rect, const CellState& state) const;

  private:
    Table* m_table = nullptr;
    const VQTagLibTableColumn* m_column = nullptr;
    VQTagLibRecordPtr m_record;
    int m_row = -1;
    bool m_readOnly = false, m_modified = false;
};

} // namespace lorimel
