// Lines, polygons, curves and paths of enhanced metafiles.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/graphics/context.h"
#include "platform/graphics/metafiles/emf_play.h"

namespace {
// Points of 32 bits or, in the compact records, of 16 bits.
std::vector<POINT> readPoints(EmfPlay& p, size_t count, bool small) {
    std::vector<POINT> points;
    // Tests the count before reserving memory, so a damaged number can't demand a huge array. With
    // 300 bytes left, at most 75 small points fit, and a count of 100 gives an empty result, which
    // the callers treat as failure.
    if (count > p.in.left() / (small ? 4 : 8)) return points;
    points.reserve(count);
    for (; count > 0; --count) {
        // The declarators are evaluated from left to right, so x is read before y, as they are
        // stored.
        const double x = small ? p.in.i16() : p.in.i32(), y = small ? p.in.i16() : p.in.i32();
        points.push_back(p.state.point({x, y}));
    }
    return points;
}

// The GDI function is a template argument, so one body serves each record with a single list of
// points. The 16 bytes skipped are the bounds, which aren't needed here. The points are already in
// target units when draw gets them.
template <auto draw, bool small>
bool poly(EmfPlay& p) {
    p.in.skip(16);
    const std::vector<POINT> points = readPoints(p, p.in.u32(), small);
    p.state.usePen();
    return !points.empty() && draw(p.dc, points);
}

// Count is the type that the GDI function expects: DWORD for PolyPolyline, int for PolyPolygon.
template <auto draw, typename Count, bool small>
bool manyPolys(EmfPlay& p) {
    p.in.skip(16);
    std::vector<Count> counts(std::min<size_t>(p.in.u32(), p.in.left() / 4));
    // The total stands between the number of shapes and their counts, so it must be read before
    // the loop, although it is needed only after it.
    const size_t total = p.in.u32();
    for (Count& count : counts)
        count = Count(p.in.u32());
    const std::vector<POINT> points = readPoints(p, total, small);
    p.state.usePen();
    return !points.empty() && draw(p.dc, points, counts);
}

template <bool small>
bool polyDraw(EmfPlay& p) {
    // Close is a flag added to Line or Bezier: 3 is a line that also closes the figure. Move has
    // the bits of both Line and Bezier, so kinds are compared as whole values and not tested bit
    // by bit.
    enum { Close = 1, Line = 2, Bezier = 4, Move = 6 };
    p.in.skip(16);
    const size_t count = p.in.u32();
    const std::vector<POINT> points = readPoints(p, count, small);
    // One byte for each point, stored after all of the points.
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
        // CloseFigure() works only while a path is being made. Elsewhere it fails, and a line back
        // to the start of the figure closes it.
        if (kinds[i] & Close && !CloseFigure(p.dc)) LineTo(p.dc, start.x, start.y);
    }
    return true;
}

// ---- boxes and arcs ---------------------------------------------------------------------------------------------
// In these files right and bottom edge belong to the box.

RECT wholeBox(const EmfPlay& p, const RECT& logical) {
    RECT box = p.state.box(logical);
    // Ellipse(), Rectangle() and RoundRect() leave out the right and bottom edge, so one pixel of
    // the target is added. With one unit per pixel, a box from 0 to 9 becomes 0 to 10 and covers
    // pixels 0 to 9.
    box.right += p.state.unitsPerPixel;
    box.bottom += p.state.unitsPerPixel;
    return box;
}

// An ellipse in logical units. It is kept in doubles so that nothing is rounded before the
// transform to the target.
struct Oval {
    RealPoint center;
    double radiusX, radiusY;

    explicit Oval(const RECT& box)
        : center{(double(box.left) + box.right) / 2, (double(box.top) + box.bottom) / 2}
        , radiusX((double(box.right) - box.left) / 2)
        , radiusY((double(box.bottom) - box.top) / 2) {}
    RealPoint at(double angle) const {
        return {center.x + radiusX * std::cos(angle), center.y + radiusY * std::sin(angle)};
    }
    double angleOf(RealPoint ray) const {
        // Gives the angle for which at() lies on the ray, which differs from the ray's own angle
        // unless the radii are equal. For radii 2 and 1 and a ray through (1, 1) from the center
        // it is atan2(2, 1), about 63 degrees, and at() returns about (0.89, 0.89), again on the
        // diagonal.
        return std::atan2((ray.y - center.y) * std::abs(radiusX), (ray.x - center.x) * std::abs(radiusY));
    }
};

// A starting point, then two control points and an end for each quarter of the ellipse and for the rest.
std::vector<POINT> piece(const EmfPlay& p, const Oval& oval, double first, double sweep) {
    constexpr double quarter = std::numbers::pi / 2;
    // The small subtraction keeps rounding errors from adding a piece, so a full turn gives
    // exactly 4. A sweep of 200 degrees gives 3 pieces of about 67 degrees. At least one piece is
    // made, so callers can use the first point of the result.
    const int count = std::max(int(std::ceil(std::abs(sweep) / quarter - 1e-6)), 1);
    // The usual distance of the control points for an arc drawn as a Bézier curve, as a part of
    // the radius: about 0.552 for a quarter. It has the sign of the step, so arcs in both
    // directions work.
    const double step = sweep / count, reach = 4.0 / 3 * std::tan(step / 4);
    // Takes the point on the ellipse and moves it along the tangent there. Both control points
    // come from this: forwards from the start of a piece and backwards from its end.
    const auto at = [&](double angle, double along) {
        const RealPoint on = oval.at(angle);
        return p.state.point(
            {on.x - along * oval.radiusX * std::sin(angle), on.y + along * oval.radiusY * std::cos(angle)});
    };
    std::vector<POINT> points{at(first, 0)};
    for (int i = 0; i < count; ++i) {
        const double from = first + step * i, to = from + step;
        points.insert(points.end(), {at(from, reach), at(to, -reach), at(to, 0)});
    }
    return points;
}

// Adds the shape to the current path, or draws it as a path of its own. The current position isn't changed.
template <typename Draw>
bool closedFigure(EmfPlay& p, POINT start, const Draw& draw) {
    // If the metafile has a path open, the figure is only added to it, and a later record decides
    // how the path is drawn. Beginning another path here would discard what has been collected.
    const bool inPath = contexts().find(p.dc)->makesPath();
    POINT position;
    GetCurrentPositionEx(p.dc, &position);
    p.state.usePen();
    // The path has to be open before MoveToEx(), so that the figure's starting point belongs to
    // it.
    if (!inPath) BeginPath(p.dc);
    MoveToEx(p.dc, start.x, start.y);
    draw();
    CloseFigure(p.dc);
    if (inPath) return true;
    const bool done = EndPath(p.dc) && StrokeAndFillPath(p.dc);
    MoveToEx(p.dc, position.x, position.y);
    return done;
}

bool ovalFigure(EmfPlay& p, const Oval& oval) {
    // Used where the transform turns the shape, since Ellipse() can only draw in an upright box.
    // The 13 points are a start and three more for each quarter.
    const std::vector<POINT> curve = piece(p, oval, 0, 2 * std::numbers::pi);
    return closedFigure(p, curve[0], [&] { PolyBezierTo(p.dc, std::span(curve).subspan(1)); });
}

// A line to the first point, followed by the curve.
bool goOnWith(EmfPlay& p, std::span<const POINT> curve) {
    p.state.usePen();
    // PolyBezierTo() begins at the current position, so the line has to bring it to the start of
    // the curve first. For round rectangles, these lines are the straight edges.
    return LineTo(p.dc, curve[0].x, curve[0].y) && PolyBezierTo(p.dc, curve.subspan(1));
}

// What is drawn besides the arc: nothing, a straight line between its ends, two lines by way of
// the center, or a line from the current position to its start.
enum class Ends { Open, Chord, Pie, FromPosition };

template <Ends ends>
bool arc(EmfPlay& p) {
    const Oval oval(p.rect());
    const double first = oval.angleOf(p.finePoint());
    double sweep = oval.angleOf(p.finePoint()) - first;
    if (p.in.failed()) return false;
    // With y downwards, growing angles run clockwise; in a mirrored picture it is the reverse.
    constexpr double full = 2 * std::numbers::pi;
    const Matrix& matrix = p.state.matrix();
    const bool flipped = matrix.area() < 0;
    // Makes the sign of the sweep fit the direction. From 0 to 90 degrees, the sweep stays 90 if
    // angles have to grow and becomes -270 if they have to fall. Two equal rays give 0, which
    // becomes the whole ellipse in either direction.
    if (p.state.now.clockwise != flipped) {
        if (sweep <= 0) sweep += full;
    } else if (sweep >= 0) {
        sweep -= full;
    }
    const std::vector<POINT> curve = piece(p, oval, first, sweep);
    p.state.usePen();
    if (ends == Ends::Open) return PolyBezier(p.dc, curve);
    if (ends == Ends::FromPosition) return goOnWith(p, curve);
    return closedFigure(p, curve[0], [&] {
        PolyBezierTo(p.dc, std::span(curve).subspan(1));
        const POINT center = p.state.point(oval.center);
        // Only the line to the center is drawn here. CloseFigure() in closedFigure() adds the last
        // edge, from the center for a pie and between the ends of the arc for a chord.
        if (ends == Ends::Pie) LineTo(p.dc, center.x, center.y);
    });
}

bool angleArc(EmfPlay& p) {
    const RealPoint center = p.finePoint();
    const double radius = p.in.u32(), first = p.real(), sweep = std::clamp(double(p.real()), -360.0, 360.0);
    if (p.in.failed()) return false;
    Oval oval(RECT{});
    oval.center = center;
    oval.radiusX = oval.radiusY = radius;
    constexpr double degree = std::numbers::pi / 180;
    // The record counts degrees counterclockwise, while the angles of Oval grow clockwise with y
    // downwards, hence the minus signs. A start of 90 degrees becomes -90, which is the point
    // above the center.
    return goOnWith(p, piece(p, oval, -first * degree, -sweep * degree));
}

bool ellipse(EmfPlay& p) {
    const RECT box = p.rect();
    if (p.state.matrix().isTurned()) return ovalFigure(p, Oval(box));
    p.state.usePen();
    const RECT target = wholeBox(p, box);
    return Ellipse(p.dc, target.left, target.top, target.right, target.bottom);
}

bool rectangle(EmfPlay& p) {
    const RECT box = p.rect();
    p.state.usePen();
    if (p.state.matrix().isTurned()) {
        const double left = box.left, top = box.top, right = box.right, bottom = box.bottom;
        std::vector<POINT> corners;
        // The corners go around the rectangle; in another order the edges of the polygon would
        // cross.
        for (const RealPoint& corner :
             {RealPoint{left, top}, RealPoint{right, top}, RealPoint{right, bottom}, RealPoint{left, bottom}})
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
    if (!p.state.matrix().isTurned()) {
        const RECT target = wholeBox(p, box);
        // Only the scale applies to the size of the corners. Converting it as a point would add
        // the origin of the transform.
        const POINT corner = {cut(width * p.state.matrix().scaleX()), cut(height * p.state.matrix().scaleY())};
        return RoundRect(p.dc, target.left, target.top, target.right, target.bottom, corner.x, corner.y);
    }
    // Half the size of the corner ellipse, limited to half the box so that neighbouring corners
    // don't overlap. A corner width of 300 in a box 100 wide gives 50.
    const double x = std::min(std::abs(width), double(box.width())) / 2,
                 y = std::min(std::abs(height), double(box.height())) / 2;
    std::vector<std::vector<POINT>> corners;
    // The corners run clockwise from the bottom right, each starting where the edge from the one
    // before ends: bottom right from 0 degrees, bottom left from 90, top left from 180, top right
    // from 270. Closing the figure adds the right edge.
    for (int corner = 0; corner < 4; ++corner) {
        Oval oval(RECT{});
        oval.center = {corner == 0 || corner == 3 ? box.right - x : box.left + x,
                       corner < 2 ? box.bottom - y : box.top + y};
        oval.radiusX = x;
        oval.radiusY = y;
        corners.push_back(piece(p, oval, corner * std::numbers::pi / 2, std::numbers::pi / 2));
    }
    return closedFigure(p, corners[0][0], [&] {
        for (const auto& curve : corners)
            goOnWith(p, curve);
    });
}

// ---- colours between corners ------------------------------------------------------------------------------------

// A turned rectangle can't be stored as a rectangle; two triangles show the same colours.
void addTriangles(std::vector<TRIVERTEX>& corners, std::vector<DWORD>& mesh, const EmfPlay& p, const TRIVERTEX& a,
                  const TRIVERTEX& b, bool horizontal) {
    // The two corners that the record doesn't store take their colours from the stored ones. In a
    // horizontal gradient the colour depends on x, so the corner at b.x gets the colour of b;
    // otherwise it depends on y, and that corner, at a.y, gets the colour of a.
    TRIVERTEX right = horizontal ? b : a, left = horizontal ? a : b;
    right.x = b.x, right.y = a.y;
    left.x = a.x, left.y = b.y;
    for (TRIVERTEX corner : {a, right, b, left}) {
        const POINT at = p.state.point({double(corner.x), double(corner.y)});
        corner.x = at.x, corner.y = at.y;
        corners.push_back(corner);
    }
    // Index of the first of the four corners just added. For the second rectangle it is 4, which
    // gives the triangles 4, 5, 7 and 5, 6, 7 with a common diagonal.
    const DWORD first = DWORD(corners.size()) - 4;
    for (DWORD corner : {0, 1, 3, 1, 2, 3})
        mesh.push_back(first + corner);
}

bool gradientFill(EmfPlay& p) {
    p.in.skip(16);
    const size_t cornerCount = p.in.u32(), meshCount = p.in.u32();
    const UINT mode = p.in.u32();
    constexpr size_t most = 4096; // more wouldn't be visible
    // A corner takes 16 bytes: two coordinates of 4 bytes and four colour values of 2. The limits
    // are tested before the arrays are made.
    if (cornerCount > p.in.left() / 16 || mode > GRADIENT_FILL_TRIANGLE || meshCount > most) return false;
    std::vector<TRIVERTEX> corners(cornerCount);
    for (TRIVERTEX& corner : corners) {
        corner.x = p.in.i32(), corner.y = p.in.i32();
        for (WORD TRIVERTEX::*value : {&TRIVERTEX::Red, &TRIVERTEX::Green, &TRIVERTEX::Blue, &TRIVERTEX::Alpha})
            corner.*value = p.in.u16();
    }
    // A triangle has three indices, a rectangle two for opposite corners.
    std::vector<DWORD> mesh(meshCount * (mode == GRADIENT_FILL_TRIANGLE ? 3 : 2));
    for (DWORD& index : mesh)
        index = p.in.u32();
    // Indices are compared with the number of corners before any is used, since addTriangles()
    // gets its corners through them.
    if (p.in.failed() || std::ranges::any_of(mesh, [&](DWORD index) { return index >= cornerCount; })) return false;
    if (mode != GRADIENT_FILL_TRIANGLE && p.state.matrix().isTurned()) {
        std::vector<TRIVERTEX> turned;
        std::vector<DWORD> triangles;
        for (size_t i = 0; i < mesh.size(); i += 2)
            addTriangles(turned, triangles, p, corners[mesh[i]], corners[mesh[i + 1]], mode == GRADIENT_FILL_RECT_H);
        return GradientFill(p.dc, turned, triangles, GRADIENT_FILL_TRIANGLE);
    }
    // Each corner is converted once, however many shapes of the mesh refer to it.
    for (TRIVERTEX& corner : corners) {
        const POINT at = p.state.point({double(corner.x), double(corner.y)});
        corner.x = at.x, corner.y = at.y;
    }
    return GradientFill(p.dc, corners, mesh, mode);
}

template <auto call>
bool withPen(EmfPlay& p) {
    // The pen is brought up to date when the path is drawn, not when it is made, so a pen or
    // transform set in between takes effect.
    p.state.usePen();
    return call(p.dc);
}

// Connects record types with the functions that play them. Each returns whether it succeeded. The
// types ending in 16 use the same templates, with compact points.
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
         // Read into a variable, because the last argument below also reads from the record and
         // the order in which arguments are evaluated isn't fixed.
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
         const bool done = SelectClipPath(p.dc, int(p.in.u32()));
         // Runs after the new clip has been selected, whether or not that succeeded; the result
         // reported is that of the selection.
         p.table.keepCallersClip(p.dc);
         return done;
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

// The table is static, so the span stays valid while the program runs.
std::span<const EmfEntry> emfShapes() { return entries; }
