#pragma once

#include <QRect>
#include <QWidget>

#include "commands/Table.h"

namespace lorimel {

// How an edit ended. Return changes all cells that are selected in its column.
enum class VQEditEnd { Return, Tab, Backtab, Escape, FocusLost, Program };

// What happens in a cell between a double click and Return: a line of text or a popover. The table view holds
// the one that is open. It lives on when its cell scrolls away or is sorted elsewhere, and goes without a
// commit when its song leaves the table.
class CellEdit : public QObject {
    Q_OBJECT

  public:
    // Of the cell that is shown, and of all that are selected in its column.
    CellEdit(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells);

    // For the table view. False: there is nothing to see, and the edit never began.
    virtual bool open(QWidget* view, const QRect& cell) = 0;
    virtual void place(const QRect& cell) = 0;           // where it stands now, perhaps outside the view
    virtual bool coversCell() const { return false; }    // else it has a window of its own
    virtual QWidget* keyboard() const = 0;               // what is typed into
    void beginWithComposition() { m_isComposed = true; } // of an input method, which has written nothing yet

    void end(VQEditEnd reason); // the first call counts

  Q_SIGNALS:
    void ended(VQEditEnd reason, bool isCommitted);

  protected:
    // Not after Escape. False: the value was refused, and a report said why.
    virtual bool commit(VQEditEnd reason) = 0;
    virtual void close() = 0;

    // For `commit`: gives the shown cell the text, and after Return the others, too. Without a text nothing
    // was typed: the cell keeps what it has, and only a value goes to the others.
    bool commitText(const std::optional<QString>& text, VQEditEnd reason);

    bool isComposed() const { return m_isComposed; }
    Table& table() const { return m_table; }
    const VQTagLibRecordPtr& shown() const { return m_shown; }
    const Cells& cells() const { return m_cells; }
    Field field() const { return m_cells.fields.first(); }

  private:
    Table& m_table;
    VQTagLibRecordPtr m_shown;
    Cells m_cells;
    bool m_hasEnded = false, m_isComposed = false;
};

} // namespace lorimel
