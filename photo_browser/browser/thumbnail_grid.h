// Where thumbnails stand: rows of equal cells in a window that shows a part of them.
#pragma once

#include "photo_browser/browser/cell_layout.h"

struct ThumbnailGrid {
    CellMetrics cell;
    SIZE window;
    int items = 0;

    int border() const { return cell.spacing / 2; }
    int columnPitch() const { return cell.width + cell.spacing; }
    int rowPitch() const { return cell.height + cell.spacing; }
    int columns() const; // at least one, however narrow the window is
    int rows() const { return (items + columns() - 1) / columns(); }
    double visibleRows() const;

    int height() const { return rows() * rowPitch(); }
    int page() const; // how much of the height is shown
    bool needsScrolling() const { return rows() > visibleRows(); }
    int lastPosition() const;
    // Where to scroll so that the item's row is shown; nothing when it is already.
    int positionFor(int index, int position) const;

    int firstVisible(int position) const; // the index of an item
    RECT place(int index, int position) const;
};
