/*
 * Draws the marks of editing tools at sizes that follow the screen scale, and finds which mark a
 * pointer position belongs to. A rectangle is expanded into eight places, and drawing and hit
 * testing share that list, so its order determines both where a mark appears and which number is
 * returned. Handles of free quadrilaterals get their places from GetHandlePoint() instead. Drawing
 * goes straight to the device context, with pens and brushes selected for the duration of a scope.
 */
#include "drawing_tools/base/handles.h"

#include <cmath>
#include <span>

#include "common/drawing/mapper.h"
#include "drawing/geometry/conversions.h"
#include "drawing_tools/base/quadrilateral.h"
#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/scale.h"

namespace {
// A COLORREF holds blue, green and red from high to low byte, so this is red 255, green 128, blue
// 0.
constexpr COLORREF orange = 0x0080FF;

struct Shape {
    int reach; // distance from the middle to the border, in pixels at 96 dpi
    bool isRound;
    bool isFilled;
    bool isOrange;
};
// Indexed by HandleStyle minus 1, so the rows must stay in the order of that enumeration:
// filledOrangeSquare is 8 and uses the last row.
constexpr Shape shapes[] = {{3, false, false, false}, {2, false, false, false}, {3, false, true, false},
                            {2, false, true, false},  {3, true, false, false},  {3, true, true, false},
                            {3, false, false, true},  {3, false, true, true}};

// The additional 1 makes up for GDI leaving out the right and bottom edges. With a scaled reach of
// 3 the box covers 3 + 1 + 3 = 7 pixels, with `middle` exactly in its center.
RECT boxAround(POINT middle, int reach) {
    const int r = px(reach);
    return {middle.x - r, middle.y - r, middle.x + r + 1, middle.y + r + 1};
}

// LineTo() leaves out the last pixel, so the one at `to` isn't drawn.
void drawLine(HDC dc, POINT from, POINT to, HPEN pen) {
    const Selected line(dc, pen);
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
}

void drawNode(HDC dc, POINT at, NodeMark mark) {
    if (mark == NodeMark::none) return;
    DrawHandle(dc, at, mark == NodeMark::selected ? HandleStyle::largeFilledSquare : HandleStyle::largeSquare);
}

// The corners and the middles of the sides, clockwise from the upper left corner.
std::array<POINT, 8> around(const RECT& r) {
    // Half of the width is added to the left edge, so that the middle rounds the same way on both
    // sides of zero: -5 and 0 give -3, and 5 and 10 give 7.
    const int x = r.left + (r.right - r.left) / 2, y = r.top + (r.bottom - r.top) / 2;
    return {{{r.left, r.top},
             {x, r.top},
             {r.right, r.top},
             {r.right, y},
             {r.right, r.bottom},
             {x, r.bottom},
             {r.left, r.bottom},
             {r.left, y}}};
}

// In a small frame several places can be near the point; the first in the order of around() wins.
// The index is increased by 1 because 0 means that none is near.
int firstNear(const std::array<POINT, 8>& places, POINT point) {
    for (int i = 0; i < 8; ++i)
        if (isAtHandle(places[i], point)) return i + 1;
    return noHandle;
}
} // namespace

void DrawHandle(HDC dc, POINT at, HandleStyle style) {
    const int number = int(style) - 1;
    // A value outside the enumeration draws nothing instead of reading beyond the table.
    if (number < 0 || number >= int(std::size(shapes))) return;
    const Shape& shape = shapes[number];
    // The created pen and brush are declared before the selections. Destruction runs in reverse
    // order, so they are deselected before they are deleted, as GDI requires.
    const CPen orangePen = shape.isOrange ? CreatePen(PS_SOLID, 0, orange) : nullptr;
    const CBrush orangeBrush = shape.isOrange && shape.isFilled ? CreateSolidBrush(orange) : nullptr;
    const Selected pen(dc, shape.isOrange ? HPEN(orangePen) : GetStockPen(StockPen::Black));
    const Selected brush(dc, orangeBrush ? HBRUSH(orangeBrush)
                                         : GetStockBrush(shape.isFilled ? StockBrush::Black : StockBrush::Null));
    const RECT box = boxAround(at, shape.reach);
    (shape.isRound ? Ellipse : Rectangle)(dc, box.left, box.top, box.right, box.bottom);
}

void drawSquare(HDC dc, POINT middle, int reach) {
    const RECT box = boxAround(middle, reach);
    Rectangle(dc, box.left, box.top, box.right, box.bottom);
}

// Polyline() omits its last pixel, and the box already extends one pixel too far to the right and
// bottom. Together this makes the arms of the cross equally long.
void drawPivot(HDC dc, POINT middle) {
    const RECT circle = boxAround(middle, 8), cross = boxAround(middle, 7);
    Ellipse(dc, circle.left, circle.top, circle.right, circle.bottom);
    const POINT across[] = {{cross.left, middle.y}, {cross.right, middle.y}};
    const POINT down[] = {{middle.x, cross.top}, {middle.x, cross.bottom}};
    Polyline(dc, across);
    Polyline(dc, down);
}

void DrawDirectionMarker(HDC dc, POINT from, POINT to, ArrowStyle style) {
    const double length = std::hypot(double(to.x) - from.x, double(to.y) - from.y);
    // Equal points give no direction, and the division below would fail.
    if (length == 0) return;
    const double scale = screenScale() / length, x = (double(to.x) - from.x) * scale,
                 y = (double(to.y) - from.y) * scale;
    // `along` runs in the direction of the line and `aside` across it. For a line from (0, 0) to
    // (100, 0) at scale 1, the corners are (108, 0), (92, -4) and (92, 4), so the arrow is
    // centered on `to`.
    const auto point = [&](double along, double aside) {
        return POINT{cutHalf(to.x + along * x + aside * y), cutHalf(to.y + along * y - aside * x)};
    };
    const POINT corners[] = {point(8, 0), point(-8, 4), point(-8, -4)};
    // Here the pen and brush of the caller stay in use.
    if (style == ArrowStyle::asSelected) return void(Polygon(dc, corners));
    const bool isFilled = style == ArrowStyle::filled;
    const Selected pen(dc, GetStockPen(isFilled ? StockPen::Null : StockPen::Black));
    const Selected brush(dc, GetStockBrush(isFilled ? StockBrush::Black : StockBrush::Null));
    Polygon(dc, corners);
}

void DrawTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark) {
    // A control point that lies on its node has no tangent; the node's own mark is still drawn.
    if (end != node) {
        drawLine(dc, end, node, pen);
        DrawHandle(dc, end, HandleStyle::smallSquare);
    }
    drawNode(dc, node, mark);
}

void DrawMirrorTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark) {
    const POINT other = mirrored(end, node);
    drawLine(dc, end, other, pen);
    drawNode(dc, node, mark);
    DrawHandle(dc, end, HandleStyle::smallSquare);
    DrawHandle(dc, other, HandleStyle::smallSquare);
}

void DrawOutline(HDC dc, IVnxMapper& mapper, const tagMEGAPPLINE& shape) {
    tagMEGAPPLINE* copy = nullptr;
    if (FAILED(mapper.TransformMegaline(&shape, &copy)) || !copy) return;
    MegaPPLineToMSPPOLY(copy).any([dc](std::span<const POINT> line) { return !Polyline(dc, line); });
    // The mapper allocated the copy and must release it, after the lines have been drawn from it.
    mapper.FreeMegaline(copy);
}

void DrawBezierPolyline(HDC dc, const std::array<POINT, 4>& curve) {
    constexpr int steps = 25;
    using Parts = std::array<double, 4>;
    // The weights of the four control points depend on the step alone, so they are computed once
    // for all curves. In each row they add up to 1: at step 5, t is 0.2 and they are 0.512, 0.384,
    // 0.096 and 0.008.
    static const auto table = [] {
        std::array<Parts, steps + 1> parts;
        for (int i = 0; i <= steps; ++i) {
            const double t = double(i) / steps, s = 1 - t;
            parts[i] = {s * s * s, 3 * t * s * s, 3 * t * t * s, t * t * t};
        }
        return parts;
    }();
    std::array<POINT, steps + 1> points;
    for (int i = 0; i <= steps; ++i) {
        double x = 0, y = 0;
        for (int k = 0; k < 4; ++k) {
            x += table[i][k] * curve[k].x;
            y += table[i][k] * curve[k].y;
        }
        points[i] = {cutHalf(x), cutHalf(y)};
    }
    points.front() = curve.front();
    Polyline(dc, points);
}

void DrawScaleHandles(HDC dc, const RECT& frame) {
    const Selected pen(dc, GetStockPen(StockPen::Black));
    const Selected brush(dc, GetStockBrush(StockBrush::LightGray));
    for (const POINT& at : around(frame))
        drawSquare(dc, at, 3);
}

void DrawRotateMarks(HDC dc, const RECT& frame, POINT pivot) {
    // A double arrow for the right side of the frame, as a closed line whose last point repeats
    // the first. The other sides turn or mirror it.
    constexpr POINT straight[] = {{10, -8}, {6, -4}, {8, -4},  {8, 4},   {6, 4},  {10, 8},
                                  {14, 4},  {12, 4}, {12, -4}, {14, -4}, {10, -8}};
    // A bent double arrow for the upper left corner. PolyBezier() needs a start point and three
    // more for each segment: 1 + 3 * 10 = 31. Straight edges are segments whose control points
    // coincide with their ends.
    constexpr POINT curved[] = {{-10, 0},  {-10, 0},  {-6, -4},  {-6, -4},  {-6, -4},  {-8, -4},  {-8, -4},  {-8, -6},
                                {-6, -8},  {-4, -8},  {-4, -8},  {-4, -6},  {-4, -6},  {-4, -6},  {0, -10},  {0, -10},
                                {0, -10},  {-4, -14}, {-4, -14}, {-4, -14}, {-4, -12}, {-4, -12}, {-8, -12}, {-12, -8},
                                {-12, -4}, {-12, -4}, {-14, -4}, {-14, -4}, {-14, -4}, {-10, 0},  {-10, 0}};
    const Selected pen(dc, GetStockPen(StockPen::Black));
    drawPivot(dc, pivot);

    // The matrix that rotates or mirrors an arrow.
    struct Turn {
        int xx, xy, yx, yy;
    };
    // The turn comes before the scaling and the shift, so it goes around the frame's corner or
    // side middle. On the upper side, (10, -8) becomes (-8, -10), which lies above the frame.
    const auto placed = [](std::span<const POINT> points, POINT at, const Turn& turn) {
        std::vector<POINT> result;
        for (const POINT& p : points)
            result.push_back({at.x + px(turn.xx * p.x + turn.xy * p.y), at.y + px(turn.yx * p.x + turn.yy * p.y)});
        return result;
    };
    constexpr Turn sides[] = {{0, 1, -1, 0}, {1, 0, 0, 1}, {0, 1, 1, 0}, {-1, 0, 0, 1}};
    constexpr Turn corners[] = {{1, 0, 0, 1}, {-1, 0, 0, 1}, {-1, 0, 0, -1}, {1, 0, 0, -1}};
    const auto places = around(frame);
    // Even places are corners and odd ones are middles of sides, so both matrix tables run
    // clockwise, from the upper left corner and from the upper side.
    for (int i = 0; i < 4; ++i) {
        PolyBezier(dc, placed(curved, places[2 * i], corners[i]));
        Polyline(dc, placed(straight, places[2 * i + 1], sides[i]));
    }
}

// ---- what lies under the mouse --------------------------------------------------------------------------------------

bool isNear(POINT a, POINT b, int distance) {
    // The difference of two 32-bit coordinates may not fit in 32 bits, so it is computed in 64.
    // The area is a square, not a circle.
    return std::abs(int64_t(a.x) - b.x) <= distance && std::abs(int64_t(a.y) - b.y) <= distance;
}
bool isAtHandle(POINT handle, POINT inWindow) { return isNear(handle, inWindow, px(handleReach)); }

int ClassifyScaleHandlePoint(const RECT& frame, POINT point) { return firstNear(around(frame), point); }

int ClassifyRotateMarkPoint(const RECT& frame, POINT point) {
    // The marks lie outside the frame, so the places are moved outward to the arrows that
    // DrawRotateMarks() draws. This list must follow the order of around() and change with the
    // arrows.
    constexpr POINT offsets[] = {{-8, -8}, {0, -10}, {8, -8}, {10, 0}, {8, 8}, {0, 10}, {-8, 8}, {-10, 0}};
    auto places = around(frame);
    for (int i = 0; i < 8; ++i)
        places[i] = {places[i].x + px(offsets[i].x), places[i].y + px(offsets[i].y)};
    return firstNear(places, point);
}

int ClassifyRectPoint(const Quadrilateral& frame, POINT point) {
    // The order decides when handles overlap: corners come before the center, and the center
    // before the sides. A frame shrunk to one point gives 5, so it can be pulled open by its third
    // corner.
    for (const int handle : {5, 1, 3, 7, 9, 4, 6, 8, 2})
        if (isAtHandle(GetHandlePoint(frame, handle), point)) return handle;
    return noHandle;
}

int32_t inDocument(IVnxMapper& mapper, int pixels) {
    int32_t length = px(pixels);
    mapper.ScaleCoordinates(&length, &length, 1, IVnxMapper::toDocument | IVnxMapper::vectors);
    return length;
}

bool IsNearPoint(IVnxMapper& mapper, POINT a, POINT b, int pixels) {
    const POINT points[] = {a, b};
    POINT mapped[2];
    // Comparing after the conversion to pixels keeps the distance the same on the screen at each
    // zoom.
    mapper.TransformPoints(points, mapped, 2);
    return isNear(mapped[0], mapped[1], px(pixels));
}
