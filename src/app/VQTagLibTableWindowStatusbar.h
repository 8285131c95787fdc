#pragma once

#include <QVariantMap>
#include <QWidget>

class VQTagLibRecordArrayController;
class VQTagLibTableWindowStatusbarField;

// The bar under a table: what happened last, and how many rows there are.
class VQTagLibTableWindowStatusbar : public QWidget {
    Q_OBJECT

  public:
    VQTagLibTableWindowStatusbar(const VQTagLibRecordArrayController& records, QWidget* parent);

    // Takes the messages of the table.
    void notify(const QVariantMap& info);

    void updateRowCountText(int all, int arranged, bool hasModified);

    VQTagLibTableWindowStatusbarField* leftField() const { return m_leftField; }
    VQTagLibTableWindowStatusbarField* rightField() const { return m_rightField; }

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    bool mayShowMessageOfPriority(int priority) const;
    void showMessage(const QString& title, const QString& shortMessage, const QString& message, int priority);

    VQTagLibTableWindowStatusbarField* m_leftField;
    VQTagLibTableWindowStatusbarField* m_rightField;
};
