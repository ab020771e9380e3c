/*
 * Applies 3 x 3 weights to a picture, with results as limited bytes or as raw floats. convolveRows
 * walks through the rows, keeps widened copies of the three it needs, sums them up with weigh and
 * hands the finished sums to a function that stores them. That function may run on several
 * threads, but for different rows.
 */
#include "imaging/effects/convolution.h"

#include <algorithm>
#include <vector>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/snapshot.h"
#include "platform/base/vector_loops.h"

namespace {
// Keeps three rows of the source, with one additional pixel at each end.
template <typename Number, typename Sample>
void widen(const ImageView& source, int y, std::vector<Number>& line) {
    // Rows -1 and h become copies of the first and last row. A row a b c is stored as a a b c c,
    // so weigh needs no special case at the ends. The source must have at least one pixel.
    const Sample* row = source.row<Sample>(std::clamp(y, 0, source.h - 1));
    const size_t step = size_t(source.stepX) / sizeof(Sample), samples = size_t(source.w) * step;
    line.resize(samples + 2 * step);
    std::copy_n(row, step, line.begin());
    std::copy_n(row, samples, line.begin() + ptrdiff_t(step));
    std::copy_n(row + samples - step, step, line.end() - ptrdiff_t(step));
}

// Because of the additional pixel in front, line[i] is the left neighbour, line[i + step] the
// sample itself and line[i + 2 * step] the right neighbour. The results are added to sums, so one
// call per row builds the total.
VECTOR_LOOP void weigh(const int* __restrict line, const int* weights, int step, int* __restrict sums, int count) {
    const int a = weights[0], b = weights[1], c = weights[2];
    for (int i = 0; i < count; ++i)
        sums[i] += line[i] * a + line[i + step] * b + line[i + 2 * step] * c;
}
VECTOR_LOOP void weigh(const float* __restrict line, const float* weights, int step, float* __restrict sums,
                       int count) {
    const float a = weights[0], b = weights[1], c = weights[2];
    for (int i = 0; i < count; ++i)
        sums[i] += line[i] * a + line[i + step] * b + line[i + 2 * step] * c;
}

template <typename Number, typename Sample, typename Finish>
void convolveRows(const ImageView& source, const Number* weights, Finish finish) {
    const int step = source.stepX / int(sizeof(Sample)), samples = source.w * step;
    parallelRows(source.h, size_t(samples) * 4, [&](int from, int to) {
        std::vector<Number> lines[3], sums(static_cast<size_t>(samples));
        for (int i = 0; i < 2; ++i)
            widen<Number, Sample>(source, from - 1 + i, lines[(from + i) % 3]);
        for (int y = from; y < to; ++y) {
            widen<Number, Sample>(source, y + 1, lines[(y + 2) % 3]);
            std::fill(sums.begin(), sums.end(), Number(0));
            for (int i = 0; i < 3; ++i)
                weigh(lines[(y + i) % 3].data(), weights + 3 * i, step, sums.data(), samples);
            finish(y, sums.data());
        }
    });
}
} // namespace

void convolve(const ImageView& source, ImageView target, std::span<const int, 9> weights, int shift) {
    // Neighbouring rows are still needed after a row is stored, so the sums are taken from the
    // snapshot's view.
    const Snapshot snapshot(source, target);
    // Shifting an int by a negative number or by more than 31 is undefined.
    const int step = source.stepX, bits = std::clamp(shift, 0, 31);
    convolveRows<int, uint8_t>(snapshot.view(), weights.data(), [&](int y, const int* sums) {
        uint8_t* out = ImageView(target).row(y);
        for (int x = 0; x < target.w; ++x, sums += step, out += target.stepX)
            for (int i = 0; i < target.channels; ++i)
                out[i] = uint8_t(std::clamp(sums[i] >> bits, 0, 255));
    });
}

void convolve(const ImageView& source, ImageView plane, std::span<const float, 9> weights) {
    const auto store = [&](int y, const float* sums) { std::copy_n(sums, plane.w, ImageView(plane).row<float>(y)); };
    if (source.type == ImageView::real)
        convolveRows<float, float>(source, weights.data(), store);
    else
        convolveRows<float, uint8_t>(source, weights.data(), store);
}
