#include "platform/graphics/raster_sink.h"

#include <atomic>
#include <numeric>

#include "platform/base/numbers.h"
#include "platform/graphics/ellipse.h"
#include "platform/graphics/glyphs.h"
#include "platform/graphics/line.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/scan.h"

namespace {

std::atomic<uint64_t> screenPixels{uint64_t(1920) << 32 | 1080};

} // namespace

void setScreenPixels(SIZE size) { screenPixels = uint64_t(size.cx) << 32 | uint32_t(size.cy); }

DeviceInfo screenDevice() {
    DeviceInfo info;
    uint64_t size = screenPixels;
    info.pixels = {int(size >> 32), int(uint32_t(size))};
    int dots = px(96);
    info.dotsPerInch = {dots, dots};
    return info;
}

// One drawing call: holds the lock, and at the end tells what was touched.
class RasterSink::Drawing {
public:
    Drawing(RasterSink& sink, const RECT& touched)
        : sink(sink)
        , touched(touched)
        , guard(sink.options.lock ? std::unique_lock(*sink.options.lock) : std::unique_lock<std::recursive_mutex>()) {}
    ~Drawing() {
        if (!sink.options.drawn) return;
        RECT box = intersection(touched, sink.visible.box());
        if (box.empty()) return;
        POINT by = sink.options.origin;
        sink.options.drawn({box.left + by.x, box.top + by.y, box.right + by.x, box.bottom + by.y});
    }

private:
    RasterSink& sink;
    RECT touched;
    std::unique_lock<std::recursive_mutex> guard;
};

RasterSink::RasterSink(Pixels pixels, ContextOptions chosen)
    : memory(std::move(pixels))
    , view(viewOf(*memory).shifted(chosen.origin.x, chosen.origin.y))
    , options(std::move(chosen))
    , fixedMemory(true) {
    view.opaque = true;
}

bool RasterSink::selectBitmap(const BitmapObject& bitmap) {
    if (fixedMemory) return false;
    memory = bitmap.pixels;
    monochrome = bitmap.monochrome;
    view = viewOf(*memory);
    return true;
}

Region RasterSink::visibleArea() const {
    Region area(view.bounds);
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

namespace {

RECT boxAround(const Runs& runs) {
    RECT box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Run& run : runs)
        box = {std::min(box.left, run.left), std::min(box.top, run.y), std::max(box.right, run.right),
               std::max(box.bottom, run.y + 1)};
    return box.right < box.left ? RECT{} : box;
}

RECT boxAround(const RECT& a, const RECT& b) {
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

struct OutlineRuns {
    Runs dashes, gaps;
};

OutlineRuns thinOutline(const Figure& figure, const RECT& box, const std::vector<double>& lengths) {
    OutlineRuns runs;
    std::vector<int> pixels;
    for (double length : lengths)
        pixels.push_back(cutHalf(length));
    if (std::accumulate(pixels.begin(), pixels.end(), int64_t(0)) == 0) pixels.clear();
    for (const Contour& contour : figure.contours) {
        DashState dashes(pixels);
        for (size_t i = 1; i < contour.points.size() + contour.closed; ++i) {
            FixedPoint a = contour.points[i - 1], b = contour.points[i % contour.points.size()];
            POINT from{pixelOf(a.x), pixelOf(a.y)}, to{pixelOf(b.x), pixelOf(b.y)};
            if (pixels.empty())
                addLine(runs.dashes, from, to, box);
            else
                addDashedLine(runs.dashes, runs.gaps, from, to, box, dashes);
        }
    }
    return runs;
}

Runs wideOutline(const Figure& figure, const RECT& box, const std::vector<double>& lengths, StrokeStyle style) {
    style.width = std::floor(style.width + 0.5);
    int reach = int(std::min(double(farthestPixel), style.width * std::max(2.0, style.miterLimit)));
    RECT near{box.left - reach, box.top - reach, box.right + reach, box.bottom + reach};
    Contours lines = lengths.empty() ? Contours() : cutDashes(figure.contours, lengths, near);
    return scanContours(strokeContours(lengths.empty() ? figure.contours : lines, style), FillRule::Winding, box);
}

} // namespace

// Each pixel is painted once: by the pen where it passes, else by the brush.
void RasterSink::paintShape(const DrawState& state, Runs inside, Runs outline, Runs gaps, bool eachOnce) {
    RECT touched;
    if (options.drawn) touched = boxAround(boxAround(inside), boxAround(boxAround(outline), boxAround(gaps)));
    Drawing drawing(*this, touched);
    Painter painter(view, visible);
    BinaryTable table = tableOf(state.rop2);
    if (readsOld(table) && eachOnce) {
        normalize(outline);
        normalize(gaps);
        gaps = difference(gaps, outline);
    }
    if (!inside.empty()) {
        Ink ink(view, *state.brush.object, state.brushOrigin, state.patternColors(), table);
        if (readsOld(table)) inside = difference(difference(inside, outline), gaps);
        painter.paint(inside, ink);
    }
    if (!gaps.empty()) painter.paint(gaps, Ink(view, state.backgroundColor, table));
    if (!outline.empty()) painter.paint(outline, Ink(view, state.pen->color, table));
}

bool RasterSink::draw(const DrawState& state, const Figure& figure, Paint parts) {
    if (!memory) return false;
    RECT box = visible.box();
    Runs inside;
    OutlineRuns outline;
    if (has(parts, Paint::Inside) && state.brush->kind != Brush::Null)
        inside = scanContours(figure.contours, figure.winding ? FillRule::Winding : FillRule::EvenOdd, box);
    if (has(parts, Paint::Outline) && state.pen->kind() != PS_NULL) {
        auto dashes = penDashes(state);
        if (isThin(penWidth(state)))
            outline = thinOutline(figure, box, dashes);
        else
            outline.dashes = wideOutline(figure, box, dashes, strokeStyle(state));
        if (!paintsGaps(state)) outline.gaps.clear();
    }
    paintShape(state, std::move(inside), std::move(outline.dashes), std::move(outline.gaps), figure.eachOnce);
    return true;
}

bool RasterSink::draw(const DrawState& state, const RoundBox& shape, Paint parts) {
    if (!memory) return false;
    int pen = has(parts, Paint::Outline) ? state.pen->kind() : PS_NULL;
    double width = penWidth(state);
    if (pen == PS_INSIDEFRAME && !isThin(width))
        return draw(state, Figure{{contourOf(shape, std::floor(width + 0.5))}}, parts);
    if (pen != PS_NULL && (pen != PS_SOLID || !isThin(width))) return draw(state, Figure{{contourOf(shape)}}, parts);
    // Without a pen the pixels that it would have covered on the right and at the bottom stay free.
    RoundBox exact = shape;
    if (pen == PS_NULL)
        exact = {{shape.box.left, shape.box.top, shape.box.right - 1, shape.box.bottom - 1},
                 {std::min(shape.corner.cx, shape.box.width() - 1), std::min(shape.corner.cy, shape.box.height() - 1)}};
    if (exact.box.empty()) return true;
    BoxRuns runs = runsOf(exact, visible.box());
    if (pen == PS_NULL) runs.edge.clear();
    if (!has(parts, Paint::Inside) || state.brush->kind == Brush::Null) runs.whole.clear();
    paintShape(state, std::move(runs.whole), std::move(runs.edge), {}, true);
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
    Ink ink(view, brush, state.brushOrigin, state.patternColors(), table);
    for (const RECT& rect : rects)
        painter.paint(rect, ink);
    return true;
}

namespace {

// Two windows' locks are taken together, so that two threads that copy crosswise don't wait for each other.
struct BothLocks {
    std::unique_lock<std::recursive_mutex> first, second;
    BothLocks(std::recursive_mutex* source, std::recursive_mutex* target) {
        if (source) first = std::unique_lock(*source, std::defer_lock);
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
    BothLocks locks(copy.lock, lock());
    Drawing drawing(*this, copy.to);
    BlockCopy ready = copy;
    if (!monochrome || copy.source.depth == 1) ready.ones.reset();
    std::optional<Ink> pattern;
    if (readsPattern(copy.table))
        pattern.emplace(view, *state.brush.object, state.brushOrigin, state.patternColors(), tableOf(R2_COPYPEN));
    copyBlock(view, visible, ready, pattern ? &*pattern : nullptr);
    return true;
}

bool RasterSink::blend(const DrawState&, const BlockCopy& copy) {
    if (!memory) return false;
    BothLocks locks(copy.lock, lock());
    Drawing drawing(*this, copy.to);
    blendBlock(view, visible, copy);
    return true;
}

bool RasterSink::text(const DrawState& state, const TextRun& run) {
    if (!memory) return false;
    std::vector<GlyphImage> images(run.count());
    RECT touched;
    for (size_t i = 0; i < images.size(); ++i) {
        images[i] = run.image(i);
        const GlyphImage& image = images[i];
        touched = boxAround(touched, {image.left, image.top, image.left + image.width, image.top + image.height});
    }
    Drawing drawing(*this, touched);
    drawGlyphs(view, visible, images, state.textColor);
    return true;
}
