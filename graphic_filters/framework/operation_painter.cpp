/*
 * Draws the operations of a picture with GDI calls on a device context. perform() offers each
 * operation to the structure and the attributes first, which only change state; what remains is
 * drawn with that state, so the order of the operations matters. Between a begin and its end,
 * shapes are gathered into one outline, which the end draws as an area or a line, or keeps as a
 * region for clipping. draw() selects pen and brush and tries a simple call before it resorts to a
 * path.
 */
#include "graphic_filters/framework/operation_painter.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/driver_support/operation_comment.h"
#include "graphic_filters/geometry/colors.h"

namespace {
// A Shape payload decides alone, whatever the element is: of these, only round rectangles are
// filled.
bool isArea(Element element, const Payload& payload) {
    if (const auto* shape = std::get_if<Shape>(&payload)) return shape->kind == Shape::RoundRectangle;
    switch (element) {
    case Element::Polygon:
    case Element::PolygonSet:
    case Element::Rectangle:
    case Element::Circle:
    case Element::Ellipse:
    case Element::Arc3PointClose:
    case Element::ArcCenterClose:
    case Element::EllipticalArcClose: return true;
    default: return false;
    }
}

// The limits keep the result within an int, whose largest value is about 2.1e9. Halves are rounded
// away from zero: 2.5 gives 3.
int wholeUnits(double value) { return int(std::lround(std::clamp(value, -1e9, 1e9))); }

// Types 0 and 1 are both solid, 2 is dashed and 5 is dash-dot-dot. Others, including negative
// types without a definition, become solid.
int penStyleOf(int lineType) {
    constexpr int styles[] = {PS_SOLID, PS_SOLID, PS_DASH, PS_DOT, PS_DASHDOT, PS_DASHDOTDOT};
    return lineType >= 0 && lineType < int(std::size(styles)) ? styles[lineType] : PS_SOLID;
}
} // namespace

POINT PaintPlace::point(const RealPoint& point) const { return {wholeUnits(x(point.x)), wholeUnits(y(point.y))}; }
// Uses the geometric mean of the scales, as a pen has one width for all directions: scales of 2
// and -8 make a unit 4 wide. A mirrored axis has a negative scale, hence abs().
double PaintPlace::length(double units) const { return units * std::sqrt(std::abs(scaleX * scaleY)); }

OperationPainter::OperationPainter(HDC dc, const PaintPlace& place)
    : dc(dc)
    , place(place) {
    // The gaps in dashes and hatches, and the ground of texts, thus leave visible what lies below.
    SetBkMode(dc, TRANSPARENT);
}

COLORREF OperationPainter::colorOf(const ColorValue& color) const { return rgbOf(color, colors); }

// Areas are outlined with the edge attributes, lines with the line attributes. The cap and the
// miter limit come from the line attributes in both cases.
void OperationPainter::selectPen(Paint paint) {
    const bool isEdge = paint == Paint::Area;
    if (isEdge && !attributes.edge.isVisible) {
        SelectObject(dc, GetStockPen(StockPen::Null));
        return;
    }
    const LineAttributes& line = attributes.line;
    const EdgeAttributes& edge = attributes.edge;
    const int type = isEdge ? edge.type : line.type, join = isEdge ? edge.join : line.join;
    const COLORREF color = colorOf(isEdge ? edge.color : line.color);
    const int width = wholeUnits(place.length(isEdge ? edge.width : line.width));
    // Only negative types get into the map, so a picture's own dashes can't replace a predefined
    // type.
    const auto own = dashes.find(type);
    constexpr int joins[] = {PS_JOIN_MITER, PS_JOIN_ROUND, PS_JOIN_BEVEL};
    constexpr int caps[] = {PS_ENDCAP_FLAT, PS_ENDCAP_ROUND, PS_ENDCAP_SQUARE, PS_ENDCAP_SQUARE, PS_ENDCAP_SQUARE};
    // Both tables are indexed directly: join must be 0 to 2 and the cap style 0 to 4, of which 2
    // to 4 all become square.
    const int style = joins[join] | caps[line.startCap.style];
    CPen made;
    if (own != dashes.end()) {
        std::vector<DWORD> lengths;
        for (double length : own->second)
            lengths.push_back(DWORD(std::max(wholeUnits(place.length(length)), 1)));
        // Only geometric pens take caps and joins, and they need a width, so thin lines get 1.
        // Dashes that round to 0 also become 1 above.
        made = ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | style, std::max(width, 1), color, lengths);
    } else if (width > 0) {
        made = ExtCreatePen(PS_GEOMETRIC | penStyleOf(type) | style, width, color);
    } else {
        // Width 0 gives a pen that is one pixel wide at any scale.
        made = CreatePen(penStyleOf(type), 0, color);
    }
    // The new pen is selected before the assignment releases the former one, because GDI can't
    // delete a pen that is still selected.
    SelectObject(dc, HPEN(made));
    pen = std::move(made);
    if (std::exchange(miterLimit, line.miterLimit) != line.miterLimit) SetMiterLimit(dc, float(miterLimit));
}

void OperationPainter::selectBrush() {
    const FillAttributes& fill = attributes.fill;
    SetPolyFillMode(dc, fill.mode == 1 ? WINDING : ALTERNATE);
    // Gradients are filled already by drawGradient(); only the edge is left.
    if (fill.interior == Interior::Hollow || fill.interior == Interior::Empty || fill.interior == Interior::Gradient) {
        SelectObject(dc, GetStockBrush(StockBrush::Null));
        return;
    }
    constexpr int hatches[] = {HS_HORIZONTAL, HS_VERTICAL, HS_BDIAGONAL, HS_FDIAGONAL, HS_CROSS, HS_DIAGCROSS};
    // Hatches count from 1: 3 gives HS_BDIAGONAL. A number outside 1 to 6 gives a solid brush.
    const bool isHatched = fill.interior == Interior::Hatch && fill.hatch >= 1 && fill.hatch <= int(std::size(hatches));
    const COLORREF color = colorOf(fill.color);
    CBrush made = isHatched ? CreateHatchBrush(hatches[fill.hatch - 1], color) : CreateSolidBrush(color);
    SelectObject(dc, HBRUSH(made));
    brush = std::move(made);
}

// If a contour contains curves, its lines are converted to curves too. So one call draws it, which matters for letters
// with their many short pieces.
std::vector<POINT> OperationPainter::pointsOf(const Outline::Contour& contour) const {
    std::vector<POINT> points;
    points.reserve(contour.points.size());
    for (const RealPoint& point : contour.points)
        points.push_back(place.point(point));
    if (!contour.hasCurves()) return points;
    // PolyBezier takes a start and three points per curve. A contour of one line and one curve has
    // 1 + 1 + 3 points and becomes 1 + 3 + 3.
    std::vector<POINT> curves{points[0]};
    curves.reserve(3 * contour.steps.size() + 1);
    auto next = points.begin() + 1;
    for (const Outline::Step step : contour.steps)
        if (step == Outline::Curve) {
            curves.insert(curves.end(), next, next + 3);
            next += 3;
        } else {
            // With its control points on its ends, the curve is a straight line. The braces copy
            // the last point before the insertion can move the memory.
            curves.insert(curves.end(), {curves.back(), *next, *next});
            ++next;
        }
    return curves;
}

// Makes the outline the current path of the device context, for the caller to stroke, fill or clip
// with. Each contour needs at least one point, its start.
void OperationPainter::layPath(const Outline& outline) {
    BeginPath(dc);
    for (const Outline::Contour& contour : outline.contours()) {
        const std::vector<POINT> points = pointsOf(contour);
        MoveToEx(dc, points[0].x, points[0].y);
        // The drawing calls continue from the current position, so the start must not be passed
        // again.
        const auto rest = std::span(points).subspan(1);
        contour.hasCurves() ? PolyBezierTo(dc, rest) : PolylineTo(dc, rest);
        if (contour.isClosed) CloseFigure(dc);
    }
    EndPath(dc);
}

// Uses a simple drawing call if possible: other programs can edit the resulting objects better than paths.
bool OperationPainter::drawSimple(const Outline& outline, Paint paint) {
    // Polyline and PolyBezier draw one open line; a closed one needs a path to get a join where
    // its ends meet. The outline must not be empty here, which draw() has checked.
    if (paint == Paint::Line && (outline.countContours() > 1 || outline.steps.back() == Outline::Close)) return false;
    const bool isCurve = outline.hasCurves();
    // PolyBezier can't mix in lines, and Polygon knows no curves.
    if (isCurve && (paint == Paint::Area || std::ranges::count(outline.steps, Outline::Line) > 0)) return false;
    std::vector<POINT> points;
    std::vector<int> counts;
    for (const Outline::Contour& contour : outline.contours()) {
        if (paint == Paint::Area && (contour.points.size() < 3 || !contour.isClosed)) return false;
        counts.push_back(int(contour.points.size()));
        for (const RealPoint& point : contour.points)
            points.push_back(place.point(point));
    }
    if (paint == Paint::Line) return isCurve ? PolyBezier(dc, points) : Polyline(dc, points);
    // The counts divide the common list of points: a triangle and a square give 7 points with the
    // counts 3 and 4.
    return counts.size() == 1 ? Polygon(dc, points) : PolyPolygon(dc, points, counts);
}

void OperationPainter::draw(const Outline& outline, Paint paint) {
    if (outline.isEmpty()) return;
    if (paint == Paint::Area && attributes.fill.interior == Interior::Gradient) {
        drawGradient(outline);
        // The edge is drawn after the gradient, so that it isn't covered.
        if (!attributes.edge.isVisible) return;
    }
    selectPen(paint);
    if (paint == Paint::Area) selectBrush();
    // False also comes from a GDI call that failed; the path is then the second attempt.
    if (drawSimple(outline, paint)) return;
    layPath(outline);
    paint == Paint::Line ? StrokePath(dc) : attributes.edge.isVisible ? StrokeAndFillPath(dc) : FillPath(dc);
}

void OperationPainter::drawShape(const Operation& operation) {
    // The shape becomes part of the figure, line or region that is open, and is drawn, if at all,
    // with the attributes in force at its end.
    if (gathers != Gathers::Nothing) return gathered.add(operation);
    draw(outlineOf(operation), isArea(operation.element, operation.payload) ? Paint::Area : Paint::Line);
}

void OperationPainter::useClip() {
    // Starts again from no clipping, because the steps below can only make the clip smaller; a
    // region that was switched off would otherwise keep its effect.
    SelectClipRgn(dc, nullptr);
    if (clipsRectangle && clipRectangle.size() == 2) {
        const POINT a = place.point(clipRectangle[0]), b = place.point(clipRectangle[1]);
        // The corners may come in any order, and a mirrored axis swaps them, so they are sorted
        // here.
        IntersectClipRect(dc, std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y));
    }
    for (const auto& [index, clip] : regions) {
        if (!clip.isUsed) continue;
        // The mode decides what is inside the path when it becomes the clip. It remains set, but
        // selectBrush() sets it again before an area is filled.
        SetPolyFillMode(dc, clip.isWinding ? WINDING : ALTERNATE);
        layPath(clip.outline);
        SelectClipPath(dc, RGN_AND);
    }
}

// Returns true if the operation is dealt with, even if its payload doesn't fit, and false if it is
// left to the attributes or the drawing.
bool OperationPainter::applyStructure(const Operation& operation) {
    const Payload& payload = operation.payload;
    const int* number = std::get_if<int>(&payload);
    switch (operation.element) {
    case Element::BeginFigure:
    case Element::BeginCompoundLine:
        gathered.clear();
        gathers = operation.element == Element::BeginFigure ? Gathers::Figure : Gathers::Line;
        return true;
    case Element::NewRegion: gathered.closeContour(); return true;
    case Element::EndFigure:
        // An end that doesn't match what is being gathered is ignored, and the gathering goes on.
        if (gathers != Gathers::Figure) return true;
        gathers = Gathers::Nothing;
        gathered.closeContour();
        draw(gathered.outline, Paint::Area);
        return true;
    case Element::EndCompoundLine:
        if (gathers != Gathers::Line) return true;
        gathers = Gathers::Nothing;
        draw(gathered.outline, Paint::Line);
        return true;
    case Element::BeginProtectionRegion:
        gathered.clear();
        gathers = Gathers::Region;
        region = number ? *number : 0;
        return true;
    case Element::EndProtectionRegion:
        if (gathers != Gathers::Region) return true;
        gathers = Gathers::Nothing;
        // The fill mode at the end of the region counts. A region begins switched off, also when
        // it replaces one of the same index, and clips only after a RegionIndicator.
        regions[region] = {std::move(gathered.outline), attributes.fill.mode == 1, false};
        gathered.clear();
        return true;
    case Element::RegionIndicator:
        if (const auto* wanted = std::get_if<RegionSwitch>(&payload)) {
            const auto found = regions.find(wanted->index);
            if (found == regions.end()) return true;
            // Indicator 1 switches the region off, other values switch it on.
            found->second.isUsed = wanted->indicator != 1;
            useClip();
        }
        return true;
    case Element::ClipRectangle:
        // Kept even while the indicator is off, so that a later ClipIndicator can put it into
        // force.
        if (const auto* corners = std::get_if<Points>(&payload)) clipRectangle = *corners;
        useClip();
        return true;
    case Element::ClipIndicator:
        clipsRectangle = number && *number != 0;
        useClip();
        return true;
    case Element::FontList:
        if (const auto* names = std::get_if<Names>(&payload)) fonts = *names;
        return true;
    case Element::LineTypeDefinition:
        if (const auto* own = std::get_if<Dashes>(&payload); own && own->type < 0) dashes[own->type] = own->lengths;
        return true;
    default: return false;
    }
}

int OperationPainter::perform(const Operation& operation) {
    if (isComment(operation)) return GdiComment(dc, commentOf(operation)), 0;
    // Structure comes first; attributes see only what it has declined.
    if (applyStructure(operation) || attributes.apply(operation)) return 0;
    const Payload& payload = operation.payload;
    if (const auto* text = std::get_if<TextPiece>(&payload)) {
        takeText(*text, operation.element != Element::AppendText);
    } else if (const auto* table = std::get_if<Colors>(&payload)) {
        const size_t first = size_t(std::clamp(table->first, 0, 255));
        // The table only grows: 4 colours from index 10 on need 14 entries, and entries outside
        // the new range keep their colours.
        colors.resize(std::max(colors.size(), first + table->colors.size()));
        std::ranges::copy(table->colors, colors.begin() + long(first));
    } else if (const auto* cells = std::get_if<Cells>(&payload); cells && operation.element == Element::CellArray) {
        takesBands ? takeBand(*cells) : drawCells(*cells);
    } else if (const auto* shape = std::get_if<Shape>(&payload); shape && shape->kind == Shape::BeginBands) {
        beginBands(*shape);
    } else if (shape && shape->kind == Shape::EndBands) {
        endBands();
    } else if (const auto* points = std::get_if<Points>(&payload); points && operation.element == Element::Polymarker) {
        drawMarkers(*points);
    } else if (operation.element >= Element::Polyline && operation.element <= Element::EllipticalArcClose) {
        // Relies on the order of the enum from Polyline to EllipticalArcClose. Markers and cell
        // arrays are caught above, and other elements are ignored.
        drawShape(operation);
    }
    return 0;
}
