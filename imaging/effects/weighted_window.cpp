#include "imaging/effects/weighted_window.h"

#include <algorithm>

#include "platform/base/vector_loops.h"

namespace {
// Unsigned arithmetic, since invalid weights can cause overflows.
VECTOR_LOOP void add(const uint8_t* __restrict line, int step, uint32_t a, uint32_t b, uint32_t c, int* __restrict sums,
                     int count) {
    for (int i = 0; i < count; ++i)
        sums[i] = int(uint32_t(sums[i]) + line[i] * a + line[i + step] * b + line[i + 2 * step] * c);
}

VECTOR_LOOP void finish(const int* __restrict sums, const int* __restrict offsets, double divisor,
                        uint8_t* __restrict out, int count) {
    for (int i = 0; i < count; ++i) {
        double value = sums[i] / divisor;
        value = value < -1e9 ? -1e9 : value > 1e9 ? 1e9 : value;
        const int level = int(value) + offsets[i];
        out[i] = uint8_t(level < 0 ? 0 : level > 255 ? 255 : level);
    }
}
} // namespace

WeighedRows::WeighedRows(const WeightedWindow& window, const ImageView& target, BorderedRows rows)
    : window(window)
    , target(target)
    , rows(std::move(rows))
    , sums(size_t(target.w) * size_t(target.channels))
    , offsets(sums.size())
    , results(sums.size()) {
    for (size_t i = 0; i < offsets.size(); ++i)
        offsets[i] = std::clamp(window.offsets[i % size_t(target.channels)], -1'000'000'000, 1'000'000'000);
}

void WeighedRows::work(int y) {
    const int count = int(sums.size());
    std::fill(sums.begin(), sums.end(), 0);
    for (int i = 0; i < window.side; ++i)
        addRow(rows.row(y + i - window.side / 2), window.weights.data() + i * window.side, count);
    if (window.grey) mixChannels();
    uint8_t* out = target.row(y);
    finish(sums.data(), offsets.data(), window.divisor, target.dense() ? out : results.data(), count);
    if (target.dense()) return;
    for (int x = 0, i = 0; x < target.w; ++x, out += target.stepX)
        for (int channel = 0; channel < target.channels; ++channel)
            out[channel] = results[size_t(i++)];
}

void WeighedRows::addRow(const uint8_t* line, const int* weights, int count) {
    const int step = target.channels;
    for (int i = 0; i < window.side; i += 3) { // three rows of weights at once; the last group may contain fewer
        const int from = std::min(i, window.side - 3);
        uint32_t three[3];
        for (int n = 0; n < 3; ++n)
            three[n] = from + n < i ? 0 : uint32_t(weights[from + n]);
        if (three[0] || three[1] || three[2])
            add(line + from * step, step, three[0], three[1], three[2], sums.data(), count);
    }
}

void WeighedRows::mixChannels() {
    if (target.channels != 3) return;
    for (size_t i = 0; i < sums.size(); i += 3)
        sums[i] = sums[i + 1] = sums[i + 2] = (sums[i] + sums[i + 1] + sums[i + 2]) / 3;
}
