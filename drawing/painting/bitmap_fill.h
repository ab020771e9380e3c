// Pictures as a fill: one over the whole area, or tiles.
#pragma once

#include "drawing/geometry/polygons.h"
#include "drawing/painting/styled_outline.h"

struct BitmapPaint {
    const PaintDevice& device;
    const tagVNXFILLSTYLEDATA& fill;
    HIMAGE image;
    RECT area;               // pixels
    const MSPPOLY* polygons; // the picture is masked with them; null: the device clips
};
void BmpFill(const BitmapPaint& paint);
