#include "graphic_filters/import/psimport/page_drawing.h"

#include <utility>

#include "graphic_filters/import/psimport/bitmap_outline.h"
#include "graphic_filters/import/psimport/dash_pattern.h"
#include "graphic_filters/import/psimport/shading.h"

namespace {
constexpr double unitsPerPoint = PageDrawing::unitsPerPoint, millimetersOfUnit = 0.0635;
constexpr Matrix toUnits{unitsPerPoint, 0, 0, unitsPerPoint, 0, 0};
constexpr int mostTiles = 100'000, deepestPlace = 10;

RealBox boundsOf(const Cell& cell) {
    RealBox all;
    for (const PaintEvent& event : cell.events) {
        if (const auto* fill = std::get_if<FillEvent>(&event))
            all.add(fill->path.controlBounds());
        else if (const auto* image = std::get_if<ImageEvent>(&event))
            all.add(image->place.around({{0, 0}, {1, 1}}));
        else
            return RealBox::everything();
    }
    return all;
}
} // namespace

PageDrawing::PageDrawing(OperationDevice& device, const ListedFonts& fonts, const RealBox& box, MemoryUse& memory,
                         const std::atomic<bool>& stops)
    : device(device)
    , fonts(fonts)
    , box(toUnits.around(box))
    , memory(memory)
    , stops(stops)
    , clips(device) {}

void PageDrawing::begin(const std::string& name) {
    perform(Element::FontList, fonts.faces());
    perform(Element::BeginPicture, name);
    perform(Element::VdcExtent, Points{box.lower, box.upper});
    perform(Element::ViewportMode, ViewportUnit{1, millimetersOfUnit});
    perform(Element::BeginPictureBody);
    perform(Element::ColorSelectionMode, 1);
    perform(Element::EdgeVisibility, 0);
    perform(Element::InteriorStyle, Interior::Solid);
    perform(Element::TextAlignment, Alignment{1, 4});
}

int PageDrawing::end() { return device.perform({Element::EndPicture}); }

void PageDrawing::draw(const PaintEvent& event) { draw(event, {toUnits}); }

void PageDrawing::draw(const PaintEvent& event, const Place& place) {
    if (place.depth > deepestPlace || stops) return;
    if (memory.isExceeded()) return perform(Element::NoOperation); // the page misses something now
    if (place.depth > 0 && ++replayed > mostReplayed) return;
    if (const auto* fill = std::get_if<FillEvent>(&event)) drawFill(*fill, place);
    if (const auto* stroke = std::get_if<StrokeEvent>(&event)) drawStroke(*stroke, place);
    if (const auto* text = std::get_if<TextEvent>(&event)) drawText(*text, place);
    if (const auto* image = std::get_if<ImageEvent>(&event)) drawImage(*image, place);
    if (const auto* gradient = std::get_if<GradientEvent>(&event)) drawGradient(*gradient, place);
}

// ---- clips ----------------------------------------------------------------------------------------------------------

std::optional<std::vector<ClipArea>> PageDrawing::clipsOf(const Clip* clip, const Place& place) const {
    if (clip && (clip->path.isEmpty() || clip->bounds.isEmpty())) return std::nullopt;
    std::vector<ClipArea> areas;
    for (; clip; clip = clip->parent)
        areas.push_back({place.group, &clip->path, clip->isEvenOdd, place.matrix});
    areas.insert(areas.end(), place.clips.rbegin(), place.clips.rend());
    std::ranges::reverse(areas);
    return areas;
}

// False: nothing of it is seen.
bool PageDrawing::useClips(const Clip* clip, const Place& place, const RealBox& painted, Reach reach) {
    const auto areas = clipsOf(clip, place);
    if (!areas) return false;
    RealBox visible = painted;
    for (const ClipArea& area : *areas)
        visible = visible.within(area.matrix.around(area.path->controlBounds()));
    if (visible.lower.x > visible.upper.x || visible.lower.y > visible.upper.y) return false;
    seen.add(visible);
    if (reach == Reach::Within)
        clips.use(*areas, painted);
    else
        clips.useBox(*areas, visible);
    return true;
}

// ---- areas and lines ------------------------------------------------------------------------------------------------

void PageDrawing::fill(const Outline& path, const Matrix& matrix, bool isEvenOdd, const ColorValue& color) {
    perform(Element::FillColor, color);
    perform(Element::BeginFigure);
    perform(Element::FillMode, isEvenOdd ? 0 : 1);
    performArea(device, path, matrix);
    perform(Element::EndFigure);
}

void PageDrawing::drawFill(const FillEvent& event, const Place& place) {
    const RealBox area = place.matrix.around(event.path.controlBounds());
    if (!useClips(event.clip, place, area)) return;
    const Ink& ink = place.ink ? *place.ink : event.ink;
    if (!ink.pattern) return fill(event.path, place.matrix, event.isEvenOdd, ink.color);
    Place inside{toUnits, ++lastGroup, *clipsOf(event.clip, place), {}, place.depth + 1};
    inside.clips.push_back({inside.group, &event.path, event.isEvenOdd, place.matrix});
    drawPattern(*ink.pattern, ink, area, inside);
}

void PageDrawing::drawStroke(const StrokeEvent& event, const Place& place) {
    const Ink& ink = place.ink ? *place.ink : event.ink;
    const Matrix pen = event.pen.then(place.matrix);
    const double width = event.width * pen.scale();
    RealBox area;
    for (const RealPoint& point : event.path.points) {
        const RealPoint at = place.matrix(point);
        area.add(RealBox{at, at}.grown(width / 2));
    }
    if (!useClips(event.clip, place, area)) return;
    perform(Element::LineWidth, width);
    perform(Element::LineColor, ink.color);
    perform(Element::LineCap, std::min(event.cap, 2));
    perform(Element::LineJoin, std::min(event.join, 2));
    perform(Element::MiterLimit, event.miterLimit);
    constexpr int solid = 1, own = -1;
    std::vector<double> dashes = dashesOf(event);
    if (beginsWithin(event, dashes)) {
        perform(Element::LineType, solid);
        return performOneLine(device, cutIntoDashes(event), place.matrix);
    }
    for (double& length : dashes)
        length *= pen.scale();
    perform(Element::LineType, dashes.empty() ? solid : own);
    if (!dashes.empty()) perform(Element::LineTypeDefinition, Dashes{own, std::move(dashes)});
    performLines(device, event.path, place.matrix);
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void PageDrawing::drawImage(const ImageEvent& event, const Place& place) {
    const Ink& ink = place.ink ? *place.ink : event.ink;
    if (event.cells->isMask && ink.pattern) {
        Outline outline;
        outline.add(outlineOfBits(*event.cells), event.place);
        return drawFill({std::move(outline), false, event.clip, ink}, place);
    }
    const Matrix matrix = event.place.then(place.matrix);
    if (!useClips(event.clip, place, matrix.around({{0, 0}, {1, 1}}))) return;
    if (event.cells->isMask) perform(Element::FillColor, ink.color);
    // Nobody else needs the cells of a picture on the page itself, which may be large.
    const bool isLastUse = place.depth == 0 && event.cells.use_count() == 1;
    Cells cells = isLastUse ? std::move(*event.cells) : *event.cells;
    cells.first = matrix({0, 0});
    cells.rowEnd = matrix({1, 0});
    cells.last = matrix({1, 1});
    perform(Element::CellArray, std::move(cells));
}

// ---- patterns and gradients -----------------------------------------------------------------------------------------

void PageDrawing::drawShading(const Value& shading, const Matrix& matrix, const RealBox& area) {
    if (matrix.area() == 0) return;
    shadeAreas(shading, matrix.inverse().around(area),
               [&](const Outline& path, const ColorValue& color) { fill(path, matrix, false, color); });
}

void PageDrawing::drawGradient(const GradientEvent& event, const Place& place) {
    const auto areas = clipsOf(event.clip, place);
    if (!areas) return;
    RealBox area = box;
    for (const ClipArea& each : *areas)
        area = area.within(each.matrix.around(each.path->controlBounds()));
    if (area.isEmpty() || !useClips(event.clip, place, area, Reach::Beyond)) return;
    drawShading(*event.shading, event.matrix.then(place.matrix), area);
}

void PageDrawing::drawCell(const Cell& cell, const Matrix& matrix, const Ink& ink, const Place& place) {
    Place inside{matrix, ++lastGroup, place.clips, {}, place.depth + 1};
    if (!cell.hasOwnColors) inside.ink = ink;
    for (const PaintEvent& event : cell.events)
        draw(event, inside);
}

void PageDrawing::drawPattern(const Cell& cell, const Ink& ink, const RealBox& area, const Place& place) {
    const Matrix matrix = cell.matrix.then(place.matrix);
    if (matrix.area() == 0) return;
    if (cell.gradient) {
        if (useClips(nullptr, place, area, Reach::Beyond)) drawShading(*cell.gradient, matrix, area);
        return;
    }
    Ink own = ink;
    own.pattern = nullptr;
    const RealBox seen = matrix.inverse().around(area.within(box));
    const double stepX = std::abs(cell.stepX), stepY = std::abs(cell.stepY);
    const double firstX = std::ceil((seen.lower.x - cell.box.upper.x) / stepX),
                 lastX = std::floor((seen.upper.x - cell.box.lower.x) / stepX),
                 firstY = std::ceil((seen.lower.y - cell.box.upper.y) / stepY),
                 lastY = std::floor((seen.upper.y - cell.box.lower.y) / stepY);
    if (!((lastX - firstX + 1) * (lastY - firstY + 1) <= mostTiles)) return;
    const Outline edge = outlineOf(cell.box);
    const bool isCut = !cell.matrix.around(cell.box).contains(boundsOf(cell));
    for (double y = firstY; y <= lastY; ++y)
        for (double x = firstX; x <= lastX; ++x) {
            const RealPoint step = cell.matrix.way({x * stepX, y * stepY});
            const Matrix tile = Matrix{1, 0, 0, 1, step.x, step.y}.then(place.matrix);
            Place inside = place;
            if (isCut) inside.clips.push_back({++lastGroup, &edge, false, cell.matrix.then(tile)});
            drawCell(cell, tile, own, inside);
        }
}
