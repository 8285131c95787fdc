#pragma once

#include <QBasicTimer>
#include <QObject>
#include <QPoint>

#include "selection/CellSelection.h"

class QTableView;

namespace lorimel {

// The mouse draws a selection, from the cell where its button went down. Outside the view the rows go on
// moving under a mouse that stands still.
class SelectionDrag : public QObject {
    Q_OBJECT

  public:
    explicit SelectionDrag(QTableView& view) : m_view(view) {}

    void begin(Cell cell); // none: the button went down beside the cells
    void moveTo(const QPoint& position);
    void end();

  Q_SIGNALS:
    void reached(Cell cell, bool isFromRowNumbers);

  private:
    void timerEvent(QTimerEvent* event) override;
    void reach(const QPoint& position);

    QTableView& m_view;
    Cell m_start, m_reached;
    QPoint m_position;
    QBasicTimer m_scrolling;
};

} // namespace lorimel
