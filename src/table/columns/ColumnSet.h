#pragma once

#include <QFont>
#include <QHash>
#include <QList>
#include <QObject>
#include <QSet>

#include "columns/VQTagLibTableColumn.h"

namespace lorimel {

// The columns that a table shows, from left to right, and their widths. They are stored for the next start.
// Places count as in the table: 0 holds the row numbers.
class ColumnSet : public QObject {
    Q_OBJECT

  public:
    using Test = bool (VQTagLibTableColumn::*)() const;

    ColumnSet(); // as it was left
    ~ColumnSet() override;

    const Columns& displayed() const { return m_displayed; } // with the row numbers
    int count() const { return int(m_displayed.size()); }
    // Null beside the table.
    const VQTagLibTableColumn* at(int place) const { return m_displayed.value(place); }
    int placeOf(const VQTagLibTableColumn& column) const { return m_places.value(&column, -1); } // -1: hidden
    bool isShown(const VQTagLibTableColumn& column) const { return placeOf(column) > 0; }
    Columns shown(Test test = nullptr) const; // without the row numbers

    // Each of them announces once, when something has changed. The last column in which something can be
    // found stays whatever happens.
    void setShown(const Columns& columns);
    void show(const Columns& columns, int at = 0); // side by side; 0: each at its usual place
    void hide(const Columns& columns);
    void move(int from, int to);

    int width(const VQTagLibTableColumn& column) const;
    void setWidth(const VQTagLibTableColumn& column, int width); // within the limits of the column
    void dragTo(const VQTagLibTableColumn& column, int width);   // the same, by the user's hand
    bool wasDragged(const VQTagLibTableColumn& column) const { return m_dragged.contains(&column); }
    struct Limits {
        int least, most;
    };
    Limits limits(const VQTagLibTableColumn& column) const;

    // With larger letters all columns are wider; that of the row numbers has room for the last one.
    const QFont& font() const { return m_font; }
    void setFont(const QFont& font);
    void setRowCount(int rows);

  Q_SIGNALS:
    void changed(const Columns& before); // those that were shown
    void widthChanged(const VQTagLibTableColumn& column);

  private:
    void display(const Columns& columns);
    void store() const;
    int scaled(double width) const;

    Columns m_displayed;
    QHash<const VQTagLibTableColumn*, int> m_places;
    QHash<const VQTagLibTableColumn*, double> m_widths; // in the usual font
    QSet<const VQTagLibTableColumn*> m_dragged;         // and not sized by anything since
    QFont m_font;
    double m_digitWidth = 0, m_scale = 1;
    int m_digitsOfRows = 1;
};

} // namespace lorimel
