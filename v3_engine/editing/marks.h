// Marks on a page that help to edit it, in pixels. What is drawn with an inverting pen vanishes when it is drawn again.
#pragma once

#include <span>

#include "platform/classes/gdi_objects.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/geometry/node_path.h"

enum class V3Mark {
    point = 1, // the numbers are how far its sides are from the middle
    curveHandle = 2,
    node = 3,
};
void drawMark(HDC dc, POINT at, V3Mark mark); // in the pen and brush of the device
void drawCross(HDC dc, POINT at);

// The ends of an open line are red.
enum class V3NodeMark { filled, filledFirst, end, filledEnd };
void drawNodeMark(HDC dc, POINT at, V3NodeMark mark);

// From a node to the handle of its curve, in the given pen; the node gets its mark where it has none yet.
enum class V3HandleStart { plain, open, filled };
void drawHandleLine(HDC dc, POINT node, POINT handle, HPEN pen, V3HandleStart start);

// While it lives the device draws dotted lines that stand out from whatever lies under them.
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

// The shape that somebody is drawing, in the device's pen. Its nodes are in pixels too.
void drawShape(HDC dc, const NodePath& shape);

// All of these invert.
void drawSelectionHandles(HDC dc, const RECT& box);          // at its corners and the middles of its sides
void drawHatchedFrame(HDC dc, const RECT& inner, int width); // around it
// Between two places on the page.
void drawCaret(HDC dc, const CV3Mapper& mapper, POINT head, POINT foot);
// Of four corners each, clockwise. Where they overlap too.
void invertCells(HDC dc, std::span<const POINT> corners);
