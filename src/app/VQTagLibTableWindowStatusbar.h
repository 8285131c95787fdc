/*
 * Declares the strip below a table as one widget with two text fields and a link. The bar takes
 * the row counts through a single call and reads the table through a const reference, while other
 * code reaches the three parts through plain getters.
 */
#pragma once

#include <QWidget>

#include "commands/Table.h"

namespace lorimel {

class VQTagLibTableWindowStatusbarField;
class VQTagLibTableWindowStatusbarTextFieldLink;

// The bar under a table: what happened last, and how many rows there are or, in their place, a link.
class VQTagLibTableWindowStatusbar : public QWidget {
    Q_OBJECT

  public:
    VQTagLibTableWindowStatusbar(const Table& table, QWidget* parent);

    void updateRowCountText(int all, int arranged, bool hasModified, int hiddenModified = 0);
    // Switching the hints calls this on the bar of each window, because that setting is shared by
    // all of them.
    void updateLink();

    VQTagLibTableWindowStatusbarField* leftField() const { return m_leftField; }
    VQTagLibTableWindowStatusbarField* rightField() const { return m_rightField; }
    VQTagLibTableWindowStatusbarTextFieldLink* linkField() const { return m_linkField; }

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

  private:
    bool mayShowMessageOfPriority(int priority) const;
    void showReport(const Report& report);

    VQTagLibTableWindowStatusbarField* m_leftField;
    VQTagLibTableWindowStatusbarField* m_rightField;
    VQTagLibTableWindowStatusbarTextFieldLink* m_linkField;
};

} // namespace lorimel
