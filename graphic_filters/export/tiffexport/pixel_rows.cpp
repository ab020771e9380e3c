/*
 * Changes the size of a picture while it is read, keeping one row of the result at a time. Both
 * filters work out which source rows a wanted row needs, fetch them through row() and fill a
 * buffer of their own. They hold a reference to the source, so it must outlive them.
 */
#include "graphic_filters/export/tiffexport/pixel_rows.h"

#include <algorithm>

namespace {
// Returns the source position of a pixel. It is rounded differently for enlarged and reduced pictures.
int sourceOf(int place, int wanted, int available) {
    // Three rows enlarged to seven come from 0, 0, 1, 1, 2, 2, 2; seven reduced to three come from
    // 0, 2, 4.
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
    // A repeated row isn't fetched again, because a source such as ReducedRows must be read once
    // per row.
    if (from == lastRow) return pixels.data();
    lastRow = from;
    const uint8_t* row = source.row(from);
    const auto count = size_t(source.pixelBytes());
    for (int x = 0; x < wanted.cx; ++x)
        std::copy_n(row + size_t(sourceOf(x, wanted.cx, source.size().cx)) * count, count, &pixels[size_t(x) * count]);
    return pixels.data();
}

AveragedRows::AveragedRows(PixelRows& source, SIZE wanted)
    : source(source)
    , wanted(wanted)
    , sums(size_t(wanted.cx) * 3)
    , pixels(sums.size()) {
    for (int x = 0; x <= wanted.cx; ++x)
        columns.push_back(int(int64_t(x) * source.size().cx / wanted.cx));
}

const uint8_t* AveragedRows::row(int y) {
    if (source.size() == wanted) return source.row(y);
    const int first = int(int64_t(y) * source.size().cy / wanted.cy),
              end = int((int64_t(y) + 1) * source.size().cy / wanted.cy);
    std::ranges::fill(sums, 0);
    for (int from = first; from < end; ++from) {
        const uint8_t* pixel = source.row(from);
        for (size_t x = 0; x + 1 < columns.size(); ++x)
            for (int column = columns[x]; column < columns[x + 1]; ++column, pixel += 3)
                for (size_t part = 0; part < 3; ++part)
                    sums[x * 3 + part] += pixel[part];
    }
    for (size_t i = 0; i < sums.size(); ++i) {
        // The wanted size must not exceed the source's, or a pixel would cover nothing and this
        // would be 0. Adding half of it rounds to the nearest value: a sum of 22 over 4 pixels
        // gives 6.
        const auto count = uint64_t((columns[i / 3 + 1] - columns[i / 3]) * (end - first));
        pixels[i] = uint8_t((sums[i] + count / 2) / count);
    }
    return pixels.data();
}
