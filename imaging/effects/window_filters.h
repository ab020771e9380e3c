// Filters that look at a window around each pixel. Pixels beyond the border are like those at it. Source and target are
// pictures of bytes of one size with equal channels, and may be the same.
#pragma once

#include "imaging/effects/image_view.h"

struct Window {
    static constexpr int largest = 2895; // the sums of a larger one don't fit into 32 bits
    int columns = 1, rows = 1;
    int anchorX = 0, anchorY = 0; // the pixel's own place in the window

    static Window around(int columns, int rows) { return {columns, rows, columns / 2, rows / 2}; }
    bool valid() const;
};

void boxBlur(const ImageView& source, ImageView target, Window window); // costs the same for every window
void highest(const ImageView& source, ImageView target, Window window); // in each channel
void lowest(const ImageView& source, ImageView target, Window window);
void median(const ImageView& source, ImageView target, Window window);
