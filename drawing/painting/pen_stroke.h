// Draws strokes: with pens of the device where it supports them, else as filled areas with joins, caps, dashes, broad
// nibs and arrows.
#pragma once

#include <span>

#include "drawing/geometry/polygons.h"
#include "drawing/geometry/styles.h"
#include "platform/graphics/draw_shape.h"

class IVnxColorTransform;
class IVnxMapper;

#pragma GCC visibility push(default)

// The area that a pen covers. `lines` is the flattened outline; lines are shortened below arrows.
struct StrokeArea {
    std::vector<std::vector<tagFPOINT>> pieces; // filled separately
    FPPOLY outlines;                            // filled together by the winding rule
    FPPOLY thin;                                // lines without an area
    std::vector<FPPOLY> heads;                  // arrowheads, each filled by the even-odd rule
};
struct StrokeScale {
    float width; // width of the pen in the outline's units
    // The unit of arrows: the nominal width. Hairlines are drawn wider than that, but their arrows are not enlarged.
    float arrow;
    float dashUnit;        // length of one bit of a dash pattern
    RECT visible;          // dashes outside of it may be omitted
    bool isThin;           // lines are returned in StrokeArea::thin
    bool outlined = false; // plain pens return `outlines` instead of `pieces`
};
StrokeArea strokeOf(const tagFMEGAPPLINE& outline, FPPOLY lines, const tagPenStylePack& pen, StrokeScale scale);

// Draws the complete stroke. If the mapper is null, the pen's width is in pixels.
void ParaLine(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
              IVnxMapper* mapper);

// Draws the dashes of such a stroke as lines with a pen of the device.
void DrawDashes(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
                IVnxMapper* mapper);

// Returns a pen of the device for strokes without arrows and broad nibs. The caller deletes it.
ShapePen devicePen(const tagPenStylePack& pen, IVnxColorTransform* colors, IVnxMapper* mapper);
HPEN CreatePenFromPack(const tagPenStylePack& pen, IVnxColorTransform* colors, IVnxMapper* mapper);
float miterLimitOf(const tagVNXPENSTYLEDATA& pen); // for SetMiterLimit

// Returns both sides of a stroke, segment by segment. `ratio` is the thickness of the nib relative to its width; with 1
// the pen has the same width in all directions.
struct OffsetSegment {
    tagFPOINT from, to;
};
struct Nib {
    float width, angle, ratio;
};
void OffsetPenSegments(std::vector<OffsetSegment>& a, std::vector<OffsetSegment>& b, std::span<const tagFPOINT> points,
                       Nib nib);

// Removes the parts of open lines that are below arrows. `scale` is the pen's width.
void ShortenForArrows(FPPOLY& lines, const tagFMEGAPPLINE& outline, const tagPenStylePack& pen, float scale);

enum class ArrowSide { left, right };
// Draws an arrow for lists and menus. Its tip is in the centre of that half of the rectangle; the arrow extends 10
// units to that side.
void DrawArrow(HDC dc, const RECT& rect, const tagFMEGAPPLINE* arrow, const tagPenStylePack& pen, ArrowSide side);

uint32_t shownColor(const tagCOLORDATALITE& color, IVnxColorTransform* colors); // `colors` may be null

#pragma GCC visibility pop

// Returns the exact bounds of a stroke; four zeros if it covers nothing.
void measureStrokeArea(const tagMEGAPPLINE& outline, const tagPenStylePack& pen, RECT* bounds);
