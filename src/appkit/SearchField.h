#pragma once

#include <QLineEdit>

class QLabel;

// A search field with a small text at its right end, such as the number of matches. The text shows when it is
// set or when something is searched for, whichever came last.
class VQNSSearchFieldWithLabel : public QLineEdit {
    Q_OBJECT

  public:
    explicit VQNSSearchFieldWithLabel(QWidget* parent = nullptr);

    void setRightLabelText(const QString& text);
    QString rightLabelText() const;
    void setRightLabelTooltip(const QString& text);

    void setSearchMenu(QMenu* menu, const QString& tooltip); // behind the magnifying glass
};
