// A part of a device that is drawn aside, on a copy of what is there, and mixed with it afterwards.
#pragma once

#include "drawing/painting/canvas.h"
#include "drawing/painting/styled_outline.h"

class TransparentLayer {
public:
    // The fill spreads over the whole area, of which only the visible part is made.
    TransparentLayer(const PaintDevice& device, const RECT& area, const RECT& visible, const tagVNXFILLSTYLEDATA& fill);
    explicit operator bool() const { return isMade; }
    HDC dc() const { return drawn.dc(); } // with the coordinates of the device
    void blendInto(HDC dc) const;

private:
    RECT part;
    Canvas before, drawn, clearness; // white: nothing of what is drawn is seen
    bool isMade = false;
};
