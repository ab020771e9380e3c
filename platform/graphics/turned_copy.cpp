/*
 * Draws pictures whose target is a parallelogram instead of an upright rectangle. drawTurned makes
 * a matrix from three mapped corners, layTurned uses it to fill an upright layer for the visible
 * part, and the sink of the context blends that layer. Each pixel of the layer looks up its source
 * through the inverse matrix, so enlarging leaves no holes. A context that records gets the copy
 * itself, and no layer is built.
 */
#include "platform/graphics/turned_copy.h"

#include <cmath>
#include <cstring>

#include "platform/base/numbers.h"
#include "platform/graphics/context.h"

namespace {
// The extremes of the four corners of the parallelogram bound the whole picture. With dx = 10.5,
// m11 = 20 and m21 = -5, x runs from floor(5.5) = 5 to ceil(30.5) = 31.
RECT boxOf(const Matrix& to) {
    const auto lowest = [](double start, double a, double b) {
        return cut(std::floor(start + std::min({0.0, a, b, a + b})));
    };
    const auto highest = [](double start, double a, double b) {
        return cut(std::ceil(start + std::max({0.0, a, b, a + b})));
    };
    return {lowest(to.dx, to.m11, to.m21), lowest(to.dy, to.m12, to.m22), highest(to.dx, to.m11, to.m21),
            highest(to.dy, to.m12, to.m22)};
}
} // namespace

std::optional<TurnedLayer> layTurned(const BlockCopy& source, const Matrix& to, const RECT& visible,
                                     size_t mostPixels) {
    const RECT box = intersection(boxOf(to), visible);
    const double area = to.area();
    // The area is a divisor below. Written with a negation, the test also rejects NaN.
    if (box.empty() || !(std::abs(area) > 1e-9)) return std::nullopt;
    const double wanted = double(box.width()) * box.height();
    // Each pixel of the layer covers step x step device pixels. For a box of 8192 x 8192 and a
    // limit of 1 << 24, the ratio is 4 and the step 2.
    const int step = std::max(int(std::ceil(std::sqrt(wanted / double(mostPixels)))), 1);
    const int columns = (box.width() + step - 1) / step, rows = (box.height() + step - 1) / step;
    TurnedLayer layer{createPixels({columns, rows, 32, true}),
                      {box.left, box.top, box.left + columns * step, box.top + rows * step}};
    if (!layer.pixels) return std::nullopt;

    const RECT& from = source.from;
    const RECT there = intersection(from, source.source.bounds);
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x) {
            // Takes the centre of the layer's pixel and solves the matrix for its place in the
            // unit square. For a quarter turn with m12 = 100, m21 = -50 and area 5000, the offset
            // (-10, 25) gives right = 0.25 and down = 0.2.
            const double deviceX = box.left + (x + 0.5) * step - to.dx, deviceY = box.top + (y + 0.5) * step - to.dy;
            const double right = (deviceX * to.m22 - deviceY * to.m21) / area,
                         down = (deviceY * to.m11 - deviceX * to.m12) / area;
            if (right < 0 || down < 0 || right >= 1 || down >= 1) continue;
            const POINT at{from.left + int((source.mirrorX ? 1 - right : right) * from.width()),
                           from.top + int((source.mirrorY ? 1 - down : down) * from.height())};
            if (!there.contains(at)) continue;
            uint32_t pixel = source.source.pixel(at.x, at.y);
            std::memcpy(layer.pixels->row(y) + 4 * ptrdiff_t(x), &pixel, 4);
        }
    return layer;
}

bool drawTurned(HDC dc, const RecordedCopy& copy) {
    const auto context = contexts().find(dc);
    if (!context || copy.source.source.depth != 32) return false;
    if (auto* recorder = context->recorder()) recorder->copy(copy);
    const auto at = [&](POINT corner) { return context->state.mapping.toDevice(corner); };
    const FixedPoint start = at(copy.to.upperLeft), right = at(copy.to.upperRight), down = at(copy.to.lowerLeft);
    // Converts to double before subtracting, so that the difference of distant corners can't
    // overflow.
    const auto pixels = [](int32_t from, int32_t to) { return (double(to) - from) / fixedOne; };
    const Matrix place{pixels(start.x, right.x), pixels(start.y, right.y), pixels(start.x, down.x),
                       pixels(start.y, down.y),  pixels(0, start.x),       pixels(0, start.y)};
    if (context->recorder()) {
        // Only the size of the result is used.
        BlockCopy measure = copy.source;
        measure.to = boxOf(place);
        return context->sink().blend(context->state, measure);
    }
    // Limits the layer to what can be seen, however large the picture is. If nothing of it is
    // visible, there is no layer and the result is false.
    Region visible = context->sink().visibleArea();
    if (context->state.clip) visible &= *context->state.clip;
    constexpr size_t mostPixels = 1 << 24;
    const auto layer = layTurned(copy.source, place, visible.box(), mostPixels);
    if (!layer) return false;
    const Bitmap view = viewOf(*layer->pixels);
    BlockCopy laid{view, view.bounds, layer->place};
    laid.opacity = copy.opacity;
    // Even an opaque picture is blended, since a turned one leaves corners of its box uncovered.
    return context->sink().blend(context->state, laid);
}

bool isOpaque(const PixelMemory& pixels) {
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            if (pixels.row(y)[4 * ptrdiff_t(x) + 3] != 255) return false;
    return true;
}

// The corners are the upper left, upper right and lower left one; the fourth follows from them.
bool DrawTurned(HDC dc, const Pixels& pixels, const POINT (&corners)[3]) {
    if (!pixels || pixels->bitsPerPixel != 32) return false;
    const Bitmap view = viewOf(*pixels);
    return drawTurned(dc, {{corners[0], corners[1], corners[2]}, {view, view.bounds}, SRCCOPY, !isOpaque(*pixels)});
}
