/*
 * Holds two fixed sets of cell colours and picks one by the palette of the view. The choice is
 * made anew at each call, so a changed palette counts from the next call on. Callers get a
 * reference to a constant, not a copy.
 */
#include "cells/CellColors.h"

namespace lorimel {

namespace {

const CellColors light{
    .evenRow = Qt::white,
    .oddRow = QColor(243, 246, 250),
    .currentCell = QColor(242, 242, 255),
    .selection = QColor(50, 100, 210),
    .modified = QColor(200, 202, 206),
    .outline = QColor(71, 71, 71),
    .grid = QColor(177, 177, 177),
    .text = Qt::black,
    .selectedText = Qt::white,
    .readOnlyText = QColor(85, 85, 85),
    .selectedReadOnlyText = QColor(200, 200, 200),
    .error = Qt::red,
    .selectedError = QColor(255, 180, 170),
    .editor = QColor(255, 255, 230),
};

const CellColors dark{
    .evenRow = QColor(30, 32, 35),
    .oddRow = QColor(37, 40, 44),
    .currentCell = QColor(44, 50, 72),
    .selection = QColor(50, 100, 210),
    .modified = QColor(66, 68, 72),
    .outline = QColor(190, 195, 205),
    .grid = QColor(66, 70, 76),
    .text = QColor(240, 240, 240),
    .selectedText = Qt::white,
    .readOnlyText = QColor(165, 168, 172),
    .selectedReadOnlyText = QColor(200, 200, 200),
    .error = QColor(255, 110, 100),
    .selectedError = QColor(255, 180, 170),
    .editor = QColor(62, 60, 44),
};

} // namespace

const CellColors& CellColors::of(const QWidget* view) {
    // Lightness runs from 0 to 255: a white base has 255 and gets the light set. Without a view it
    // is the light set, too.
    return view && view->palette().color(QPalette::Base).lightness() < 128 ? dark : light;
}

} // namespace lorimel
