// One outline with its fill and its pen. It takes the quickest calls that give the right picture on the device.
#pragma once

#include "common/drawing/draw_device.h"
#include "drawing/geometry/styles.h"

struct tagFMEGAPPLINE;
class IVnxColorTransform;
class IVnxMapper;

#pragma GCC visibility push(default)

struct PaintDevice {
    HDC dc;
    IVnxMapper* mapper;         // for lengths
    IVnxColorTransform* colors; // null: only thin outlines
    DrawDevice state;
};

// The outline is in pixels, and its polylines are put in order. Fill, pen and area may be null; gradients spread over
// the area, else over the outline's bounds.
void StyledFMegaPPLineToHDC(const PaintDevice& device, tagFMEGAPPLINE* outline, const tagFillStylePack* fill,
                            const tagPenStylePack* pen, const RECT* area);

#pragma GCC visibility pop
