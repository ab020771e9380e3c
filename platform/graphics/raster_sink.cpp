/*
 * Draws into pixels in memory, either fixed ones given at construction or those of a selected
 * bitmap. The drawing methods work out what is touched, create a Drawing, which locks and reports,
 * and paint within `visible`. That region is computed only by clipChanged(), so it has to be
 * called after the bitmap, the clipping or the base region changes and before the next operation.
 * Without memory, the drawing methods return false.
 */
#include "platform/graphics/raster_sink.h"

#include "platform/geometry/plane.h"
#include "platform/graphics/averages.h"
#include "platform/graphics/glyphs.h"

// A drawing call: holds the lock and finally reports the changed area.
class RasterSink::Drawing {
public:
    // `touched` is in the coordinates of the sink. Without a lock in the options, `guard` stays
    // empty.
    Drawing(RasterSink& sink, const RECT& touched)
        : sink(sink)
        , touched(touched)
        , guard(sink.options.lock ? std::unique_lock(*sink.options.lock) : std::unique_lock<std::recursive_mutex>()) {}
    // The members are destroyed after this body, so the callback still runs under the lock. The
    // area is a box around the visible part and can include unchanged pixels.
    ~Drawing() {
        if (!sink.options.drawn) return;
        RECT box = intersection(touched, sink.visible.box());
        if (box.empty()) return;
        POINT by = sink.options.origin;
        sink.options.drawn(moved(box, by.x, by.y));
    }

private:
    RasterSink& sink;
    RECT touched;
    std::unique_lock<std::recursive_mutex> guard;
};

// Members are initialized in the order of their declaration, so `memory` has to be declared before
// `view`, which reads it.
RasterSink::RasterSink(Pixels pixels, ContextOptions chosen)
    : memory(std::move(pixels))
    , view(viewOf(*memory).shifted(chosen.origin.x, chosen.origin.y))
    , options(std::move(chosen))
    , fixedMemory(true) {
    view.opaque = true;
}

// `visible` still belongs to the former bitmap until clipChanged() is called.
bool RasterSink::selectBitmap(const BitmapObject& bitmap) {
    if (fixedMemory) return false;
    memory = bitmap.pixels;
    monochrome = bitmap.monochrome;
    view = viewOf(*memory);
    return true;
}

Region RasterSink::visibleArea() const {
    if (!memory) return Sink::visibleArea();
    Region area(view.bounds);
    // The base region is in the coordinates of the whole surface, so a copy of it is moved back by
    // the origin.
    if (options.base) {
        Region base = *options.base;
        base.offset(-options.origin.x, -options.origin.y);
        area &= base;
    }
    return area;
}

void RasterSink::clipChanged(const DrawState& state) {
    visible = visibleArea();
    if (state.clip) visible &= *state.clip;
}

bool RasterSink::draw(const DrawState& state, const Figure& figure, Paint parts) {
    return memory && paint(state, runsOf(state, figure, parts, visible.box()));
}

bool RasterSink::draw(const DrawState& state, const RoundBox& box, Paint parts) {
    return memory && paint(state, runsOf(state, box, parts, visible.box()));
}

bool RasterSink::paint(const DrawState& state, ShapeRuns runs) {
    Drawing drawing(*this, options.drawn ? runs.box() : RECT{});
    Painter painter(view, visible);
    BinaryTable table = tableOf(state.rop2);
    // If the result depends on the old pixel, a pixel that belongs to two parts would be combined
    // twice, and an inversion would undo itself. The parts mustn't overlap then.
    if (readsOld(table)) runs.separate();
    if (!runs.inside.empty())
        painter.paint(runs.inside, Ink(view, *state.brush.object, state.brushOrigin, state.patternColors(), table,
                                       state.patternScale));
    if (!runs.gaps.empty()) painter.paint(runs.gaps, Ink(view, state.backgroundColor, table));
    // Comes last, so that it covers the inside and the gaps where they overlap.
    if (!runs.outline.empty()) painter.paint(runs.outline, Ink(view, state.pen->color, table));
    return true;
}

bool RasterSink::fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) {
    if (!memory) return false;
    if (brush.kind == Brush::Null) return true;
    RECT touched;
    for (const RECT& rect : rects)
        touched = boxAround(touched, rect);
    Drawing drawing(*this, touched);
    Painter painter(view, visible);
    // One ink serves the whole list, so a pattern keeps its alignment from one rectangle to the
    // next.
    Ink ink(view, brush, state.brushOrigin, state.patternColors(), table, state.patternScale);
    for (const RECT& rect : rects)
        painter.paint(rect, ink);
    return true;
}

namespace {

// Locks two windows at once, so that two threads that copy in opposite directions don't deadlock.
struct BothLocks {
    std::unique_lock<std::recursive_mutex> first, second;
    BothLocks(std::recursive_mutex* source, std::recursive_mutex* target) {
        if (source) first = std::unique_lock(*source, std::defer_lock);
        // For a copy within one window, the mutex is taken once. The locks are only prepared here,
        // because std::lock() needs both unlocked to take them without a deadlock.
        if (target && target != source) second = std::unique_lock(*target, std::defer_lock);
        if (first.mutex() && second.mutex())
            std::lock(first, second);
        else if (first.mutex())
            first.lock();
        else if (second.mutex())
            second.lock();
    }
};

} // namespace

bool RasterSink::copy(const DrawState& state, const BlockCopy& copy) {
    if (!memory) return false;
    // This must come before the Drawing, which locks the target again; the mutex is recursive. The
    // other way round, the target would be held while waiting for the source, which is the
    // deadlock to avoid.
    BothLocks locks(copy.lock, lock());
    Drawing drawing(*this, copy.to);
    BlockCopy ready = copy;
    // `ones` is kept only when a source with more than one bit per pixel goes to a monochrome
    // bitmap.
    if (!monochrome || copy.source.depth == 1) ready.ones.reset();
    std::vector<uint8_t> averages;
    // Averages suit only a plain copy, since other tables combine the bits of the source with
    // those of the target or the pattern.
    if (state.stretchMode == HALFTONE && copy.table == tableOf(SRCCOPY)) averages = takeAverages(ready, visible.box());
    std::optional<Ink> pattern;
    // The ink just supplies the colours of the brush, hence R2_COPYPEN; `copy.table` then combines
    // them with the source and the target.
    if (readsPattern(copy.table))
        pattern.emplace(view, *state.brush.object, state.brushOrigin, state.patternColors(), tableOf(R2_COPYPEN),
                        state.patternScale);
    copyBlock(view, visible, ready, pattern ? &*pattern : nullptr);
    return true;
}

bool RasterSink::blend(const DrawState& state, const BlockCopy& copy) {
    if (!memory) return false;
    // The same order as in copy(): both locks first, then the Drawing.
    BothLocks locks(copy.lock, lock());
    Drawing drawing(*this, copy.to);
    BlockCopy ready = copy;
    std::vector<uint8_t> averages;
    if (state.stretchMode == HALFTONE) averages = takeAverages(ready, visible.box());
    blendBlock(view, visible, ready);
    return true;
}

bool RasterSink::text(const DrawState& state, const TextRun& run) {
    if (!memory) return false;
    std::vector<GlyphImage> images(run.count());
    RECT touched;
    // The images are fetched before the lock is taken, and their boxes give the area to report. An
    // image at 10 with a width of 8 ends before 18.
    for (size_t i = 0; i < images.size(); ++i) {
        images[i] = run.image(i);
        const GlyphImage& image = images[i];
        touched = boxAround(touched, {image.left, image.top, image.left + image.width, image.top + image.height});
    }
    Drawing drawing(*this, touched);
    drawGlyphs(view, visible, images, state.textColor);
    return true;
}
