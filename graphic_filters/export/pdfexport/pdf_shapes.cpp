// Lines, areas, gradients and clips of a PdfDriver.
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/pdfexport/pdf_driver.h"
#include "graphic_filters/geometry/gradient.h"
#include "graphic_filters/geometry/markers.h"

namespace {
const Points* pointsOf(const Operation& operation) { return std::get_if<Points>(&operation.payload); }

Outline closed(const Points& points) {
    Outline outline;
    outline.addPolygon(points);
    return outline;
}

// If `on` is 0, the line is solid.
struct DashPattern {
    int on, off;
};
// Type 2 becomes "[ 5 3 ] 0 d". Types 0 and 1 are solid, and 4 and 5 look the same.
constexpr DashPattern dashes[] = {{}, {}, {5, 3}, {2, 1}, {4, 1}, {4, 1}}; // by line type, in units of the file
} // namespace

// CMYK and gray keep their own colour space only if colours aren't translated; everything else is
// written as RGB. PDF has separate operators for the two uses: capitals set the colour of strokes,
// small letters that of areas. Parts go from 0..255 to 0..1, so 51 becomes 0.2.
void PdfDriver::setColor(const ColorValue& color, bool isStroke) {
    const auto part = [](int value) { return value / 255.0; };
    const auto& p = color.parts;
    if (color.kind == ColorValue::Cmyk && settings.colors == ColorTranslation::Normal)
        return content.line({part(p[0]), part(p[1]), part(p[2]), part(p[3])}, isStroke ? "K" : "k");
    if (color.kind == ColorValue::Gray && settings.colors == ColorTranslation::Normal)
        return content.line({part(p[0])}, isStroke ? "G" : "g");
    // The colours of the table are translated already.
    const COLORREF rgb =
        color.kind == ColorValue::Index ? indexed[p[0]] : translated(rgbOf(color, {}), settings.colors);
    content.line({part(int(rgb & 0xFF)), part(int(rgb >> 8 & 0xFF)), part(int(rgb >> 16 & 0xFF))},
                 isStroke ? "RG" : "rg");
}

void PdfDriver::setStroke(const LineAttributes& line) {
    setColor(line.color, true);
    // The width is rounded before it is scaled to the page: 2.6 becomes 3 * scale. Less than 0.5
    // becomes 0, which in PDF means the thinnest line that the device can draw.
    content.line({std::round(std::abs(transform.length(line.width))) * scale}, "w");
    // Unknown line types are drawn solid.
    const bool isKnown = line.type >= 0 && line.type < int(std::size(dashes));
    const DashPattern dash = isKnown ? dashes[line.type] : DashPattern{};
    // The solid pattern must be written too, since the dashes of an earlier line would otherwise
    // remain in force.
    if (dash.on)
        content.line(fmt::format("[ {} {} ] 0 d", dash.on, dash.off));
    else
        content.line("[ ] 0 d");
    constexpr const char* caps[] = {"0 J", "1 J", "2 J", "2 J", "2 J"};
    constexpr const char* joins[] = {"0 j", "1 j", "2 j"};
    // PDF has one cap style for both ends of a line, and the start's is used. The arrays are
    // indexed directly, so the style must be 0 to 4 and the join 0 to 2.
    content.line(caps[line.startCap.style]);
    content.line(joins[line.join]);
    // PDF requires a miter limit of at least 1.
    if (tellsMiterLimit(line)) content.line({std::max(line.miterLimit, 1.0)}, "M");
}

// The first point begins a new subpath, the others add straight lines to it. With a single point
// it only moves there, which is how layPath() starts a contour.
void PdfDriver::layLine(std::span<const RealPoint> points) {
    const char* operation = "m";
    for (const RealPoint& point : points) {
        const RealPoint at = onPage(point);
        content.line({at.x, at.y}, operation);
        operation = "l";
    }
}

void PdfDriver::layPath(const Outline& outline) {
    // A lone contour needs no "h", because the operators "s", "b" and "f" of paintArea() close it
    // themselves. With several contours "s" and "b" would close only the last one, so each closed
    // contour gets its own "h".
    const bool isOne = outline.countContours() == 1;
    const auto add = [this](const RealPoint& point) {
        const RealPoint at = onPage(point);
        content.add(at.x);
        content.add(at.y);
    };
    for (const Outline::Contour& contour : outline.contours()) {
        layLine(contour.points.first(1));
        // Continues from the point laid above: a straight piece adds its end and "l", a curve its
        // two control points, its end and "c".
        contour.trace(
            [&](const RealPoint& end) {
                add(end);
                content.line("l");
            },
            [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                for (const RealPoint& point : {control1, control2, end})
                    add(point);
                content.line("c");
            });
        if (contour.isClosed && !isOne) content.line("h");
    }
}

// Takes both spellings of a paint or clip operator and writes the one that suits the current fill
// rule.
void PdfDriver::paint(std::string_view winding, std::string_view evenOdd) {
    content.line(fillsWinding ? winding : evenOdd);
}

void PdfDriver::stroke(const Points& points, const LineAttributes& line) {
    setStroke(line);
    layLine(points);
    content.line("S");
}

void PdfDriver::line(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (points && !gathers(operation)) stroke(lineWithoutRepeats(*points), attributes.line);
}

void PdfDriver::pairs(const Operation& operation) {
    const Points* points = pointsOf(operation);
    // An odd number of points draws nothing at all, not even the complete pairs. Four points give
    // two separate lines, 0 to 1 and 2 to 3.
    if (!points || points->size() % 2 != 0 || gathers(operation)) return;
    for (size_t i = 0; i < points->size(); i += 2)
        stroke({(*points)[i], (*points)[i + 1]}, attributes.line);
}

// Colours and line style must be set before the path is laid: PDF allows no such operators between
// a path and the operator that paints it.
void PdfDriver::paintArea(const Outline& outline) {
    if (attributes.fill.interior == Interior::Gradient) return paintGradient(outline);
    const int interior = attributes.fill.interior;
    const bool hasInside = interior != Interior::Hollow && interior != Interior::Empty,
               hasEdge = attributes.edge.isVisible;
    setColor(fillColor(), false);
    setStroke(edgeAsLine());
    layPath(outline);
    // "b" closes, fills and strokes in one step, with the edge on top. If there is neither inside
    // nor edge, "n" still has to end the path, or it would run into the next one.
    if (hasInside && hasEdge)
        paint("b", "b*");
    else if (hasInside)
        paint("f", "f*");
    else
        content.line(hasEdge ? "s" : "n");
}

// Clips to the outline and fills bands of colour across its bounds. The edge follows only after
// restore(), because the clip would cut off the outer half of its line.
void PdfDriver::paintGradient(const Outline& outline) {
    content.save();
    layPath(outline);
    paint("W n", "W* n");
    const auto paintBand = [this](const Outline& band, COLORREF color) {
        // Band colours are already translated RGB values, so they don't go through setColor(),
        // which would translate them again.
        content.line({(color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0}, "rg");
        layPath(band);
        paint("f", "f*");
    };
    const auto colorOf = [this](const ColorValue& color) {
        // Table colours are taken as they are, others are translated here, as in setColor().
        return color.kind == ColorValue::Index ? indexed[color.parts[0]]
                                               : translated(rgbOf(color, {}), settings.colors);
    };
    ::paintGradient(attributes.fill.gradient, outline.bounds(), colorOf, paintBand);
    content.restore();
    if (!attributes.edge.isVisible) return;
    setStroke(edgeAsLine());
    // The path has to be laid again, because painting or clipping uses it up.
    layPath(outline);
    content.line("s");
}

void PdfDriver::polygon(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points || gathers(operation)) return;
    const Points corners = withoutRepeats(*points);
    // Two corners are left if the polygon collapses to a line; it then shows only its edge. A
    // single point draws nothing.
    if (corners.size() > 2)
        paintArea(closed(corners));
    else if (corners.size() == 2 && attributes.edge.isVisible)
        stroke(corners, edgeAsLine());
}

// Fills all polygons at once, then draws the visible edges.
void PdfDriver::polygonSet(const Operation& operation) {
    const auto* polygons = std::get_if<EdgedPolygons>(&operation.payload);
    if (!polygons || gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    // Switches the edge off while the area is filled, because paintArea() would stroke every side,
    // including the invisible ones. The value has to be put back before the return below, or later
    // areas would lose their edges.
    const int hasEdges = std::exchange(attributes.edge.isVisible, 0);
    if (!outline.isEmpty()) paintArea(outline);
    attributes.edge.isVisible = hasEdges;
    if (!hasEdges) return;
    for (const Points& edge : visibleEdges(*polygons))
        stroke(edge, edgeAsLine());
}

void PdfDriver::rectangle(const Operation& operation) {
    const Points* corners = pointsOf(operation);
    if (!corners || corners->size() != 2 || gathers(operation)) return;
    const RealPoint &first = corners->front(), &last = corners->back();
    // Without width or height there is no area, so the diagonal is drawn as a line, with the
    // line's attributes and not the edge's.
    if (first.x == last.x || first.y == last.y) return stroke(*corners, attributes.line);
    // Goes around the rectangle: (0, 0) and (4, 3) give (0, 0), (4, 0), (4, 3), (0, 3).
    paintArea(closed({first, {last.x, first.y}, last, {first.x, last.y}}));
}

void PdfDriver::primitive(const Operation& operation) {
    const auto* shape = std::get_if<Shape>(&operation.payload);
    if (!shape) return;
    if (shape->kind == Shape::BeginBands) {
        // Starts a picture whose rows follow as separate operations, which pictureCells() adds
        // until EndBands. The three points are the first corner, the last one and the end of the
        // first row.
        if (shape->points.size() != 3 || mode != PictureBody) return;
        return beginPictureObject({.first = shape->points[0],
                                   .last = shape->points[1],
                                   .rowEnd = shape->points[2],
                                   .columns = shape->columns,
                                   .rows = shape->rows,
                                   .bits = shape->bits,
                                   .isMask = shape->isMask});
    }
    if (shape->kind == Shape::EndBands) {
        // No picture is open if its BeginBands was rejected; the end is then ignored.
        if (pictures->isOpen()) endPictureObject();
        return;
    }
    if (gathers(operation)) return;
    const Outline outline = outlineOf(operation);
    if (outline.isEmpty()) return;
    // Round rectangles have an inside and an edge; the other shapes are only stroked, with the
    // line's attributes.
    if (shape->kind == Shape::RoundRectangle) return paintArea(outline);
    setStroke(attributes.line);
    layPath(outline);
    content.line("S");
}

void PdfDriver::markers(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points) return;
    // paintArea() and setStroke() take their colours from the attributes, so the marker's colour
    // is put there for the whole loop. Everything not named here, such as dashes, falls back to
    // its default. The last line restores the attributes.
    const Attributes before = attributes;
    attributes.line = {.color = before.marker.color};
    attributes.edge = {.color = before.marker.color, .isVisible = 1};
    attributes.fill = {.interior = Interior::Solid, .color = before.marker.color};
    for (const RealPoint& at : *points) {
        const MarkerSign sign = markerSign(before.marker.type, before.marker.size, at);
        if (sign.isArea) {
            paintArea(sign.outline);
            continue;
        }
        setStroke(attributes.line);
        layPath(sign.outline);
        content.line("S");
    }
    attributes = before;
}

// Each call saves the graphics state once, and unclip() relies on that: one restore() for each
// clip.
void PdfDriver::clipTo(int index) {
    const ClipRegion& clip = regions[index];
    content.save();
    if (clip.outline.isEmpty())
        content.line("0 0 0 0 re"); // an empty region hides everything
    else
        layPath(clip.outline);
    content.line(clip.isWinding ? "W n" : "W* n");
}

void PdfDriver::unclip(int index) {
    const auto found = std::ranges::find(clips, index);
    if (found == clips.end()) return;
    // Clips are nested and PDF can only drop the innermost, so this one and all inside it are
    // undone, and the inner ones are then set again. With clips 3, 5, 7, unclip(5) restores twice,
    // removes 5 and clips to 7 once more.
    for (auto each = found; each != clips.end(); ++each)
        content.restore();
    for (auto inner = clips.erase(found); inner != clips.end(); ++inner)
        clipTo(*inner);
}

void PdfDriver::pictureCells(const Operation& operation) {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    if (!cells) return;
    // Rows of a picture that is already open are added to it; otherwise the cells are a whole
    // picture and get an object of their own.
    if (pictures->isOpen()) return pictures->add(*cells);
    if (cells->columns < 1 || cells->rows < 1) return;
    beginPictureObject(*cells);
    pictures->add(*cells);
    endPictureObject();
}

// The current content stream ends before the picture's object; endPictureObject() begins the next one.
void PdfDriver::beginPictureObject(const Cells& cells) {
    const RealPoint first = onPage(cells.first), last = onPage(cells.last), rowEnd = onPage(cells.rowEnd);
    const std::string name = pictures->reserve();
    // The matching restore() is in endPictureObject(), in the next content stream. This works
    // because the content streams of a page are read as one.
    content.save();
    // A mask has no colours of its own; its cells are painted in the current fill colour.
    if (cells.isMask) setColor(fillColor(), false);
    // PDF draws an image in the unit square with its first row at the top, so (0, 1) must land on
    // `first`, (1, 1) on `rowEnd` and (1, 0) on `last`. With first (10, 50), rowEnd (40, 50) and
    // last (40, 20) the matrix is 30 0 0 30 10 20.
    content.line({rowEnd.x - first.x, rowEnd.y - first.y, rowEnd.x - last.x, rowEnd.y - last.y,
                  first.x + last.x - rowEnd.x, first.y + last.y - rowEnd.y},
                 "cm");
    content.line(name + " Do");
    endContent();
    pictures->begin(cells, palette);
}

void PdfDriver::endPictureObject() {
    pictures->end();
    // Content can go on only when the picture's object is complete, and restore() needs the new
    // stream to write to.
    beginContent();
    content.restore();
    if (file->error()) fail(file->error());
}
