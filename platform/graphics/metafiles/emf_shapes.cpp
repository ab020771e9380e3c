// Lines, polygons, curves and paths of enhanced metafiles.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/graphics/metafiles/emf_play.h"

namespace {
// Points of 32 or, in the records for small pictures, of 16 bits.
std::vector<POINT> readPoints(EmfPlay& p, size_t count, bool small) {
    std::vector<POINT> points;
    if (count > p.in.left() / (small ? 4 : 8)) return points;
    points.reserve(count);
    for (; count > 0; --count) {
        const double x = small ? p.in.i16() : p.in.i32(), y = small ? p.in.i16() : p.in.i32();
        points.push_back(p.state.point({x, y}));
    }
    return points;
}

template <auto draw, bool small>
bool poly(EmfPlay& p) {
    p.in.skip(16);
    const std::vector<POINT> points = readPoints(p, p.in.u32(), small);
    p.state.usePen();
    return !points.empty() && draw(p.dc, points);
}

template <auto draw, typename Count, bool small>
bool manyPolys(EmfPlay& p) {
    p.in.skip(16);
    std::vector<Count> counts(std::min<size_t>(p.in.u32(), p.in.left() / 4));
    const size_t total = p.in.u32();
    for (Count& count : counts)
        count = Count(p.in.u32());
    const std::vector<POINT> points = readPoints(p, total, small);
    p.state.usePen();
    return !points.empty() && draw(p.dc, points, counts);
}

template <bool small>
bool polyDraw(EmfPlay& p) {
    enum { Close = 1, Line = 2, Bezier = 4, Move = 6 };
    p.in.skip(16);
    const size_t count = p.in.u32();
    const std::vector<POINT> points = readPoints(p, count, small);
    const auto kinds = p.in.bytes(count);
    if (points.empty() || kinds.size() != count) return false;
    p.state.usePen();
    POINT start = points[0];
    for (size_t i = 0; i < count; ++i) {
        const int kind = kinds[i] & ~Close;
        if (kind == Move) {
            start = points[i];
            MoveToEx(p.dc, start.x, start.y);
        } else if (kind == Line) {
            LineTo(p.dc, points[i].x, points[i].y);
        } else if (kind == Bezier && i + 2 < count) {
            PolyBezierTo(p.dc, std::span(points).subspan(i, 3));
            i += 2;
        }
        if (kinds[i] & Close && !CloseFigure(p.dc)) LineTo(p.dc, start.x, start.y);
    }
    return true;
}

// ---- boxes and arcs ---------------------------------------------------------------------------------------------
// In these files right and bottom edge belong to the box.

RECT wholeBox(const EmfPlay& p, const RECT& logical) {
    RECT box = p.state.box(logical);
    box.right += p.state.unitsPerPixel;
    box.bottom += p.state.unitsPerPixel;
    return box;
}

struct Oval {
    FinePoint center;
    double radiusX, radiusY;

    explicit Oval(const RECT& box)
        : center{(double(box.left) + box.right) / 2, (double(box.top) + box.bottom) / 2}
        , radiusX((double(box.right) - box.left) / 2)
        , radiusY((double(box.bottom) - box.top) / 2) {}
    FinePoint at(double angle) const {
        return {center.x + radiusX * std::cos(angle), center.y + radiusY * std::sin(angle)};
    }
    double angleOf(FinePoint ray) const {
        return std::atan2((ray.y - center.y) * std::abs(radiusX), (ray.x - center.x) * std::abs(radiusY));
    }
};

std::vector<POINT> piece(const EmfPlay& p, const Oval& oval, double first, double sweep) {
    const double size = std::max(std::abs(oval.radiusX) * p.state.matrix().scaleX(),
                                 std::abs(oval.radiusY) * p.state.matrix().scaleY());
    const int steps = std::clamp(int(std::sqrt(std::min(size, 1e9)) * std::abs(sweep)) + 4, 4, 2000);
    std::vector<POINT> points;
    for (int i = 0; i <= steps; ++i)
        points.push_back(p.state.point(oval.at(first + sweep * i / steps)));
    return points;
}

enum class Ends { Open, Chord, Pie, FromPosition };

template <Ends ends>
bool arc(EmfPlay& p) {
    const Oval oval(p.rect());
    const double first = oval.angleOf(p.finePoint());
    double sweep = oval.angleOf(p.finePoint()) - first;
    if (p.in.failed()) return false;
    // Where rows count downwards growing angles go clockwise, in a flipped picture the other way round.
    constexpr double full = 2 * std::numbers::pi;
    const Matrix& matrix = p.state.matrix();
    const bool flipped = matrix.xx * matrix.yy - matrix.xy * matrix.yx < 0;
    if (p.state.now.clockwise != flipped) {
        if (sweep <= 0) sweep += full;
    } else if (sweep >= 0) {
        sweep -= full;
    }
    std::vector<POINT> points = piece(p, oval, first, sweep);
    p.state.usePen();
    if (ends == Ends::Open) return Polyline(p.dc, points);
    if (ends == Ends::FromPosition) return PolylineTo(p.dc, points);
    if (ends == Ends::Pie) points.push_back(p.state.point(oval.center));
    return Polygon(p.dc, points);
}

bool angleArc(EmfPlay& p) {
    const FinePoint center = p.finePoint();
    const double radius = p.in.u32(), first = p.real(), sweep = std::clamp(double(p.real()), -360.0, 360.0);
    if (p.in.failed()) return false;
    Oval oval(RECT{});
    oval.center = center;
    oval.radiusX = oval.radiusY = radius;
    constexpr double degree = std::numbers::pi / 180;
    p.state.usePen();
    return PolylineTo(p.dc, piece(p, oval, -first * degree, -sweep * degree));
}

bool ellipse(EmfPlay& p) {
    const RECT box = p.rect();
    p.state.usePen();
    if (p.state.matrix().turned()) return Polygon(p.dc, piece(p, Oval(box), 0, 2 * std::numbers::pi));
    const RECT target = wholeBox(p, box);
    return Ellipse(p.dc, target.left, target.top, target.right, target.bottom);
}

bool rectangle(EmfPlay& p) {
    const RECT box = p.rect();
    p.state.usePen();
    if (p.state.matrix().turned()) {
        const double left = box.left, top = box.top, right = box.right, bottom = box.bottom;
        std::vector<POINT> corners;
        for (const FinePoint& corner :
             {FinePoint{left, top}, FinePoint{right, top}, FinePoint{right, bottom}, FinePoint{left, bottom}})
            corners.push_back(p.state.point(corner));
        return Polygon(p.dc, corners);
    }
    const RECT target = wholeBox(p, box);
    return Rectangle(p.dc, target.left, target.top, target.right, target.bottom);
}

bool roundRect(EmfPlay& p) {
    const RECT box = p.rect();
    const double width = p.in.i32(), height = p.in.i32();
    p.state.usePen();
    if (!p.state.matrix().turned()) {
        const RECT target = wholeBox(p, box);
        const POINT corner = {cut(width * p.state.matrix().scaleX()), cut(height * p.state.matrix().scaleY())};
        return RoundRect(p.dc, target.left, target.top, target.right, target.bottom, corner.x, corner.y);
    }
    std::vector<POINT> points;
    const double x = std::min(std::abs(width), double(box.width())) / 2,
                 y = std::min(std::abs(height), double(box.height())) / 2;
    for (int corner = 0; corner < 4; ++corner) {
        Oval oval(RECT{});
        oval.center = {corner == 0 || corner == 3 ? box.right - x : box.left + x,
                       corner < 2 ? box.bottom - y : box.top + y};
        oval.radiusX = x;
        oval.radiusY = y;
        const auto quarter = piece(p, oval, corner * std::numbers::pi / 2, std::numbers::pi / 2);
        points.insert(points.end(), quarter.begin(), quarter.end());
    }
    return Polygon(p.dc, points);
}

// ---- colours between corners ------------------------------------------------------------------------------------

struct Vertex {
    FinePoint at;
    int red = 0, green = 0, blue = 0; // 16 bits

    Vertex between(const Vertex& other, double part) const {
        const auto mix = [part](double a, double b) { return a + (b - a) * part; };
        return {{mix(at.x, other.at.x), mix(at.y, other.at.y)},
                int(mix(red, other.red)),
                int(mix(green, other.green)),
                int(mix(blue, other.blue))};
    }
    COLORREF color() const { return RGB(red >> 8, green >> 8, blue >> 8); }
};

void fillBand(EmfPlay& p, const Vertex& a, const Vertex& b, bool horizontal) {
    const int span = std::max({std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
    const int steps = std::clamp(span >> 8, 1, 256);
    for (int i = 0; i < steps; ++i) {
        const Vertex from = a.between(b, double(i) / steps), to = a.between(b, double(i + 1) / steps);
        const POINT first = p.state.point(horizontal ? FinePoint{from.at.x, a.at.y} : FinePoint{a.at.x, from.at.y}),
                    last = p.state.point(horizontal ? FinePoint{to.at.x, b.at.y} : FinePoint{b.at.x, to.at.y});
        FillSolidRect(p.dc,
                      {std::min(first.x, last.x), std::min(first.y, last.y), std::max(first.x, last.x),
                       std::max(first.y, last.y)},
                      a.between(b, (i + 0.5) / steps).color());
    }
}

void fillTriangle(EmfPlay& p, const Vertex& a, const Vertex& b, const Vertex& c, int depth) {
    if (depth > 0) {
        const Vertex ab = a.between(b, 0.5), bc = b.between(c, 0.5), ca = c.between(a, 0.5);
        fillTriangle(p, a, ab, ca, depth - 1);
        fillTriangle(p, ab, b, bc, depth - 1);
        fillTriangle(p, ca, bc, c, depth - 1);
        fillTriangle(p, ab, bc, ca, depth - 1);
        return;
    }
    const HBRUSH brush = CreateSolidBrush(a.between(b, 0.5).between(c, 1.0 / 3).color());
    const HBRUSH old = SelectObject(p.dc, brush);
    Polygon(p.dc, std::vector<POINT>{p.state.point(a.at), p.state.point(b.at), p.state.point(c.at)});
    SelectObject(p.dc, old);
    DeleteObject(brush);
}

bool gradientFill(EmfPlay& p) {
    enum { Horizontal, Vertical, Triangles };
    p.in.skip(16);
    const size_t vertexCount = p.in.u32(), meshCount = p.in.u32();
    const uint32_t mode = p.in.u32();
    constexpr size_t most = 4096; // more would only cost time
    if (vertexCount > p.in.left() / 16 || mode > Triangles || meshCount > most) return false;
    std::vector<Vertex> vertices(vertexCount);
    for (Vertex& vertex : vertices) {
        vertex = {p.finePoint(), p.in.u16(), p.in.u16(), p.in.u16()};
        p.in.skip(2);
    }
    const HPEN pen = SelectObject(p.dc, GetStockPen(StockPen::Null));
    for (size_t i = 0; i < meshCount; ++i) {
        const size_t a = p.in.u32(), b = p.in.u32(), c = mode == Triangles ? p.in.u32() : 0;
        if (p.in.failed() || std::max({a, b, c}) >= vertexCount) break;
        if (mode == Triangles)
            fillTriangle(p, vertices[a], vertices[b], vertices[c], meshCount > 16 ? 2 : 4);
        else
            fillBand(p, vertices[a], vertices[b], mode == Horizontal);
    }
    SelectObject(p.dc, pen);
    return true;
}

template <auto call>
bool withPen(EmfPlay& p) {
    p.state.usePen();
    return call(p.dc);
}

constexpr EmfEntry entries[] = {
    {Emf::PolyBezier, poly<PolyBezier, false>},
    {Emf::Polygon, poly<Polygon, false>},
    {Emf::Polyline, poly<Polyline, false>},
    {Emf::PolyBezierTo, poly<PolyBezierTo, false>},
    {Emf::PolylineTo, poly<PolylineTo, false>},
    {Emf::PolyPolyline, manyPolys<PolyPolyline, DWORD, false>},
    {Emf::PolyPolygon, manyPolys<PolyPolygon, int, false>},
    {Emf::SetPixel,
     [](EmfPlay& p) {
         const POINT at = p.point();
         return SetPixel(p.dc, at.x, at.y, p.color()) != CLR_INVALID;
     }},
    {Emf::MoveTo,
     [](EmfPlay& p) {
         const POINT at = p.point();
         return MoveToEx(p.dc, at.x, at.y);
     }},
    {Emf::AngleArc, angleArc},
    {Emf::Ellipse, ellipse},
    {Emf::Rectangle, rectangle},
    {Emf::RoundRect, roundRect},
    {Emf::Arc, arc<Ends::Open>},
    {Emf::Chord, arc<Ends::Chord>},
    {Emf::Pie, arc<Ends::Pie>},
    {Emf::ExtFloodFill,
     [](EmfPlay& p) {
         const POINT at = p.point();
         const COLORREF color = p.color();
         return ExtFloodFill(p.dc, at.x, at.y, color, p.in.u32() == 1);
     }},
    {Emf::LineTo,
     [](EmfPlay& p) {
         const POINT at = p.point();
         p.state.usePen();
         return LineTo(p.dc, at.x, at.y);
     }},
    {Emf::ArcTo, arc<Ends::FromPosition>},
    {Emf::PolyDraw, polyDraw<false>},
    {Emf::BeginPath, [](EmfPlay& p) { return BeginPath(p.dc); }},
    {Emf::EndPath, [](EmfPlay& p) { return EndPath(p.dc); }},
    {Emf::CloseFigure, [](EmfPlay& p) { return CloseFigure(p.dc); }},
    {Emf::FillPath, withPen<FillPath>},
    {Emf::StrokeAndFillPath, withPen<StrokeAndFillPath>},
    {Emf::StrokePath, withPen<StrokePath>},
    {Emf::FlattenPath, [](EmfPlay&) { return true; }},
    {Emf::SelectClipPath,
     [](EmfPlay& p) {
         const int mode = int(p.in.u32());
         const HRGN region = PathToRegion(p.dc);
         if (!region) return false;
         p.table.combineClip(p.dc, region, mode);
         return DeleteObject(region);
     }},
    {Emf::AbortPath, [](EmfPlay& p) { return AbortPath(p.dc); }},
    {Emf::PolyBezier16, poly<PolyBezier, true>},
    {Emf::Polygon16, poly<Polygon, true>},
    {Emf::Polyline16, poly<Polyline, true>},
    {Emf::PolyBezierTo16, poly<PolyBezierTo, true>},
    {Emf::PolylineTo16, poly<PolylineTo, true>},
    {Emf::PolyPolyline16, manyPolys<PolyPolyline, DWORD, true>},
    {Emf::PolyPolygon16, manyPolys<PolyPolygon, int, true>},
    {Emf::PolyDraw16, polyDraw<true>},
    {Emf::GradientFill, gradientFill},
};
} // namespace

std::span<const EmfEntry> emfShapes() { return entries; }
