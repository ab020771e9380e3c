// Filters that use a window around each pixel. Pixels beyond the border have the value of the nearest one. Source and
// target must contain bytes and have the same size and channels; they may be the same.
#pragma once

#include "imaging/effects/image_view.h"

struct Window {
    static constexpr int largest = 2895; // the sums of larger windows don't fit into 32 bits
    int columns = 1, rows = 1;
    int anchorX = 0, anchorY = 0; // the position of the pixel in the window

    static Window around(int columns, int rows) { return {columns, rows, columns / 2, rows / 2}; }
    bool valid() const;
};

// The time doesn't depend on the size of the window.
void boxBlur(const ImageView& source, ImageView target, Window window);
void highest(const ImageView& source, ImageView target, Window window); // the maximum of each channel
void lowest(const ImageView& source, ImageView target, Window window);
void median(const ImageView& source, ImageView target, Window window);
