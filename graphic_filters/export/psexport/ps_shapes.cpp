// Colours, lines, areas, clips and layers of a PsDriver.
#include <cmath>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "graphic_filters/export/psexport/gradients.h"
#include "graphic_filters/export/psexport/line_ends.h"
#include "graphic_filters/export/psexport/ps_driver.h"
#include "graphic_filters/geometry/markers.h"
#include "platform/base/text.h"

namespace {
const Points* pointsOf(const Operation& operation) { return std::get_if<Points>(&operation.payload); }

constexpr int switchOff = 1, roundCap = 1;

// Dashes, each with a gap of half their length, in widths of the line.
const std::vector<int>& usualDashes(int lineType) {
    static const std::vector<int> none, long_{4}, dots{1}, mixed{4, 1}, mixedTwice{4, 1, 1}, longest{8}, twice{4, 4, 1};
    switch (lineType) {
    case -3: return longest;
    case -2: return twice;
    case 2: return long_;
    case 3: return dots;
    case 4: return mixed;
    case 5: return mixedTwice;
    default: return none;
    }
}
} // namespace

void PsDriver::takeAuxiliary(const Operation& operation) {
    if (const auto* color = std::get_if<ColorValue>(&operation.payload)) auxiliary = *color;
}

void PsDriver::takeTransparency(const Operation& operation) {
    if (const int* value = std::get_if<int>(&operation.payload)) isTransparent = *value == 1;
}

// Patterns become areas of the first colour in them.
void PsDriver::takePattern(const Operation& operation) {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    constexpr int smallest = 8;
    attributes.fill.interior = Interior::Pattern;
    if (!cells || cells->columns < smallest || cells->rows < smallest) return;
    const auto first = std::span(cells->data).first(std::min<size_t>(smallest, cells->data.size()));
    const auto found = std::ranges::find_if(first, [](uint8_t byte) { return byte != 0; });
    patternColor = found == first.end() ? 0 : cells->isMask ? 1 : *found;
}

void PsDriver::takeDashes(const Operation& operation) {
    if (const auto* dashes = std::get_if<Dashes>(&operation.payload)) ownDashes[dashes->type] = dashes->lengths;
}

COLORREF PsDriver::rgb(const ColorValue& color) const { // the table has its colours translated already
    return color.kind == ColorValue::Index ? indexed[color.parts[0]] : translated(rgbOf(color, {}), settings.colors);
}

std::string PsDriver::colorLine(const ColorValue& color, ColorUse use) const {
    const auto part = [&](size_t index) { return color.parts[index] / 255.0; };
    const bool isPlain = settings.colors == ColorTranslation::Normal;
    if (color.kind == ColorValue::Gray && isPlain)
        return fmt::format("  {:.3f} {}", part(0), use == ColorUse::Area ? 'g' : 'G');
    if (color.kind == ColorValue::Cmyk && isPlain) return inkLine({part(0), part(1), part(2), part(3)}, use);
    return inkLine(inksOf(rgb(color)), use);
}

ColorValue PsDriver::fillColor() const {
    const FillAttributes& fill = attributes.fill;
    const bool isBlended = fill.interior == Interior::Interpolated || fill.interior == Interior::Gradient;
    if (isBlended && !fill.gradient.stops.colors.empty()) return fill.gradient.stops.colors[0];
    return fill.interior == Interior::Pattern ? ColorValue{ColorValue::Index, {uint8_t(patternColor)}} : fill.color;
}

bool PsDriver::hatch() {
    const FillAttributes& fill = attributes.fill;
    if (fill.interior != Interior::Hatch || !isHatch(fill.hatch)) return false;
    Hatch wanted{fill.hatch, rgb(fill.color), {}};
    if (!isTransparent) wanted.ground = auxiliary ? rgb(*auxiliary) : indexed[0];
    auto found = std::ranges::find(hatches, wanted);
    if (found == hatches.end()) found = hatches.insert(found, wanted);
    body.line(fmt::format("(HATCH_{})0 0 1.0 1.0 0 0 0 0 0 [1.0 0.0 0.0 1.0 0 0]p", found - hatches.begin()));
    return true;
}

void PsDriver::setFillRule(bool isWinding) {
    if (written.isWinding == isWinding) return;
    body.line(isWinding ? "0 XR\r\n" : "1 XR\r\n");
    written.isWinding = isWinding;
}

void PsDriver::setFill() {
    setFillRule(attributes.fill.mode == 1);
    if (!hatch()) body.line(colorLine(fillColor(), ColorUse::Area));
}

void PsDriver::setStroke(const LineAttributes& line) {
    const auto change = [](auto& known, const auto& value) {
        const bool isNew = known != value;
        if (isNew) known = value;
        return isNew;
    };
    const double width = std::abs(lengthOnPage(line.width));
    std::vector<double> lengths;
    if (const auto own = ownDashes.find(line.type); own != ownDashes.end()) {
        for (const double length : own->second)
            lengths.push_back(lengthOnPage(length));
    } else {
        constexpr double quarters = 4, longest = 128;
        const double unit = std::clamp(std::round(width * quarters), 1.0, longest);
        for (const int length : usualDashes(line.type))
            lengths.insert(lengths.end(), {length * unit, 2 * unit});
    }
    std::string dashes = " [";
    for (const double length : lengths)
        dashes += fmt::format("{:g} ", std::round(length * 1000) / 1000);
    if (change(written.dashes, dashes + "] 0 d")) body.line(written.dashes);
    if (change(written.width, width)) body.line(fmt::format("{:.4f} w", width));
    if (change(written.color, colorLine(line.color, ColorUse::Line))) body.line(*written.color);
    const bool isCommon = line.startCap.style == line.endCap.style && line.startCap.style <= 2;
    setCap(isCommon ? line.startCap.style : settings.caps == CapMode::Device ? roundCap : 0);
    if (change(written.join, line.join)) body.line(fmt::format("{} j", line.join));
}

void PsDriver::setCap(int cap) {
    if (written.cap == cap) return;
    body.line(fmt::format("{} J", cap));
    written.cap = cap;
}

LineAttributes PsDriver::edgeAsLine() const {
    const EdgeAttributes& edge = attributes.edge;
    return {.type = edge.type,
            .width = edge.width,
            .color = edge.color,
            .join = edge.join,
            .startCap = attributes.line.startCap,
            .endCap = attributes.line.startCap};
}

void PsDriver::layLine(const Points& points) {
    std::string_view operation = "m";
    for (const RealPoint& point : points) {
        body.points({point}, operation);
        operation = "L";
    }
}

void PsDriver::layPath(const Outline::Contour& contour) {
    const Points& points = contour.points;
    if (contour.hasCurves()) {
        body.points({points.front()}, "m");
        size_t at = 1;
        for (const bool isCurve : contour.isCurve) {
            const size_t count = isCurve ? 3 : 1;
            body.points(std::span(points).subspan(at, count), isCurve ? "C" : "L");
            at += count;
        }
    } else {
        layLine(points);
    }
    if (contour.isClosed && points.front() != points.back()) body.points({points.front()}, "L");
}

Outline PsDriver::onPage(Outline outline) const {
    for (Outline::Contour& contour : outline.contours)
        for (RealPoint& point : contour.points)
            point = onPage(point);
    return outline;
}

bool PsDriver::gathers(const Operation& operation) {
    if (mode == PictureBody) return false;
    gathered.add(operation);
    return true;
}

// Caps and heads that PostScript doesn't have. They may shorten the line.
void PsDriver::drawEnds(Points& points) {
    const LineAttributes& line = attributes.line;
    const double width = std::max(lengthOnPage(line.width), 1.0 / 4);
    std::vector<EndShape> shapes = arrowheads(points, width, line);
    if (shapes.empty() && settings.caps == CapMode::Stroked && hasOwnCaps(line))
        shapes = capShapes(points, width, line);
    if (shapes.empty()) return;
    body.line(colorLine(line.color, ColorUse::Area));
    for (const EndShape& shape : shapes) {
        if (shape.kind == EndShape::Hairline) body.line("0.2500 w");
        layLine(shape.points);
        body.line(shape.kind == EndShape::Area ? "F" : "S");
        if (shape.kind == EndShape::Hairline) body.line(fmt::format("{:.4f} w", *written.width));
    }
}

void PsDriver::strokeLines(const Outline& outline) {
    setStroke(attributes.line);
    for (Outline::Contour& line : onPage(outline).contours) {
        if (!line.isClosed) drawEnds(line.points);
        layPath(line);
        body.line("S");
    }
}

void PsDriver::line(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points || points->empty() || gathers(operation)) return;
    Outline outline;
    outline.addLines(withoutRepeats(*points));
    body.line("u");
    strokeLines(outline);
    body.line("U");
}

void PsDriver::pairs(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points || points->size() % 2 != 0 || gathers(operation)) return;
    Outline outline;
    outline.add(operation);
    strokeLines(outline);
}

void PsDriver::arc(const Operation& operation) {
    if (gathers(operation)) return;
    Outline outline;
    outline.add(operation);
    if (!outline.isEmpty()) strokeLines(outline);
}

std::string PsDriver::gradientPaint(const Outline& outline) {
    const GradientDefinition& gradient = attributes.fill.gradient;
    auto found = std::ranges::find_if(gradients, [&](const auto& known) { return haveSameColors(known, gradient); });
    if (found == gradients.end()) found = gradients.insert(found, gradient);
    return gradientPlace(gradient, size_t(found - gradients.begin()), boxOf(outline)) +
           (attributes.edge.isVisible ? "B\r\n1 BB" : "F\r\n2 BB");
}

std::string PsDriver::areaPaint(const Outline& outline) {
    const int interior = attributes.fill.interior;
    const bool hasEdge = attributes.edge.isVisible;
    if (interior == Interior::Gradient && abilities().gradients) return gradientPaint(outline);
    if (interior == Interior::Hollow || interior == Interior::Empty) return hasEdge ? "s" : "n";
    return hasEdge ? "B" : "F";
}

// The pieces of a compound path are painted together, so that areas inside of others are holes.
void PsDriver::paintPieces(const Outline& outline, bool isCompound, const std::string& paint) {
    if (isCompound) body.line("*u");
    bool isFirst = true;
    for (const Outline::Contour& contour : outline.contours) {
        const bool isGroup = isCompound && !std::exchange(isFirst, false);
        if (isGroup) body.line("u");
        layPath(contour);
        body.line(paint);
        if (isGroup) body.line("U");
    }
    if (isCompound) body.line("*U");
}

void PsDriver::paintArea(const Outline& drawn, bool isCompound) {
    const Outline outline = onPage(drawn);
    setFill();
    if (attributes.edge.isVisible) setStroke(edgeAsLine());
    paintPieces(outline, isCompound, areaPaint(outline));
}

void PsDriver::area(const Operation& operation) {
    if (gathers(operation)) return;
    Outline outline;
    outline.add(operation);
    if (outline.isEmpty() || outline.contours.front().points.size() < 3) return;
    const bool isCompound = outline.contours.size() > 1,
               isGroup = operation.element == Element::Polygon || operation.element == Element::Ellipse;
    if (isGroup) body.line("u");
    paintArea(outline, isCompound);
    if (isGroup) body.line("U");
}

// With a point in its middle, where drawing programs take hold of it.
void PsDriver::rectangle(const Operation& operation) {
    const Points* corners = pointsOf(operation);
    if (!corners || corners->size() != 2 || gathers(operation)) return;
    Outline outline;
    outline.add(operation);
    body.line("u");
    paintArea(outline, false);
    const RealPoint first = onPage(corners->front()), last = onPage(corners->back());
    body.points({{(first.x + last.x) / 2, (first.y + last.y) / 2}}, "m");
    body.line(attributes.edge.isVisible ? "B\r\nU" : "F\r\nU");
}

void PsDriver::primitive(const Operation& operation) {
    const auto* shape = std::get_if<Shape>(&operation.payload);
    if (!shape) return;
    if (shape->kind == Shape::BeginBands) return beginBands(*shape);
    if (shape->kind == Shape::EndBands) return pictures->endBands();
    if (gathers(operation)) return;
    Outline outline;
    outline.add(operation);
    if (outline.isEmpty()) return;
    if (shape->kind == Shape::RoundRectangle)
        paintArea(outline, true);
    else
        strokeLines(outline);
}

void PsDriver::markers(const Operation& operation) {
    const Points* points = pointsOf(operation);
    if (!points) return;
    const Attributes before = attributes;
    attributes.line = {.color = before.marker.color};
    attributes.edge = {.color = before.marker.color};
    attributes.fill = {.interior = Interior::Solid, .color = before.marker.color};
    for (const RealPoint& at : *points) {
        const MarkerSign sign = markerSign(before.marker.type, before.marker.size, at);
        if (sign.outline.isEmpty()) continue;
        if (sign.isArea)
            paintArea(sign.outline, sign.outline.contours.size() > 1);
        else
            strokeLines(sign.outline);
    }
    attributes = before;
}

void PsDriver::beginFigure(const Operation&) {
    gathered.clear();
    mode = InFigure;
}

void PsDriver::endFigure(const Operation&) {
    mode = PictureBody;
    gathered.closeContour();
    if (!gathered.isEmpty()) paintArea(gathered, true);
}

void PsDriver::beginRegion(const Operation& operation) {
    const int* index = std::get_if<int>(&operation.payload);
    if (!index || mode != PictureBody) return;
    unclip(*index);
    region = *index;
    gathered.clear();
    mode = InRegion;
}

void PsDriver::endRegion(const Operation&) {
    if (mode != InRegion) return;
    mode = PictureBody;
    gathered.closeContour();
    regions[region] = {std::move(gathered), attributes.fill.mode == 1};
    gathered.clear();
}

void PsDriver::switchRegion(const Operation& operation) {
    const auto* wanted = std::get_if<RegionSwitch>(&operation.payload);
    if (!wanted || mode != PictureBody || !regions.contains(wanted->index)) return;
    unclip(wanted->index);
    if (wanted->indicator == switchOff) return;
    clips.push_back(wanted->index);
    clipTo(wanted->index);
}

void PsDriver::clipTo(int index) {
    const ClipRegion& clip = regions[index];
    body.line("q");
    setFillRule(clip.isWinding);
    Outline nothing;
    nothing.addClosed({{}, {}});
    paintPieces(clip.outline.isEmpty() ? nothing : onPage(clip.outline), true, "h W\r\nn");
}

// Those that came later lie inside of it.
void PsDriver::unclip(int index) {
    const auto found = std::ranges::find(clips, index);
    if (found == clips.end()) return;
    leaveClips();
    clips.erase(found);
    returnToClips();
}

void PsDriver::leaveClips() {
    for (size_t i = 0; i < clips.size(); ++i)
        body.line("Q");
    if (!clips.empty()) forget();
}

// The interpreter is back to attributes that were written before.
void PsDriver::forget() {
    written = {};
    written.dashes.clear();
}

void PsDriver::returnToClips() {
    for (const int index : clips)
        clipTo(index);
}

// Groups of clips lie inside of layers.
void PsDriver::beginLayer(const Operation& operation) {
    const auto* layer = std::get_if<Layer>(&operation.payload);
    if (!layer || mode != PictureBody || settings.illustratorVersion < earliestLayers) return;
    constexpr UINT fileLetters = 1252;
    leaveClips();
    body.line("%AI5_BeginLayer");
    const uint64_t visible = body.position();
    body.add(layer->isVisible ? "1 1 " : "0 1 ");
    layers.push_back({layer->id, visible, body.position()});
    body.line(layer->isLocked ? "0 1 0 0 0 79 128 255 Lb" : "1 1 0 0 0 79 128 255 Lb");
    body.line("(" + escaped(fromUtf8(layer->name, fileLetters)) + ") Ln");
    ++openLayers;
    returnToClips();
}

void PsDriver::endLayer(const Operation&) {
    if (openLayers == 0) return;
    leaveClips();
    body.line("LB\r\n%AI5_EndLayer--");
    forget();
    --openLayers;
    returnToClips();
}

void PsDriver::takeLayerAttributes(const Operation& operation) {
    const auto* layer = std::get_if<Layer>(&operation.payload);
    if (!layer || isSource) return;
    for (const WrittenLayer& each : layers) {
        if (each.id != layer->id) continue;
        body.overwrite(each.visible, layer->isVisible ? "1" : "0");
        body.overwrite(each.unlocked, layer->isLocked ? "0" : "1");
    }
}
