// Calculates the positions of thumbnails: rows of equal cells in a scrollable window.
#pragma once

#include "photo_browser/browser/cell_layout.h"

struct ThumbnailGrid {
    CellMetrics cell;
    SIZE window;
    int items = 0;

    int border() const { return cell.spacing / 2; }
    int columnPitch() const { return cell.width + cell.spacing; }
    int rowPitch() const { return cell.height + cell.spacing; }
    int columns() const; // at least 1, even if the window is narrower
    int rows() const { return (items + columns() - 1) / columns(); }
    double visibleRows() const;

    int height() const { return rows() * rowPitch(); }
    int page() const; // visible part of the height
    bool needsScrolling() const { return rows() > visibleRows(); }
    int lastPosition() const;
    // Returns the scroll position at which the item's row is visible; `position` if it already is.
    int positionFor(int index, int position) const;

    int firstVisible(int position) const; // returns the index of an item
    RECT place(int index, int position) const;
};
