// Draws an outline with its fill and its pen, by the fastest method that gives the right result on the device.
#pragma once

#include "common/drawing/draw_device.h"
#include "drawing/geometry/styles.h"

struct tagFMEGAPPLINE;
class IVnxColorTransform;
class IVnxMapper;

#pragma GCC visibility push(default)

struct PaintDevice {
    HDC dc;
    IVnxMapper* mapper;         // for lengths only
    IVnxColorTransform* colors; // null: draws thin outlines only
    DrawDevice state;
};

// The outline is in pixels; its polylines are reordered. Fill, pen and area may be null. Gradients extend over the area
// or, if it is null, over the outline's bounds.
void StyledFMegaPPLineToHDC(const PaintDevice& device, tagFMEGAPPLINE* outline, const tagFillStylePack* fill,
                            const tagPenStylePack* pen, const RECT* area);

#pragma GCC visibility pop
