#pragma once

#include <QColor>
#include <QWidget>

// The colours of the cells, for light and for dark desktops.
struct VQTagLibCellColors {
    QColor evenRow, oddRow, currentCell, selection, modified, outline, grid;
    QColor text, selectedText, readOnlyText, selectedReadOnlyText, error, selectedError;
    QColor editor;

    static const VQTagLibCellColors& of(const QWidget* view);
};
