// Pictures made of cells of one colour.
#pragma once

#include "imaging/effects/image_view.h"

struct Cells {
    int width, height;
    int left = 0, top = 0; // where the view begins, counted from the corner of a cell
};

// Gives each cell the mean of its pixels; cells at the border are cut. Both views may be the same.
void fillCells(const ImageView& source, ImageView target, const Cells& cells);
