#include "drawing_tools/base/handles.h"

#include <cmath>
#include <span>

#include "common/drawing/mapper.h"
#include "drawing/geometry/conversions.h"
#include "drawing_tools/base/quadrilateral.h"
#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"

namespace {
constexpr COLORREF orange = 0x0080FF;

struct Shape {
    int before, behind; // pixels around the point
    bool isRound;
    bool isFilled;
    bool isOrange;
};
constexpr Shape shapes[] = {{3, 4, false, false, false}, {2, 3, false, false, false}, {3, 4, false, true, false},
                            {2, 3, false, true, false},  {3, 4, true, false, false},  {3, 4, true, true, false},
                            {3, 4, false, false, true},  {3, 4, false, true, true}};

void drawLine(HDC dc, POINT from, POINT to, HPEN pen) {
    const Selected line(dc, pen);
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
}

void drawNode(HDC dc, POINT at, NodeMark mark) {
    if (mark == NodeMark::none) return;
    DrawHandle(dc, at, mark == NodeMark::selected ? HandleStyle::largeFilledSquare : HandleStyle::largeSquare);
}

// From the upper left corner on, clockwise, with the middles of the sides.
std::array<POINT, 8> around(const RECT& r) {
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

bool isNear(POINT a, POINT b, int distance = 5) {
    return std::abs(int64_t(a.x) - b.x) <= distance && std::abs(int64_t(a.y) - b.y) <= distance;
}
int firstNear(const std::array<POINT, 8>& places, POINT point) {
    for (int i = 0; i < 8; ++i)
        if (isNear(places[i], point)) return i + 1;
    return noHandle;
}
} // namespace

void DrawHandle(HDC dc, POINT at, HandleStyle style) {
    const int number = int(style) - 1;
    if (number < 0 || number >= int(std::size(shapes))) return;
    const Shape& shape = shapes[number];
    const CPen orangePen = shape.isOrange ? CreatePen(PS_SOLID, 0, orange) : nullptr;
    const CBrush orangeBrush = shape.isOrange && shape.isFilled ? CreateSolidBrush(orange) : nullptr;
    const Selected pen(dc, shape.isOrange ? HPEN(orangePen) : GetStockPen(StockPen::Black));
    const Selected brush(dc, orangeBrush ? HBRUSH(orangeBrush)
                                         : GetStockBrush(shape.isFilled ? StockBrush::Black : StockBrush::Null));
    (shape.isRound ? Ellipse : Rectangle)(dc, at.x - shape.before, at.y - shape.before, at.x + shape.behind,
                                          at.y + shape.behind);
}

void DrawDirectionMarker(HDC dc, POINT from, POINT to, ArrowStyle style) {
    const double length = std::hypot(double(to.x) - from.x, double(to.y) - from.y);
    if (length == 0) return;
    const double x = (double(to.x) - from.x) / length, y = (double(to.y) - from.y) / length;
    const auto point = [&](double along, double aside) {
        return POINT{cutHalf(to.x + along * x + aside * y), cutHalf(to.y + along * y - aside * x)};
    };
    const POINT corners[] = {point(8, 0), point(-8, 4), point(-8, -4)};
    if (style == ArrowStyle::asSelected) return void(Polygon(dc, corners));
    const bool isFilled = style == ArrowStyle::filled;
    const Selected pen(dc, GetStockPen(isFilled ? StockPen::Null : StockPen::Black));
    const Selected brush(dc, GetStockBrush(isFilled ? StockBrush::Black : StockBrush::Null));
    Polygon(dc, corners);
}

void DrawTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark) {
    if (end != node) {
        drawLine(dc, end, node, pen);
        DrawHandle(dc, end, HandleStyle::smallSquare);
    }
    drawNode(dc, node, mark);
}

void DrawMirrorTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark) {
    const POINT other = {2 * node.x - end.x, 2 * node.y - end.y};
    drawLine(dc, end, other, pen);
    drawNode(dc, node, mark);
    DrawHandle(dc, end, HandleStyle::smallSquare);
    DrawHandle(dc, other, HandleStyle::smallSquare);
}

void DrawOutline(HDC dc, IVnxMapper& mapper, const tagMEGAPPLINE& shape) {
    tagMEGAPPLINE* copy = nullptr;
    if (FAILED(mapper.TransformMegaline(&shape, &copy)) || !copy) return;
    MegaPPLineToMSPPOLY(copy).any([dc](std::span<const POINT> line) { return !Polyline(dc, line); });
    mapper.FreeMegaline(copy);
}

void DrawBezierPolyline(HDC dc, const std::array<POINT, 4>& curve) {
    constexpr int steps = 25;
    using Parts = std::array<double, 4>;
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
        Rectangle(dc, at.x - 3, at.y - 3, at.x + 4, at.y + 4);
}

void DrawRotateMarks(HDC dc, const RECT& frame, POINT pivot) {
    constexpr POINT straight[] = {{10, -8}, {6, -4}, {8, -4},  {8, 4},   {6, 4},  {10, 8},
                                  {14, 4},  {12, 4}, {12, -4}, {14, -4}, {10, -8}};
    constexpr POINT curved[] = {{-10, 0},  {-10, 0},  {-6, -4},  {-6, -4},  {-6, -4},  {-8, -4},  {-8, -4},  {-8, -6},
                                {-6, -8},  {-4, -8},  {-4, -8},  {-4, -6},  {-4, -6},  {-4, -6},  {0, -10},  {0, -10},
                                {0, -10},  {-4, -14}, {-4, -14}, {-4, -14}, {-4, -12}, {-4, -12}, {-8, -12}, {-12, -8},
                                {-12, -4}, {-12, -4}, {-14, -4}, {-14, -4}, {-14, -4}, {-10, 0},  {-10, 0}};
    const Selected pen(dc, GetStockPen(StockPen::Black));
    Ellipse(dc, pivot.x - 8, pivot.y - 8, pivot.x + 9, pivot.y + 9);
    const POINT across[] = {{pivot.x - 7, pivot.y}, {pivot.x + 8, pivot.y}};
    const POINT down[] = {{pivot.x, pivot.y - 7}, {pivot.x, pivot.y + 8}};
    Polyline(dc, across);
    Polyline(dc, down);

    // Each arrow is turned or mirrored: x and y of a point on it are these products.
    struct Turn {
        int xx, xy, yx, yy;
    };
    const auto placed = [](std::span<const POINT> points, POINT at, const Turn& turn) {
        std::vector<POINT> result;
        for (const POINT& p : points)
            result.push_back({at.x + turn.xx * p.x + turn.xy * p.y, at.y + turn.yx * p.x + turn.yy * p.y});
        return result;
    };
    constexpr Turn sides[] = {{0, 1, -1, 0}, {1, 0, 0, 1}, {0, 1, 1, 0}, {-1, 0, 0, 1}};
    constexpr Turn corners[] = {{1, 0, 0, 1}, {-1, 0, 0, 1}, {-1, 0, 0, -1}, {1, 0, 0, -1}};
    const auto places = around(frame);
    for (int i = 0; i < 4; ++i) {
        PolyBezier(dc, placed(curved, places[2 * i], corners[i]));
        Polyline(dc, placed(straight, places[2 * i + 1], sides[i]));
    }
}

// ---- what lies under the mouse --------------------------------------------------------------------------------------

int ClassifyScaleHandlePoint(const RECT& frame, POINT point) { return firstNear(around(frame), point); }

int ClassifyRotateMarkPoint(const RECT& frame, POINT point) {
    constexpr POINT offsets[] = {{-8, -8}, {0, -10}, {8, -8}, {10, 0}, {8, 8}, {0, 10}, {-8, 8}, {-10, 0}};
    auto places = around(frame);
    for (int i = 0; i < 8; ++i)
        places[i] = {places[i].x + offsets[i].x, places[i].y + offsets[i].y};
    return firstNear(places, point);
}

int ClassifyRectPoint(const Quadrilateral& frame, POINT point) {
    for (const int handle : {5, 1, 3, 7, 9, 4, 6, 8, 2})
        if (isNear(GetHandlePoint(frame, handle), point)) return handle;
    return noHandle;
}

bool IsNearPoint(IVnxMapper& mapper, POINT a, POINT b, int pixels) {
    const POINT points[] = {a, b};
    POINT mapped[2];
    mapper.TransformPoints(points, mapped, 2);
    return isNear(mapped[0], mapped[1], pixels);
}
