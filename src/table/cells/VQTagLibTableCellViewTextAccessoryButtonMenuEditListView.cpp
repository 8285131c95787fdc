/*
 * Shows menu titles one to a line in a text field and reads them back through
 * `cleanAccessoryMenuTitles`.
 */
#include "cells/VQTagLibTableCellViewTextAccessoryButtonMenuEditListView.h"

#include "cells/AccessoryMenuTitles.h"

namespace lorimel {

using View = VQTagLibTableCellViewTextAccessoryButtonMenuEditListView;

View::VQTagLibTableCellViewTextAccessoryButtonMenuEditListView(const QStringList& titles) {
    setMinimumSize(600, 200);
    setTitles(titles);
}

QStringList View::titles() const {
    return cleanAccessoryMenuTitles(toPlainText().split(u'\n'));
}

void View::setTitles(const QStringList& titles) {
    // The last line break leaves an empty line where a new title can be typed.
    setPlainText(titles.join(u'\n') + u'\n');
    setFocus();
}

} // namespace lorimel
