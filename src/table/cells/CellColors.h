#pragma once

#include <QColor>
#include <QWidget>

namespace lorimel {

// The colours of the cells, for light and for dark desktops.
struct CellColors {
    QColor evenRow, oddRow, currentCell, selection, modified, outline, grid;
    QColor text, selectedText, readOnlyText, selectedReadOnlyText, error, selectedError;
    QColor editor;

    static const CellColors& of(const QWidget* view);
};

} // namespace lorimel
