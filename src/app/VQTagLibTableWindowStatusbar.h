#pragma once

#include <QWidget>

#include "commands/Table.h"

class VQTagLibTableWindowStatusbarField;

// The bar under a table: what happened last, and how many rows there are.
class VQTagLibTableWindowStatusbar : public QWidget {
    Q_OBJECT

  public:
    VQTagLibTableWindowStatusbar(const lorimel::Table& table, QWidget* parent);

    void updateRowCountText(int all, int arranged, bool hasModified);

    VQTagLibTableWindowStatusbarField* leftField() const { return m_leftField; }
    VQTagLibTableWindowStatusbarField* rightField() const { return m_rightField; }

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    bool mayShowMessageOfPriority(int priority) const;
    void showReport(const lorimel::Report& report);

    VQTagLibTableWindowStatusbarField* m_leftField;
    VQTagLibTableWindowStatusbarField* m_rightField;
};
