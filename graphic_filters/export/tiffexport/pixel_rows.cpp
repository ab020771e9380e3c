#include "graphic_filters/export/tiffexport/pixel_rows.h"

#include <algorithm>

namespace {
// When a picture grows, the last pixels are repeated most; when it shrinks, the first one stays.
int sourceOf(int place, int wanted, int available) {
    if (wanted > available) return int(((int64_t(place) + 1) * available - 1) / wanted);
    return int(int64_t(place) * available / wanted);
}
} // namespace

ScaledRows::ScaledRows(PixelRows& source, SIZE wanted)
    : source(source)
    , wanted(wanted)
    , pixels(size_t(wanted.cx) * size_t(source.pixelBytes())) {}

const uint8_t* ScaledRows::row(int y) {
    const int from = sourceOf(y, wanted.cy, source.size().cy);
    if (from == lastRow) return pixels.data();
    lastRow = from;
    const uint8_t* row = source.row(from);
    const auto count = size_t(source.pixelBytes());
    for (int x = 0; x < wanted.cx; ++x)
        std::copy_n(row + size_t(sourceOf(x, wanted.cx, source.size().cx)) * count, count, &pixels[size_t(x) * count]);
    return pixels.data();
}
