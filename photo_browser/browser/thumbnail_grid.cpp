/*
 * Converts between item indices and pixel positions for equal cells that fill a window row by row.
 * Nothing is cached: each call computes from cell, window and items, so a change to these fields
 * takes effect at once.
 */
#include "photo_browser/browser/thumbnail_grid.h"

#include <algorithm>
#include <cmath>

int ThumbnailGrid::columns() const {
    // n cells in a row need only n - 1 gaps, so one spacing is added before the division. With 320
    // pixels between the borders, cells of 100 and a spacing of 10, (320 + 10) / 110 gives 3
    // columns.
    return std::max(1, (std::abs(window.cx - 2 * border()) + cell.spacing) / columnPitch());
}

double ThumbnailGrid::visibleRows() const { return double(std::abs(window.cy - 2 * border())) / rowPitch(); }

int ThumbnailGrid::page() const { return int(std::lround(rowPitch() * visibleRows())); }

int ThumbnailGrid::lastPosition() const { return needsScrolling() ? std::max(0, height() - page() + 1) : 0; }

int ThumbnailGrid::positionFor(int index, int position) const {
    // Scrolls as little as possible: up to the row's top, or down until its end meets the lower
    // edge. With a pitch of 100, a page of 250 and an item in row 5, top is 500 and lowest 350, so
    // position 0 becomes 350, 400 stays and 700 becomes 500.
    const int top = rowPitch() * (index / columns()), lowest = top + rowPitch() - page();
    if (top < position) return top;
    if (lowest <= position) return position;
    return top > position ? lowest : top; // if the window is lower than a row, shows the row's top
}

int ThumbnailGrid::firstVisible(int position) const {
    // Row r has left the view once r * rowPitch() <= above, which makes above / rowPitch() + 1
    // rows to skip. A negative value means that even the first row still shows, and it is handled
    // separately because division rounds towards zero.
    const int above = position - border() - cell.height;
    return above < 0 ? 0 : (above / rowPitch() + 1) * columns();
}

RECT ThumbnailGrid::place(int index, int position) const {
    const int x = border() + index % columns() * columnPitch();
    const int y = border() + index / columns() * rowPitch() - position;
    return {x, y, x + cell.width, y + cell.height};
}
