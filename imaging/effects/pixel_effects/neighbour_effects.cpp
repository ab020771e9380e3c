/*
 * Computes each pixel from its neighbours, either with a weighted kernel or as the strength of an
 * edge. The exported functions translate their arguments and pass the work to convolve or
 * steepness, which run on parallel rows within the area that changeArea provides. Both read from a
 * snapshot and through BorderedRows, which supplies the pixels beyond the border according to the
 * edge mode. Views are flipped, so row 0 is the bottom one.
 */
#include <cmath>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/snapshot.h"
#include "imaging/effects/weighted_window.h"
#include "platform/base/vector_loops.h"

namespace {
// Values other than 0 and 2 select the nearest pixel, so an unknown mode is accepted too.
Beyond beyondOf(int edgeMode) {
    return edgeMode == 0 ? Beyond::wrapped : edgeMode == 2 ? Beyond::zero : Beyond::nearest;
}

// Processes rows from the bottom. This makes a difference if neighbours are outside the rectangle.
void convolve(HIMAGE source, HIMAGE target, const RECT& rect, const int* kernel, const WeightedWindow& wanted,
              int edgeMode) {
    // Leaves the target untouched for a missing kernel or a divisor of 0, infinity or NaN.
    if (!kernel || wanted.divisor == 0 || !std::isfinite(wanted.divisor)) return;
    std::vector<int> weights;
    // The first kernel row belongs to the neighbours above a pixel. In the flipped views these
    // come last, so the rows are reversed, while the columns keep their order.
    for (int row = wanted.side - 1; row >= 0; --row)
        weights.insert(weights.end(), kernel + row * wanted.side, kernel + (row + 1) * wanted.side);
    WeightedWindow window = wanted;
    window.weights = weights;
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        // Source and target may be the same image. Without the snapshot, rows already written
        // would be read as neighbours of the following ones.
        const Snapshot snapshot(area.in, area.out);
        parallelRows(area.out.h, size_t(area.out.w) * 16, [&](int from, int to) {
            WeighedRows rows(
                window, area.out.flipped(),
                BorderedRows(snapshot.view().flipped(), window.side / 2, beyondOf(edgeMode), area.width, area.height));
            for (int y = from; y < to; ++y)
                rows.work(y);
        });
    });
}

// Computes the gradient with the Sobel operator. Rows begin one pixel before the first one.
VECTOR_LOOP void steepness(const uint8_t* __restrict before, const uint8_t* __restrict row,
                           const uint8_t* __restrict after, int step, int scale, uint8_t* __restrict out, int count) {
    // Goes through bytes, not pixels: i is the left neighbour, i + step the pixel itself and i + 2
    // * step the right one, all of the same channel.
    for (int i = 0; i < count; ++i) {
        // Both directions need the four corners, so their diagonal differences are computed once.
        // The sum gives the corners' part of down, the difference that of across.
        const int corners = after[i + 2 * step] - before[i], others = after[i] - before[i + 2 * step];
        const int down = 2 * (after[i + step] - before[i + step]) + corners + others;
        const int across = 2 * (row[i + 2 * step] - row[i]) + corners - others;
        // Each direction is at most 4 * 255 = 1020, so the sum of the squares fits an int and is
        // exact as a float.
        const int length = int(std::sqrt(float(down * down + across * across)));
        const double level = length * double(scale) / 65536;
        out[i] = uint8_t(level > 255 ? 255 : int(level));
    }
}
} // namespace

void Edge(HIMAGE source, HIMAGE target, RECT rect, float divisor, int edgeMode) {
    // Written as a negation so that NaN is rejected as well.
    if (!(divisor > 0)) return;
    // A fixed-point factor of 10 / divisor: divisor 8 gives 81920, and a length of 100 becomes
    // 125. At the limit the factor is 256, so even a length of 1 is white.
    const int scale = int(std::min(655360 / double(divisor), 65536.0 * 256)); // larger values result in white anyway
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        const Snapshot snapshot(area.in, area.out);
        const int step = area.in.channels, count = area.in.w * step;
        parallelRows(area.in.h, size_t(area.in.w) * 12, [&](int from, int to) {
            BorderedRows rows(snapshot.view().flipped(), 1, beyondOf(edgeMode), area.width, area.height);
            ImageView out = area.out.flipped();
            // Results are packed without gaps. Copying them pixel by pixel leaves a fourth byte in
            // the target as it was.
            std::vector<uint8_t> results(static_cast<size_t>(count));
            for (int y = from; y < to; ++y) {
                steepness(rows.row(y - 1), rows.row(y), rows.row(y + 1), step, scale, results.data(), count);
                uint8_t* pixel = out.row(y);
                for (int i = 0; i < count; i += step, pixel += out.stepX)
                    std::copy_n(results.data() + i, step, pixel);
            }
        });
    });
}

void KblConvolve3x3(HIMAGE source, HIMAGE target, RECT rect, const int kernel[3][3], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode) {
    // Offsets are passed in the order of the channels in memory, blue first.
    convolve(source, target, rect, kernel ? *kernel : nullptr,
             {.side = 3, .divisor = divisor, .offsets = {offsetBlue, offsetGreen, offsetRed}}, edgeMode);
}

void KblConvolve7x7(HIMAGE source, HIMAGE target, RECT rect, const int kernel[7][7], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode) {
    convolve(source, target, rect, kernel ? *kernel : nullptr,
             {.side = 7, .divisor = divisor, .offsets = {offsetBlue, offsetGreen, offsetRed}}, edgeMode);
}

void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offset, int divisor) {
    KblConvolve3x3Ver2(source, target, kernel, offset, offset, offset, divisor);
}

void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offsetRed, int offsetGreen,
                        int offsetBlue, int divisor) {
    // These variants have no edge mode and repeat the nearest pixel at the border.
    convolve(source, target, everywhere, kernel ? *kernel : nullptr,
             {.side = 3, .divisor = double(divisor), .offsets = {offsetBlue, offsetGreen, offsetRed}}, 1);
}

void KblFilterEngine(HIMAGE, HIMAGE, RECT, double) {}
