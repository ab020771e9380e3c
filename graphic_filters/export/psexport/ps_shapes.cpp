// Lines and areas of a PsDriver.
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/gradients.h"
#include "graphic_filters/export/psexport/line_ends.h"
#include "graphic_filters/export/psexport/ps_driver.h"
#include "graphic_filters/geometry/markers.h"

namespace {
// Gives null if the payload holds another type, so that callers can skip such an operation.
const Points* pointsOf(const Operation& operation) { return std::get_if<Points>(&operation.payload); }
} // namespace

// Writes an open path: m for the first point, L for each later one. An empty span writes nothing.
// The caller adds the operator that paints the path.
void PsDriver::layLine(std::span<const RealPoint> points) {
    std::string_view operation = "m";
    for (const RealPoint& point : points) {
        body.points({point}, operation);
        operation = "L";
    }
}

void PsDriver::layPath(const Outline::Contour& contour) {
    // Only the start goes through layLine(), as trace() supplies the rest and keeps the two
    // control points of each curve.
    layLine(contour.points.first(1));
    contour.trace([&](const RealPoint& end) { body.points({end}, "L"); },
                  [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                      body.points({control1, control2, end}, "C");
                  });
    // A closed contour may end at a point other than its start. Then an L leads back, because S
    // and F don't draw a missing last side as part of the outline.
    if (contour.isClosed && contour.start() != contour.end()) body.points(contour.points.first(1), "L");
}

Outline PsDriver::onPage(Outline outline) const {
    for (RealPoint& point : outline.points)
        point = onPage(point);
    return outline;
}

// Draws caps and arrowheads that PostScript doesn't have, and shortens the line where that is needed.
void PsDriver::drawEnds(Points& points) {
    const LineAttributes& line = attributes.line;
    // The lower bound gives the ends of a line of width 0 a size as well.
    const double width = std::max(lengthOnPage(line.width), 1.0 / 4);
    std::vector<EndShape> shapes = arrowheads(points, width, line);
    // Caps are considered only if there are no arrowheads, so a line gets one kind or the other.
    if (shapes.empty() && settings.caps == CapMode::Stroked && hasOwnCaps(line))
        shapes = capShapes(points, width, line);
    if (shapes.empty()) return;
    // Ends of kind Area are painted with F, which takes the area colour and not that of the
    // stroke, so the line's colour is set for areas too.
    body.line(colorLine(line.color, ColorUse::Area));
    for (const EndShape& shape : shapes) {
        // This width bypasses `written`, which still holds the width of the line. That one is
        // written again after the shape; otherwise the line itself would be drawn with 0.25. It
        // must have a value here, so setStroke() has to run before drawEnds().
        if (shape.kind == EndShape::Hairline) body.line("0.2500 w");
        layLine(shape.points);
        body.line(shape.kind == EndShape::Area ? "F" : "S");
        if (shape.kind == EndShape::Hairline) body.line(fmt::format("{:.4f} w", *written.width));
    }
}

void PsDriver::strokeLines(const Outline& outline) {
    setStroke(attributes.line);
    const Outline lines = onPage(outline);
    for (const Outline::Contour& contour : lines.contours()) {
        // Each contour gets an outline of its own, because drawEnds() may move its end points. A
        // closed contour has no ends and is left as it is.
        Outline line;
        line.add(contour);
        if (!contour.isClosed) drawEnds(line.points);
        layPath(*line.contours().begin());
        body.line("S");
    }
}

void PsDriver::line(const Operation& operation) {
    const Points* points = pointsOf(operation);
    // The payload is checked before gathers() is asked. If that returns true, nothing is painted
    // here.
    if (!points || points->empty() || gathers(operation)) return;
    const Outline outline = outlineOf({Element::Polyline, lineWithoutRepeats(*points)});
    // The group keeps the line together with the arrowheads or caps that strokeLines() draws as
    // separate paths.
    body.line("u");
    strokeLines(outline);
    body.line("U");
}

void PsDriver::pairs(const Operation& operation) {
    const Points* points = pointsOf(operation);
    // An odd number of points can't be divided into pairs, so the whole operation is dropped
    // rather than its last point.
    if (!points || points->size() % 2 != 0 || gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    strokeLines(outline);
}

void PsDriver::arc(const Operation& operation) {
    if (gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    if (!outline.isEmpty()) strokeLines(outline);
}

std::string PsDriver::gradientPaint(const Outline& outline) {
    // A copy, because its colours are replaced below while the attributes must stay as they are.
    GradientDefinition gradient = attributes.fill.gradient;
    for (ColorValue& color : gradient.stops.colors)
        // Independent of the colour table, which may be different on the next page.
        color = ColorValue::rgb(rgb(color));
    // Gradients with the same colours share one entry, even if they differ otherwise: the place is
    // calculated from this gradient, and only the index comes from the entry found.
    auto found = std::ranges::find_if(gradients, [&](const auto& known) { return haveSameColors(known, gradient); });
    // Inserting at the end keeps the indexes of earlier gradients, which may be in the document
    // already. The returned iterator is valid even if the storage has moved.
    if (found == gradients.end()) found = gradients.insert(found, gradient);
    return gradientPlace(gradient, size_t(found - gradients.begin()), outline.bounds()) +
           (attributes.edge.isVisible ? "B\r\n1 BB" : "F\r\n2 BB");
}

// Chooses the operator that ends each contour. A gradient that the version doesn't support falls
// through to a plain fill, B with an edge and F without. A hollow area is only stroked (s), or not
// painted at all (n).
std::string PsDriver::areaPaint(const Outline& outline) {
    const int interior = attributes.fill.interior;
    const bool hasEdge = attributes.edge.isVisible;
    if (interior == Interior::Gradient && abilities().gradients) return gradientPaint(outline);
    if (interior == Interior::Hollow || interior == Interior::Empty) return hasEdge ? "s" : "n";
    return hasEdge ? "B" : "F";
}

// A compound path is painted at once, so that inner contours are holes.
void PsDriver::paintPieces(const Outline& outline, bool isCompound, const std::string& paint) {
    if (isCompound) body.line("*u");
    bool isFirst = true;
    for (const Outline::Contour& contour : outline.contours()) {
        // The first contour stands directly in the compound path, and each later one in a group.
        // Three contours give: *u, path, u, path, U, u, path, U, *U. Outside a compound path no
        // groups are written.
        const bool isGroup = isCompound && !std::exchange(isFirst, false);
        if (isGroup) body.line("u");
        layPath(contour);
        body.line(paint);
        if (isGroup) body.line("U");
    }
    if (isCompound) body.line("*U");
}

void PsDriver::paintArea(const Outline& drawn, bool isCompound) {
    // Converted before areaPaint() is called, because a gradient is placed by the bounds on the
    // page.
    const Outline outline = onPage(drawn);
    setFill();
    if (attributes.edge.isVisible) setStroke(edgeAsLine());
    paintPieces(outline, isCompound, areaPaint(outline));
}

void PsDriver::area(const Operation& operation) {
    if (gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    // Fewer than three points enclose no area. The test for an empty outline must come first, as
    // there would be no first contour to look at.
    if (outline.isEmpty() || outline.contours().begin()->points.size() < 3) return;
    const bool isCompound = outline.countContours() > 1,
               isGroup = operation.element == Element::Polygon || operation.element == Element::Ellipse;
    if (isGroup) body.line("u");
    paintArea(outline, isCompound);
    if (isGroup) body.line("U");
}

// Adds a point in the middle, which drawing programs use as a handle.
void PsDriver::rectangle(const Operation& operation) {
    const Points* corners = pointsOf(operation);
    if (!corners || corners->size() != 2 || gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    body.line("u");
    paintArea(outline, false);
    const RealPoint first = onPage(corners->front()), last = onPage(corners->back());
    // For corners at (10, 20) and (30, 60) on the page this is (20, 40). The point is a path of
    // its own, so it needs its own paint operator, and it must precede the U that ends the group.
    body.points({{(first.x + last.x) / 2, (first.y + last.y) / 2}}, "m");
    body.line(attributes.edge.isVisible ? "B\r\nU" : "F\r\nU");
}

void PsDriver::primitive(const Operation& operation) {
    const auto* shape = std::get_if<Shape>(&operation.payload);
    if (!shape) return;
    // Bands have no outline, so both cases must be handled before outlineOf() is called.
    if (shape->kind == Shape::BeginBands) return beginBands(*shape);
    if (shape->kind == Shape::EndBands) return pictures->endBands();
    if (gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    if (outline.isEmpty()) return;
    if (shape->kind == Shape::RoundRectangle)
        paintArea(outline, true);
    else
        strokeLines(outline);
}

void PsDriver::markers(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points) return;
    // The helpers for areas and lines read `attributes`, so the marker's colour is put there for
    // the length of the loop. Type and size are read from this copy.
    const Attributes before = attributes;
    attributes.line = {.color = before.marker.color};
    attributes.edge = {.color = before.marker.color};
    attributes.fill = {.interior = Interior::Solid, .color = before.marker.color};
    for (const RealPoint& at : *points) {
        const MarkerSign sign = markerSign(before.marker.type, before.marker.size, at);
        if (sign.outline.isEmpty()) continue;
        if (sign.isArea)
            paintArea(sign.outline, sign.outline.countContours() > 1);
        else
            strokeLines(sign.outline);
    }
    // Has to be reached on every path through the loop; otherwise later operations would be
    // painted in the marker's colour.
    attributes = before;
}
