#pragma once

#include "appkit/TextFields.h"

namespace lorimel {

// The titles of a cell's menu as lines of text that the user edits.
class VQTagLibTableCellViewTextAccessoryButtonMenuEditListView : public MultilineField {
    Q_OBJECT

  public:
    explicit VQTagLibTableCellViewTextAccessoryButtonMenuEditListView(const QStringList& titles);

    QStringList titles() const;
    void setTitles(const QStringList& titles);
};

} // namespace lorimel
