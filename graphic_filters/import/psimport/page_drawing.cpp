/*
 * Turns the paint events of a page into elements performed on a device. draw() passes each event
 * to the method for its kind, together with a Place: the matrix to device units, the surrounding
 * clips, an ink that overrides the event's own, and the nesting depth. The events of pattern cells
 * come back through draw() with a deeper Place. If a pattern needs too many tiles, a second
 * PageDrawing draws one tile, which is then repeated as pixels. begin() must come before the
 * events and end() after them.
 */
#include "graphic_filters/import/psimport/page_drawing.h"

#include <utility>

#include "graphic_filters/framework/picture_recorder.h"
#include "graphic_filters/import/psimport/bitmap_outline.h"
#include "graphic_filters/import/psimport/dash_pattern.h"
#include "graphic_filters/import/psimport/mesh_shading.h"
#include "graphic_filters/import/psimport/shading.h"
#include "graphic_filters/import/psimport/uneven_pen.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// 25.4 / 0.0635 makes 400 units to an inch.
constexpr double millimetersOfUnit = 0.0635;
constexpr int mostTiles = 100'000, deepestPlace = 10;

// Only fills and images are measured. Any other event makes the result everything, and drawTiles()
// then cuts the cell at its box.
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
                         const std::atomic<bool>& stops, Edge edge)
    : device(device)
    , fonts(fonts)
    , box(toUnits.around(box))
    , memory(memory)
    , stops(stops)
    , edge(edge)
    , clips(device) {}

// Also sets the attributes that the drawing methods rely on without setting them again, such as
// solid interiors and invisible edges.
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
    if (memory.isExceeded()) return perform(Element::NoOperation); // PictureRecorder then marks the page as incomplete
    // Events at depth 0 aren't counted, so the page's own events are still drawn after patterns
    // have used up mostReplayed.
    if (place.depth > 0 && ++replayed > mostReplayed) return;
    if (const auto* fill = std::get_if<FillEvent>(&event)) drawFill(*fill, place);
    if (const auto* stroke = std::get_if<StrokeEvent>(&event)) drawStroke(*stroke, place);
    if (const auto* text = std::get_if<TextEvent>(&event)) drawText(*text, place);
    if (const auto* image = std::get_if<ImageEvent>(&event)) drawImage(*image, place);
    if (const auto* gradient = std::get_if<GradientEvent>(&event)) drawGradient(*gradient, place);
}

// ---- clips ----------------------------------------------------------------------------------------------------------

std::optional<std::vector<ClipArea>> PageDrawing::clipsOf(const Clip* clip, const Place& place) const {
    // Nothing is returned if the event's clip is empty, which hides the object. A null clip is
    // different: the event has none of its own, and the clips of the place remain.
    if (clip && (clip->path.isEmpty() || clip->bounds.isEmpty())) return std::nullopt;
    std::vector<ClipArea> areas;
    for (; clip; clip = clip->parent)
        areas.push_back({place.group, &clip->path, clip->isEvenOdd, place.matrix});
    // Collected from the inside out and then reversed, so the outermost comes first. Place clips
    // P1, P2 and a clip C with the parent B are gathered as C, B, P2, P1 and returned as P1, P2,
    // B, C.
    areas.insert(areas.end(), place.clips.rbegin(), place.clips.rend());
    std::ranges::reverse(areas);
    return areas;
}

// Returns false if the clips hide the object.
bool PageDrawing::useClips(const Clip* clip, const Place& place, const RealBox& painted, Reach reach) {
    const auto areas = clipsOf(clip, place);
    if (!areas) return false;
    RealBox visible = painted;
    for (const ClipArea& area : *areas)
        visible = visible.within(area.matrix.around(area.path->controlBounds()));
    // Compares with > so that a box without height still counts as visible, as that of a level
    // line of width 0.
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
    // The clips aren't set here, so callers must have called useClips() before.
    perform(Element::FillColor, color);
    perform(Element::BeginFigure);
    perform(Element::FillMode, isEvenOdd ? 0 : 1);
    performArea(device, path, matrix);
    perform(Element::EndFigure);
}

void PageDrawing::drawFill(const FillEvent& event, const Place& place) {
    const RealBox area = place.matrix.around(event.path.controlBounds());
    if (!useClips(event.clip, place, area)) return;
    // A place has an ink if the event belongs to a cell without own colours; it then replaces the
    // event's ink.
    const Ink& ink = place.ink ? *place.ink : event.ink;
    if (!ink.pattern) return fill(event.path, place.matrix, event.isEvenOdd, ink.color);
    // The pattern starts from toUnits and not from place.matrix, so its position depends on the
    // page and not on the cell that uses it. useClips() has returned true, so clipsOf() returns a
    // value here.
    Place inside{toUnits, ++lastGroup, *clipsOf(event.clip, place), {}, place.depth + 1};
    // The shape becomes the innermost clip of its pattern. The clip only points to the path, so it
    // mustn't be used after this call.
    inside.clips.push_back({inside.group, &event.path, event.isEvenOdd, place.matrix});
    drawPattern(*ink.pattern, ink, area, inside);
}

void PageDrawing::drawStroke(const StrokeEvent& event, const Place& place) {
    const Ink& ink = place.ink ? *place.ink : event.ink;
    const Matrix pen = event.pen.then(place.matrix);
    constexpr double leastSeen = 0.5; // about a thirtieth of a millimetre
    const double unevenness = event.pen.area() == 0 ? 0 : unevennessOf(pen);
    // Lines with a pattern or a visibly uneven pen are filled as areas. With an unevenness of 0.1,
    // a width of 10 gives 1 and becomes an area, while a width of 4 gives 0.4 and remains a line.
    // Width 0 has no area to fill and always remains a line.
    if (event.width > 0 && event.pen.area() != 0 && (event.width * unevenness > leastSeen || ink.pattern))
        return drawFill({areaOf(event), false, event.clip, event.ink}, place);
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
    // Pens can't have dashes whose length depends on the direction, so such lines are cut into dashes.
    const auto isUneven = [&](double length) { return length * unevenness > leastSeen; };
    // The definition below holds only the lengths of the dashes and no starting point. A line that
    // can't be described this way is cut up and its pieces are drawn solid.
    if (beginsWithin(event, dashes) || std::ranges::any_of(dashes, isUneven)) {
        perform(Element::LineType, solid);
        return performOneLine(device, cutIntoDashes(event), place.matrix);
    }
    // Scaled only now, since isUneven() and cutIntoDashes() work with the event's own lengths.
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
        // Uses only the event's own matrix, because drawFill() applies that of the place.
        outline.add(outlineOfBits(*event.cells), event.place);
        return drawFill({std::move(outline), false, event.clip, ink}, place);
    }
    const Matrix matrix = event.place.then(place.matrix);
    if (!useClips(event.clip, place, matrix.around({{0, 0}, {1, 1}}))) return;
    if (event.cells->isMask) perform(Element::FillColor, ink.color);
    // Outside of glyphs and patterns, the cells aren't needed again. They may be large, so they are moved.
    const bool isLastUse = place.depth == 0 && event.cells.use_count() == 1;
    // After the move the event has lost its cells, so it can't be drawn a second time.
    Cells cells = isLastUse ? std::move(*event.cells) : *event.cells;
    // Three corners of the unit square describe the picture even if it is rotated or skewed, as
    // the fourth follows from them.
    cells.first = matrix({0, 0});
    cells.rowEnd = matrix({1, 0});
    cells.last = matrix({1, 1});
    perform(Element::CellArray, std::move(cells));
}

// ---- patterns and gradients -----------------------------------------------------------------------------------------

RealBox PageDrawing::shownPart(RealBox area, const std::vector<ClipArea>& clips) const {
    for (const ClipArea& clip : clips)
        area = area.within(clip.matrix.around(clip.path->controlBounds()));
    constexpr double longest = longestSide * unitsPerPoint;
    // Parts beyond the page's box are kept only with Edge::Painted and if neither side is too
    // long. A gradient without clips comes with everything() and has to be limited by the box.
    const bool canGrow = edge == Edge::Painted && area.width() <= longest && area.height() <= longest;
    return canGrow ? area : area.within(box);
}

void PageDrawing::drawPicture(AreaPicture& picture) {
    pixelsLeft -= double(picture.columns()) * picture.rows();
    if (picture.rows() > 0) perform(Element::CellArray, picture.take());
}

void PageDrawing::drawShading(const Value& shading, const Matrix& matrix, const RealBox& area,
                              const Transfer* transfer) {
    // Without an area the matrix has no inverse, which the next call needs.
    if (matrix.area() == 0) return;
    shadeAreas(shading, matrix.inverse().around(area), [&](const Outline& path, const ColorValue& color) {
        fill(path, matrix, false, transfer ? (*transfer)(color) : color);
    });
    if (!MeshShading::isOne(shading)) return;
    const MeshShading mesh(shading);
    // The picture covers only what is both in the mesh and visible, so no pixels are spent on the
    // rest.
    const RealBox part = matrix.around(mesh.bounds()).within(area);
    if (part.isEmpty()) return;
    AreaPicture picture(part, mostPixels());
    mesh.paint(picture, matrix.then(picture.toPixels()), transfer, stops);
    drawPicture(picture);
}

void PageDrawing::drawGradient(const GradientEvent& event, const Place& place) {
    const auto areas = clipsOf(event.clip, place);
    if (!areas) return;
    // A gradient event has no shape of its own and paints all that its clips leave visible.
    const RealBox area = shownPart(RealBox::everything(), *areas);
    if (area.isEmpty() || !useClips(event.clip, place, area, Reach::Beyond)) return;
    drawShading(*event.shading, event.matrix.then(place.matrix), area, event.transfer);
}

void PageDrawing::drawCell(const Cell& cell, const Matrix& matrix, const Ink& ink, const Place& place) {
    Place inside{matrix, ++lastGroup, place.clips, {}, place.depth + 1};
    // Passed on through the place, the ink reaches all events of the cell, whatever inks they have
    // themselves.
    if (!cell.hasOwnColors) inside.ink = ink;
    for (const PaintEvent& event : cell.events)
        draw(event, inside);
}

void PageDrawing::drawPattern(const Cell& cell, const Ink& ink, const RealBox& painted, const Place& place) {
    const Matrix matrix = cell.matrix.then(place.matrix);
    const RealBox area = shownPart(painted, place.clips);
    if (matrix.area() == 0 || area.isEmpty()) return;
    if (cell.gradient) {
        if (useClips(nullptr, place, area, Reach::Beyond)) drawShading(*cell.gradient, matrix, area, ink.transfer);
        return;
    }
    // Without its pattern, the ink gives the cell a plain colour. Otherwise, a cell without own
    // colours would be filled with itself again and again.
    Ink own = ink;
    own.pattern = nullptr;
    const RealBox seen = matrix.inverse().around(area);
    const double stepX = std::abs(cell.stepX), stepY = std::abs(cell.stepY);
    // Written as a negation so that NaN is refused as well as 0, by which the lines below would
    // divide.
    if (!(stepX > 0 && stepY > 0)) return;
    // Numbers of the first and last tile that touch the visible part. With a step of 10, a box
    // from 0 to 10 and a visible part from 25 to 47, ceil(1.5) = 2 and floor(4.7) = 4, so tiles 2
    // to 4 are drawn.
    const Tiles tiles{
        std::ceil((seen.lower.x - cell.box.upper.x) / stepX), std::floor((seen.upper.x - cell.box.lower.x) / stepX),
        std::ceil((seen.lower.y - cell.box.upper.y) / stepY), std::floor((seen.upper.y - cell.box.lower.y) / stepY)};
    // The number of tiles that the remaining events allow: 1000 events left and 4 in the cell
    // allow 250 tiles. With more, the pattern is drawn as a picture.
    const double left = (mostReplayed - replayed) / std::max(double(cell.events.size()), 1.0);
    if (tiles.count() <= std::min(left, double(mostTiles)))
        drawTiles(cell, own, tiles, place);
    else if (place.depth < deepestPlace)
        drawTilesAsPicture(cell, own, area, place);
}

void PageDrawing::drawTiles(const Cell& cell, const Ink& ink, const Tiles& tiles, const Place& place) {
    const Outline edge = outlineOf(cell.box);
    // The clip at the box is left out if the contents stay within it, which saves a clip for each
    // tile.
    const bool isCut = !cell.matrix.around(cell.box).contains(boundsOf(cell));
    for (double y = tiles.firstY; y <= tiles.lastY; ++y)
        for (double x = tiles.firstX; x <= tiles.lastX; ++x) {
            const RealPoint step = cell.matrix.way({x * std::abs(cell.stepX), y * std::abs(cell.stepY)});
            // cell.matrix isn't part of this matrix: the events of a cell already have it applied,
            // and only the box and the steps still need it.
            const Matrix tile = Matrix{1, 0, 0, 1, step.x, step.y}.then(place.matrix);
            Place inside = place;
            if (isCut) inside.clips.push_back({++lastGroup, &edge, false, cell.matrix.then(tile)});
            drawCell(cell, tile, ink, inside);
        }
}

void PageDrawing::drawTilesAsPicture(const Cell& cell, const Ink& ink, const RealBox& area, const Place& place) {
    if (!useClips(nullptr, place, area)) return;
    AreaPicture picture(area, mostPixels());
    // Maps the unit square to one step of the pattern, so whole numbers in tile coordinates are
    // the beginnings of tiles.
    const Matrix tileToPixels = Matrix{std::abs(cell.stepX), 0, 0, std::abs(cell.stepY)}
                                    .then(cell.matrix)
                                    .then(place.matrix)
                                    .then(picture.toPixels());
    const auto side = [](double pixels) {
        constexpr double finest = 2, finer = 4, most = 1024;
        // A step of 10.2 pixels gives a tile of 41, and one of 300 is limited to 1024. Below 2
        // pixels, the tile shrinks to a single averaged pixel.
        return pixels < finest ? 1 : int(std::min(std::ceil(pixels * finer), most)); // otherwise stripes would appear
    };
    const Pixels tile = tileOf(cell, ink, {side(tileToPixels.scaleX()), side(tileToPixels.scaleY())}, place);
    if (!tile) return;
    picture.layTiles(*tile, tileToPixels.inverse());
    drawPicture(picture);
}

// Draws one step of the pattern in both directions, including the parts of neighbouring cells that overlap it.
Pixels PageDrawing::tileOf(const Cell& cell, const Ink& ink, SIZE size, const Place& place) const {
    // The tile is drawn in this size at least and then reduced, since lines have at least one pixel.
    constexpr int leastSide = 128;
    // Rounds up, so that the sheet has at least leastSide pixels: a side of 41 is drawn 4 times as
    // large, with 164 pixels, and one of 1024 is drawn as it is.
    const int finerX = (leastSide + size.cx - 1) / size.cx, finerY = (leastSide + size.cy - 1) / size.cy;
    const int width = size.cx * finerX, height = size.cy * finerY;
    PictureRecorder recorder(&memory);
    constexpr int margin = 8; // hides rounding errors at the edges
    const RealBox whole{{-margin, -margin}, {double(width + margin), double(height + margin)}};
    // The constructor applies toUnits to the box, so the inverse is applied here and the units of
    // this drawing are the pixels of the sheet.
    PageDrawing drawing(recorder, fonts, toUnits.inverse().around(whole), memory, stops);
    drawing.begin({});
    const Matrix toSheet{width / std::abs(cell.stepX), 0, 0, height / std::abs(cell.stepY)};
    // drawPattern() puts cell.matrix before the matrix of the place, so the inverse cancels it and
    // only toSheet remains. The greater depth ends the recursion if this pattern is again drawn as
    // a picture.
    drawing.drawPattern(cell, ink, drawing.box,
                        {.matrix = cell.matrix.inverse().then(toSheet), .depth = place.depth + 1});
    drawing.end();
    const std::vector<GraphicPage> pages = recorder.takePages();
    const Pixels sheet = createPixels({width, height, 32, true}), tile = createPixels({size.cx, size.cy, 32, true});
    if (pages.empty() || !sheet || !tile) return nullptr;
    const HDC dc = CreateCompatibleDC(nullptr);
    const CBitmap bitmap = bitmapFromPixels(sheet);
    SelectObject(dc, HBITMAP(bitmap));
    // The rectangle has the same margins as `whole`, so one unit becomes one pixel and the margins
    // fall outside of the bitmap.
    PlayEnhMetaFile(dc, pages[0].picture, {-margin, -margin, width + margin, height + margin});
    // Must come before the end of the function, where `bitmap` is destroyed, since GDI doesn't
    // delete a bitmap that is still selected.
    DeleteDC(dc);
    const int count = finerX * finerY;
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            for (int part = 0; part < 4; ++part) {
                int sum = 0;
                for (int i = 0; i < count; ++i)
                    sum += sheet->row(y * finerY + i / finerX)[4 * (x * finerX + i % finerX) + part];
                // The average of a block, with half of the count added for rounding: 16 pixels
                // with the sum 1000 give 1008 / 16 = 63.
                tile->row(y)[4 * x + part] = uint8_t((sum + count / 2) / count);
            }
    return tile;
}
