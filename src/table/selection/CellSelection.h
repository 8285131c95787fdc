#pragma once

namespace lorimel {

// Column 0 holds the row numbers; the others hold fields.
struct Cell {
    int row = -1, column = -1;

    bool isValid() const { return row >= 0 && column >= 0; }
    bool operator==(const Cell&) const = default;
};

// A rectangle with its ends included, or none.
struct CellRange {
    int firstColumn = -1, firstRow = -1, lastColumn = -1, lastRow = -1;

    bool isValid() const { return firstColumn >= 0 && firstRow >= 0 && lastColumn >= 0 && lastRow >= 0; }
    int rowCount() const { return lastRow - firstRow + 1; }
    int columnCount() const { return lastColumn - firstColumn + 1; }
    bool isSingle() const { return firstRow == lastRow && firstColumn == lastColumn; }
    bool containsRow(int row) const { return isValid() && row >= firstRow && row <= lastRow; }
    bool containsColumn(int column) const {
        return isValid() && column >= firstColumn && column <= lastColumn;
    }
    bool contains(Cell cell) const { return containsRow(cell.row) && containsColumn(cell.column); }
    bool operator==(const CellRange&) const = default;
};

// What is selected in a table of some size: a rectangle, and apart from it the current cell, which is the
// selection when there is no rectangle. Cells outside the table are moved into it.
class CellSelection {
  public:
    enum Mode {
        Alone,  // a click on the current cell leaves the rectangle around it
        Extend, // one side of it moves to the cell
        Within, // the rectangle stays when the cell lies in it
    };

    CellRange range() const; // the current cell when nothing else is selected
    Cell current() const { return m_current; }
    bool isEmpty() const { return !range().isValid(); }
    bool isSingle() const { return !isEmpty() && range().isSingle(); }
    bool isAll() const { return hasCells() && m_range == CellRange{1, 0, m_columns - 1, m_rows - 1}; }

    void setSize(int rows, int columns);
    void select(Cell cell, Mode mode = Alone); // of a row number: the whole row
    void select(CellRange range, Cell current);
    void deselect(); // all but the current cell
    void clear();

    bool operator==(const CellSelection&) const = default;

  private:
    bool hasCells() const { return m_rows > 0 && m_columns > 1; }

    int m_rows = 0, m_columns = 0;
    CellRange m_range;
    Cell m_current;
};

} // namespace lorimel
