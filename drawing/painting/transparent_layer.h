// A part of a device that is drawn aside, on a copy of what is there, and mixed with it afterwards. The next one drawn
// with the same layer finds its memory there.
#pragma once

#include <memory>

#include "drawing/painting/canvas.h"
#include "drawing/painting/styled_outline.h"

class TransparentLayer {
public:
    // The fill spreads over the whole area, of which only the visible part is made: the brighter it is, the less is
    // seen of what is drawn. False: there is no memory.
    bool begin(const PaintDevice& device, const RECT& area, const RECT& visible, const tagFillStylePack& fill);
    HDC dc() const { return drawn->dc(); } // with the coordinates of the device
    void blendInto(HDC dc);

private:
    bool paintClearness(const PaintDevice& device, const RECT& area, const tagFillStylePack& fill);

    RECT part;
    std::unique_ptr<Canvas> before, drawn, clearness;
    bool isEven = false; // the first row of the clearness stands for all
};
