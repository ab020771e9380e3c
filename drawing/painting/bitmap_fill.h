// Fills with pictures: stretched over the area, or tiled.
#pragma once

#include "drawing/geometry/polygons.h"
#include "drawing/painting/styled_outline.h"

struct BitmapPaint {
    const PaintDevice& device;
    const tagVNXFILLSTYLEDATA& fill;
    HIMAGE image;
    RECT area;               // in pixels
    const MSPPOLY* polygons; // mask for the picture; null: the device clips
};
void BmpFill(const BitmapPaint& paint);
