/*
 * Answers what a page needs to know about a stored operation: whether its result depends on what
 * lies beneath, which pixels it can reach, and how to repeat it on a raster. Each answer visits
 * the variant with one lambda per kind of operation. PageWriter::write uses the first two to find
 * the area that must become pixels, and then replays the operations there in their order.
 */
#include "platform/graphics/page_operations.h"

#include <algorithm>
#include <cmath>

#include "platform/geometry/plane.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/turned_copy.h"

namespace {
// Joins several lambdas into one object, from which std::visit picks the call by type. A new kind
// of operation doesn't compile until each visit handles it.
template <typename... Cases>
struct Overloaded : Cases... {
    using Cases::operator()...;
};

RECT reachOf(const DrawState& state, const Figure& figure) {
    RECT box;
    for (const Contour& contour : figure.contours)
        for (const FixedPoint& point : contour.points) {
            // The right and bottom edges of a box are exclusive, so a single point covers a box of
            // one pixel.
            const int x = pixelOf(point.x), y = pixelOf(point.y);
            box = boxAround(box, {x, y, x + 1, y + 1});
        }
    // The tip of a mitred corner may be half the pen width times the miter limit away from its
    // point. A width of 10 and a limit of 10 give 50, plus 1 for rounding. The cap of 1e6 keeps
    // the conversion to int in range.
    const double pen = penWidth(state) * std::max(1.0, double(state.miterLimit)) / 2;
    const int around = int(std::min(pen, 1e6)) + 1;
    return grown(box, around);
}

void lay(const PrintedPicture& picture, const DrawState& state, Sink& raster) {
    const Pixels pixels = picture.pixels ? picture.pixels : picture.unpack ? picture.unpack() : nullptr;
    if (!pixels) return;
    const auto& [x, y] = picture.upperLeft;
    // The edges from the upper left corner to the two others, then that corner itself. Corners at
    // (10, 20), (110, 20) and (10, 70) give {100, 0, 0, 50, 10, 20}.
    const Matrix place = {
        picture.upperRight.x - x, picture.upperRight.y - y, picture.lowerLeft.x - x, picture.lowerLeft.y - y, x, y};
    const Bitmap source = viewOf(*pixels);
    constexpr size_t mostPixels = 1 << 26;
    const auto layer = layTurned({source, source.bounds, {}}, place, raster.visibleArea().box(), mostPixels);
    if (!layer) return;
    const Bitmap laid = viewOf(*layer->pixels);
    raster.blend(state, {laid, laid.bounds, layer->place});
}
} // namespace

bool PageOperation::readsPage() const {
    // R2_NOP keeps the old colours, so its table reads them, but nothing needs to be drawn.
    // Without the exception, it would turn its area into pixels for no gain.
    const bool modeReads = readsOld(tableOf(state.rop2)) && state.rop2 != R2_NOP;
    return std::visit(Overloaded{[&](const PageFigure&) { return modeReads; },
                                 [&](const PageBox&) { return modeReads; },
                                 [](const PageFill& fill) { return readsOld(fill.table); },
                                 [](const PageCopy& copy) { return !copy.blends && copy.table != tableOf(SRCCOPY); },
                                 [](const PageLine&) { return false; }, [](const PageLaidPicture&) { return false; }},
                      what);
}

// Lines and laid pictures return an empty area. PageWriter::write asks for the reach only if
// readsPage is true, which it never is for them.
RECT PageOperation::reach() const {
    return std::visit(Overloaded{[&](const PageFigure& one) { return reachOf(state, one.figure); },
                                 [&](const PageBox& one) {
                                     const int around = int(std::min(penWidth(state), 1e6)) + 1;
                                     const RECT& box = one.box.box;
                                     return grown(box, around);
                                 },
                                 [](const PageFill& fill) {
                                     RECT box;
                                     for (const RECT& rect : fill.rects)
                                         box = boxAround(box, rect);
                                     return box;
                                 },
                                 [](const PageCopy& copy) { return copy.to; }, [](const PageLine&) { return RECT(); },
                                 [](const PageLaidPicture&) { return RECT(); }},
                      what);
}

void PageOperation::drawOn(Sink& raster) const {
    // Operations carry their own state, so the raster must learn the clip of this one before it
    // draws.
    raster.clipChanged(state);
    std::visit(Overloaded{[&](const PageFigure& one) { raster.draw(state, one.figure, one.parts); },
                          [&](const PageBox& one) { raster.draw(state, one.box, one.parts); },
                          [&](const PageFill& one) { raster.fill(state, one.rects, one.brush, one.table); },
                          [&](const PageCopy& one) {
                              const Bitmap source = viewOf(*one.pixels);
                              BlockCopy copy{source, source.bounds, one.to};
                              copy.table = one.table;
                              copy.opacity = one.opacity;
                              if (one.blends)
                                  raster.blend(state, copy);
                              else
                                  raster.copy(state, copy);
                          },
                          [&](const PageLine& one) {
                              LetterRun run(one.line, one.text, one.start);
                              // A raster needs the images of the letters. PageWriter doesn't make
                              // them, as it writes glyph numbers and a font file instead.
                              run.makeImages();
                              raster.text(state, run);
                          },
                          [&](const PageLaidPicture& one) { lay(one.picture, state, raster); }},
               what);
}
