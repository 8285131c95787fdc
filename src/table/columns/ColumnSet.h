#pragma once

#include <QFont>
#include <QHash>
#include <QList>
#include <QObject>

#include "columns/VQTagLibTableColumn.h"

namespace lorimel {

// The columns that a table shows, from left to right, and their widths. They are stored for the next start.
// Places count as in the table: 0 holds the row numbers.
class ColumnSet : public QObject {
    Q_OBJECT

  public:
    using Columns = QList<const VQTagLibTableColumn*>;
    using Test = bool (VQTagLibTableColumn::*)() const;

    ColumnSet(); // as it was left
    ~ColumnSet() override;

    const Columns& displayed() const { return m_displayed; } // with the row numbers
    int count() const { return int(m_displayed.size()); }
    // Null beside the table.
    const VQTagLibTableColumn* at(int place) const { return m_displayed.value(place); }
    int placeOf(const QString& identifier) const { return m_places.value(identifier, -1); } // -1: hidden
    bool isShown(const QString& identifier) const { return placeOf(identifier) > 0; }
    QStringList shown(Test test = nullptr) const; // without the row numbers

    // Each of them announces once, when something has changed. The last column in which something can be
    // found stays whatever happens.
    void setShown(const QStringList& identifiers);
    void show(const QStringList& identifiers, int at = 0); // side by side; 0: each at its usual place
    void hide(const QStringList& identifiers);
    void move(int from, int to);

    int width(const QString& identifier) const;
    void setWidth(const QString& identifier, int width); // within the limits of the column
    struct Limits {
        int least, most;
    };
    Limits limits(const VQTagLibTableColumn& column) const;

    // With larger letters all columns are wider; that of the row numbers has room for the last one.
    const QFont& font() const { return m_font; }
    void setFont(const QFont& font);
    void setRowCount(int rows);

  Q_SIGNALS:
    void changed(const QStringList& before); // those that were shown
    void widthChanged(const QString& identifier);

  private:
    void display(const QStringList& identifiers);
    void store() const;
    int scaled(double width) const;

    Columns m_displayed;
    QHash<QString, int> m_places;
    QHash<QString, double> m_widths; // in the usual font
    QFont m_font;
    double m_digitWidth = 0, m_scale = 1;
    int m_digitsOfRows = 1;
};

} // namespace lorimel
