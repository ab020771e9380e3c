#include "graphic_filters/import/psimport/page_drawing.h"

#include <utility>

#include "graphic_filters/import/psimport/bitmap_outline.h"
#include "graphic_filters/import/psimport/dash_pattern.h"
#include "graphic_filters/import/psimport/shading.h"

namespace {
constexpr double unitsPerPoint = PageDrawing::unitsPerPoint, millimetersOfUnit = 0.0635;
constexpr Affine toUnits{unitsPerPoint, 0, 0, unitsPerPoint, 0, 0};
constexpr int mostTiles = 100'000, deepestPlace = 10;

Bounds boundsOf(const Cell& cell) {
    Bounds all;
    for (const PaintEvent& event : cell.events) {
        if (const auto* fill = std::get_if<FillEvent>(&event))
            all.add(fill->path.bounds());
        else if (const auto* image = std::get_if<ImageEvent>(&event))
            all.add(Bounds{0, 0, 1, 1}.under(image->place));
        else
            return Bounds::everything();
    }
    return all;
}
} // namespace

PageDrawing::PageDrawing(OperationDevice& device, const ListedFonts& fonts, const Bounds& box,
                         const std::atomic<bool>& stops)
    : device(device)
    , fonts(fonts)
    , box(box.under(toUnits))
    , stops(stops)
    , clips(device) {}

void PageDrawing::begin(const std::string& name) {
    perform(Element::FontList, fonts.faces());
    perform(Element::BeginPicture, name);
    perform(Element::VdcExtent, Points{{box.left, box.bottom}, {box.right, box.top}});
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
bool PageDrawing::useClips(const Clip* clip, const Place& place, const Bounds& painted, Reach reach) {
    const auto areas = clipsOf(clip, place);
    if (!areas) return false;
    Bounds visible = painted;
    for (const ClipArea& area : *areas)
        visible = visible.within(area.path->bounds().under(area.matrix));
    if (visible.left > visible.right || visible.bottom > visible.top) return false;
    seen.add(visible);
    if (reach == Reach::Within)
        clips.use(*areas, painted);
    else
        clips.useBox(*areas, visible);
    return true;
}

// ---- areas and lines ------------------------------------------------------------------------------------------------

void PageDrawing::fill(const Path& path, const Affine& matrix, bool isEvenOdd, const ColorValue& color) {
    perform(Element::FillColor, color);
    perform(Element::BeginFigure);
    perform(Element::FillMode, isEvenOdd ? 0 : 1);
    performArea(device, path, matrix);
    perform(Element::EndFigure);
}

void PageDrawing::drawFill(const FillEvent& event, const Place& place) {
    const Bounds area = event.path.bounds().under(place.matrix);
    if (!useClips(event.clip, place, area)) return;
    const Ink& ink = place.ink ? *place.ink : event.ink;
    if (!ink.pattern) return fill(event.path, place.matrix, event.isEvenOdd, ink.color);
    Place inside{toUnits, ++lastGroup, *clipsOf(event.clip, place), {}, place.depth + 1};
    inside.clips.push_back({inside.group, &event.path, event.isEvenOdd, place.matrix});
    drawPattern(*ink.pattern, ink, area, inside);
}

void PageDrawing::drawStroke(const StrokeEvent& event, const Place& place) {
    const Ink& ink = place.ink ? *place.ink : event.ink;
    const Affine pen = event.pen.then(place.matrix);
    const double width = event.width * pen.scale();
    Bounds area;
    for (const RealPoint& point : event.path.points)
        area.add(place.matrix(point), width / 2);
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
        Path outline;
        outline.add(outlineOfBits(*event.cells), event.place);
        return drawFill({std::move(outline), false, event.clip, ink}, place);
    }
    const Affine matrix = event.place.then(place.matrix);
    if (!useClips(event.clip, place, Bounds{0, 0, 1, 1}.under(matrix))) return;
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

void PageDrawing::drawShading(const Value& shading, const Affine& matrix, const Bounds& area) {
    if (matrix.area() == 0) return;
    shadeAreas(shading, area.under(matrix.inverse()),
               [&](const Path& path, const ColorValue& color) { fill(path, matrix, false, color); });
}

void PageDrawing::drawGradient(const GradientEvent& event, const Place& place) {
    const auto areas = clipsOf(event.clip, place);
    if (!areas) return;
    Bounds area = box;
    for (const ClipArea& each : *areas)
        area = area.within(each.path->bounds().under(each.matrix));
    if (area.isEmpty() || !useClips(event.clip, place, area, Reach::Beyond)) return;
    drawShading(*event.shading, event.matrix.then(place.matrix), area);
}

void PageDrawing::drawCell(const Cell& cell, const Affine& matrix, const Ink& ink, const Place& place) {
    Place inside{matrix, ++lastGroup, place.clips, {}, place.depth + 1};
    if (!cell.hasOwnColors) inside.ink = ink;
    for (const PaintEvent& event : cell.events)
        draw(event, inside);
}

void PageDrawing::drawPattern(const Cell& cell, const Ink& ink, const Bounds& area, const Place& place) {
    const Affine matrix = cell.matrix.then(place.matrix);
    if (matrix.area() == 0) return;
    if (cell.gradient) {
        if (useClips(nullptr, place, area, Reach::Beyond)) drawShading(*cell.gradient, matrix, area);
        return;
    }
    Ink own = ink;
    own.pattern = nullptr;
    const Bounds seen = area.within(box).under(matrix.inverse());
    const double stepX = std::abs(cell.stepX), stepY = std::abs(cell.stepY);
    const double firstX = std::ceil((seen.left - cell.box.right) / stepX),
                 lastX = std::floor((seen.right - cell.box.left) / stepX),
                 firstY = std::ceil((seen.bottom - cell.box.top) / stepY),
                 lastY = std::floor((seen.top - cell.box.bottom) / stepY);
    if (!((lastX - firstX + 1) * (lastY - firstY + 1) <= mostTiles)) return;
    const Path edge = Path::rectangle(cell.box);
    const bool isCut = !cell.box.under(cell.matrix).contains(boundsOf(cell));
    for (double y = firstY; y <= lastY; ++y)
        for (double x = firstX; x <= lastX; ++x) {
            const RealPoint step = cell.matrix.vector(x * stepX, y * stepY);
            const Affine tile = Affine{1, 0, 0, 1, step.x, step.y}.then(place.matrix);
            Place inside = place;
            if (isCut) inside.clips.push_back({++lastGroup, &edge, false, cell.matrix.then(tile)});
            drawCell(cell, tile, own, inside);
        }
}
