/*
 * Averages an image over a grid of cells, one row of cells at a time. fillCells shifts the grid by
 * the corner's offset and divides the height into rows of cells, which fillRowOfCells handles with
 * sums of its own. It goes through the pixels twice, first adding up and then writing. As a row of
 * cells is read completely before it is written, the work can be done in place.
 */
#include "imaging/effects/pixel_effects/mosaic.h"

#include <algorithm>
#include <vector>

#include "imaging/effects/parallel_rows.h"

namespace {
// Calls operation(cell, x) for each pixel of a row.
template <typename Operation>
void eachPixel(int width, int cellWidth, int left, Operation operation) {
    // With width 7, cellWidth 4 and left 3, the cells end before x = 1, 5 and 7. The 64-bit
    // product allows cells nearly as wide as an int can express.
    for (int x = 0, cell = 0; x < width; ++cell)
        for (const int end = int(std::min<int64_t>(width, int64_t(cell + 1) * cellWidth - left)); x < end; ++x)
            operation(size_t(cell), x);
}

void fillRowOfCells(const ImageView& source, ImageView target, int cellWidth, int left, int from, int to) {
    const auto channels = size_t(source.channels);
    // Two extra cells cover the remainder and the shift by left: 7 / 4 + 2 = 3 in the example
    // above.
    std::vector<uint64_t> sums(size_t(source.w / cellWidth + 2) * channels), counts(size_t(source.w / cellWidth + 2));
    for (int y = from; y < to; ++y) {
        const uint8_t* in = source.row(y);
        eachPixel(source.w, cellWidth, left, [&](size_t cell, int x) {
            ++counts[cell];
            for (size_t i = 0; i < channels; ++i)
                sums[cell * channels + i] += in[size_t(x * source.stepX) + i];
        });
    }
    // The last cell may have received no pixels, so its count of 0 must not become a divisor.
    for (size_t i = 0; i < sums.size(); ++i)
        sums[i] /= std::max<uint64_t>(counts[i / channels], 1);
    for (int y = from; y < to; ++y) {
        uint8_t* out = target.row(y);
        eachPixel(source.w, cellWidth, left, [&](size_t cell, int x) {
            for (size_t i = 0; i < channels; ++i)
                out[size_t(x * target.stepX) + i] = uint8_t(sums[cell * channels + i]);
        });
    }
}
} // namespace

void fillCells(const ImageView& source, ImageView target, const Cells& cells) {
    const int left = cells.left % cells.width, top = cells.top % cells.height;
    // Rounds up: a height of 10 with cells of 4 and top 0 gives 3 rows, the last one cut to 2
    // pixels.
    const int rows = int((int64_t(top) + source.h + cells.height - 1) / cells.height);
    parallelRows(rows, size_t(source.w) * size_t(std::min(cells.height, source.h)) * 8, [&](int first, int last) {
        for (int row = first; row < last; ++row) {
            const int64_t from = int64_t(row) * cells.height - top, to = from + cells.height;
            fillRowOfCells(source, target, cells.width, left, int(std::max<int64_t>(from, 0)),
                           int(std::min<int64_t>(to, source.h)));
        }
    });
}
