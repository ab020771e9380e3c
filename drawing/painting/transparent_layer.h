// Draws a part of a device on a copy of its current pixels, and blends the result into the device afterwards. Using the
// same layer again reuses its memory.
#pragma once

#include <memory>

#include "drawing/painting/canvas.h"
#include "drawing/painting/styled_outline.h"

class TransparentLayer {
public:
    // Only the visible part of the area is drawn, but the fill extends over all of it. The brighter the fill, the more
    // transparent. False: out of memory.
    bool begin(const PaintDevice& device, const RECT& area, const RECT& visible, const tagFillStylePack& fill);
    HDC dc() const { return drawn->dc(); } // has the coordinates of the device
    void blendInto(HDC dc);

private:
    bool paintClearness(const PaintDevice& device, const RECT& area, const tagFillStylePack& fill);

    RECT part;
    std::unique_ptr<Canvas> before, drawn, clearness;
    bool isEven = false; // all rows of `clearness` are equal, so only the first one is used
};
