// Draws marks for editing over a page. Positions are in pixels. Marks that invert the page disappear when they are
// drawn again.
#pragma once

#include <span>

#include "platform/classes/gdi_objects.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/geometry/node_path.h"

enum class V3Mark {
    point = 1, // the values are the distances from the centre to the sides
    curveHandle = 2,
    node = 3,
};
void drawMark(HDC dc, POINT at, V3Mark mark); // with the selected pen and brush
void drawCross(HDC dc, POINT at);

// Nodes at the ends of an open line are red.
enum class V3NodeMark { filled, filledFirst, end, filledEnd };
void drawNodeMark(HDC dc, POINT at, V3NodeMark mark);

// A line from a node to the control point of its curve, in the given pen. `start` tells how to draw the node: not at
// all, open, or filled.
enum class V3HandleStart { plain, open, filled };
void drawHandleLine(HDC dc, POINT node, POINT handle, HPEN pen, V3HandleStart start);

// While this object exists, the device context draws dotted lines that are visible on any background.
class V3DottedLines {
public:
    explicit V3DottedLines(HDC dc);
    ~V3DottedLines() { SetROP2(dc, mode); }
    V3DottedLines(const V3DottedLines&) = delete;

    const CPen pen;

private:
    const HDC dc;
    const int mode;
    const Selected<HPEN> selected;
    const Selected<HBRUSH> empty;
};

// Draws the outline of a shape with the selected pen. The nodes are in pixels too.
void drawShape(HDC dc, const NodePath& shape);

// All of these invert the page.
void drawSelectionHandles(HDC dc, const RECT& box);          // at the corners and the middles of the sides
void drawHatchedFrame(HDC dc, const RECT& inner, int width); // around `inner`
// A line between two points, which are in document units.
void drawCaret(HDC dc, const CV3Mapper& mapper, POINT head, POINT foot);
// Four corners for each cell, clockwise. Overlapping areas are inverted once.
void invertCells(HDC dc, std::span<const POINT> corners);
