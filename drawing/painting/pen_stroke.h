// Strokes of pens: as pens of a device where it can draw them, else as areas, with joins, caps, dashes, broad nibs and
// arrows.
#pragma once

#include <span>

#include "drawing/geometry/polygons.h"
#include "drawing/geometry/styles.h"
#include "platform/graphics/draw_shape.h"

class IVnxColorTransform;
class IVnxMapper;

#pragma GCC visibility push(default)

// What the pen covers. The lines are the outline, flattened; under arrows they are cut back.
struct StrokeArea {
    std::vector<std::vector<tagFPOINT>> pieces; // to be filled one by one
    FPPOLY outlines;                            // to be filled together, by the winding rule
    FPPOLY thin;                                // lines that are too thin to have an area
    std::vector<FPPOLY> heads;                  // each is filled by the even-odd rule
};
struct StrokeScale {
    float width;           // of the pen, in the outline's units
    float arrow;           // the unit of arrows; hairlines are wider than they say, their arrows aren't
    float dashUnit;        // how long one bit of a dash pattern is
    RECT visible;          // dashes outside of it may be missing
    bool isThin;           // lines have no area
    bool outlined = false; // plain pens have outlines in place of pieces
};
StrokeArea strokeOf(const tagFMEGAPPLINE& outline, FPPOLY lines, const tagPenStylePack& pen, StrokeScale scale);

// Draws the complete stroke. Without a mapper the pen's width counts pixels.
void ParaLine(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
              IVnxMapper* mapper);

// The dashes of such a stroke as lines of the device's pen.
void DrawDashes(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
                IVnxMapper* mapper);

// A pen of the device for strokes without arrows and broad nibs; the caller deletes it.
ShapePen devicePen(const tagPenStylePack& pen, IVnxColorTransform* colors, IVnxMapper* mapper);
HPEN CreatePenFromPack(const tagPenStylePack& pen, IVnxColorTransform* colors, IVnxMapper* mapper);
float miterLimitOf(const tagVNXPENSTYLEDATA& pen); // for SetMiterLimit

// The two sides of a stroke, segment by segment. The ratio tells how thin a nib that is held at an angle may get; with
// a ratio of 1 the pen is as wide in all directions.
struct OffsetSegment {
    tagFPOINT from, to;
};
struct Nib {
    float width, angle, ratio;
};
void OffsetPenSegments(std::vector<OffsetSegment>& a, std::vector<OffsetSegment>& b, std::span<const tagFPOINT> points,
                       Nib nib);

// Takes away what lies under the arrows of open lines; the scale is the pen's width.
void ShortenForArrows(FPPOLY& lines, const tagFMEGAPPLINE& outline, const tagPenStylePack& pen, float scale);

enum class ArrowSide { left, right };
// An arrow as lists and menus show it: its tip in the middle of that half of the rectangle, 10 arrow units to its side.
void DrawArrow(HDC dc, const RECT& rect, const tagFMEGAPPLINE* arrow, const tagPenStylePack& pen, ArrowSide side);

uint32_t shownColor(const tagCOLORDATALITE& color, IVnxColorTransform* colors); // null: as it is

#pragma GCC visibility pop

// The box around what the pen really covers; none when that is nothing.
void measureStrokeArea(const tagMEGAPPLINE& outline, const tagPenStylePack& pen, RECT* bounds);
