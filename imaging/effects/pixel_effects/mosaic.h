// Converts a picture to a mosaic of cells with a single colour.
#pragma once

#include "imaging/effects/image_view.h"

struct Cells {
    int width, height;
    int left = 0, top = 0; // the position of the view's corner within its first cell
};

// Fills each cell with the average of its pixels. Cells at the border may be incomplete. Source and target may be the
// same.
void fillCells(const ImageView& source, ImageView target, const Cells& cells);
