#pragma once

#include <QPlainTextEdit>

namespace lorimel {

// The titles of a cell's menu as lines of text that the user edits.
class VQTagLibTableCellViewTextAccessoryButtonMenuEditListView : public QPlainTextEdit {
    Q_OBJECT

  public:
    explicit VQTagLibTableCellViewTextAccessoryButtonMenuEditListView(const QStringList& titles);

    QStringList titles() const;
    void setTitles(const QStringList& titles);
};

} // namespace lorimel
