/*
 * Changes the channels of a block of pixels by linear functions and multiplies them by a factor
 * for each pixel. The steps share arrays, so their order matters: begin() loads a block and
 * computes its luminances, lookUp() may then fill the entries, decide() computes the factors from
 * both, and finish() stores the result. repair() comes last and replaces single pixels that
 * overflowed. It can do so because the samples of the block stay unchanged until the next begin().
 */
#include "imaging/effects/enhancement/color_scaling.h"

#include <limits>

#include "platform/base/vector_loops.h"

namespace {
// The loops below always process whole blocks, so that the compiler needs no code for remainders.
constexpr int most = ColorScaler::most;

VECTOR_LOOP void widen(const uint8_t* __restrict bytes, double* __restrict samples) {
    for (int i = 0; i < most; ++i)
        samples[i] = bytes[i];
}

VECTOR_LOOP void weigh(const double* __restrict blues, const double* __restrict greens, const double* __restrict reds,
                       double* __restrict luminances) {
    for (int i = 0; i < most; ++i)
        luminances[i] = luminanceOf(blues[i], greens[i], reds[i]);
}

VECTOR_LOOP void compare(const double* __restrict blues, const double* __restrict greens, const double* __restrict reds,
                         const ChannelLines& lines, const double* __restrict luminances, double* __restrict restorers) {
    const auto [gains, offsets] = lines;
    for (int i = 0; i < most; ++i) {
        const double blue = blues[i] * gains[0] + offsets[0], green = greens[i] * gains[1] + offsets[1],
                     red = reds[i] * gains[2] + offsets[2];
        // Negative channels count as 0, as they do when they are stored; otherwise they would
        // cancel light of the other channels.
        const double changed = luminanceOf(blue > 0 ? blue : 0, green > 0 ? green : 0, red > 0 ? red : 0);
        // Division by infinity gives 0 for a pixel that became black, without a branch. A
        // luminance that fell from 100 to 50 gives 2.
        restorers[i] = luminances[i] / (changed > 0 ? changed : std::numeric_limits<double>::infinity());
    }
}

// Adding 0.5 selects the nearest level, adding 0 the level below: 200.7 gives 201 or 200.
VECTOR_LOOP void cutAll(const double* __restrict luminances, double added, int* __restrict levels) {
    for (int i = 0; i < most; ++i)
        levels[i] = int(luminances[i] + added);
}

// 256 means that the channel overflows.
VECTOR_LOOP void scale(const double* __restrict samples, double gain, double offset, const double* __restrict factors,
                       int* __restrict levels) {
    for (int i = 0; i < most; ++i) {
        double value = (samples[i] * gain + offset) * factors[i] + 0.5;
        value = value < 256 ? value : 256;
        value = value > 0 ? value : 0;
        // A negative factor keeps the old sample, before gain and offset. Otherwise a sample of
        // 200 with a factor of 1.5 arrives here as 256, and one of 100 as 150.
        levels[i] = int(factors[i] < 0 ? samples[i] : value);
    }
}

// Limits values to 255; returns whether any was larger.
VECTOR_LOOP bool narrow(const int* __restrict levels, uint8_t* __restrict results) {
    // Levels are at most 256, so the combined bits exceed 255 exactly if one of them is 256.
    int all = 0;
    for (int i = 0; i < most; ++i) {
        all |= levels[i];
        results[i] = uint8_t(levels[i] > 255 ? 255 : levels[i]);
    }
    return all > 255;
}
} // namespace

ColorScaler::ColorScaler(const ChannelLines& lines)
    : lines(lines)
    , plain(lines.gains == ChannelLines().gains && lines.offsets == ChannelLines().offsets) {
    // These values remain for all blocks if the lines change nothing, because begin() skips
    // compare() then.
    restorers.fill(1);
}

void ColorScaler::begin(uint8_t* first, int number) {
    pixels = first;
    count = number;
    splitChannels(pixels, bytes[0].data(), bytes[1].data(), bytes[2].data(), count);
    for (size_t i = 0; i < 3; ++i)
        widen(bytes[i].data(), samples[i].data());
    weigh(samples[0].data(), samples[1].data(), samples[2].data(), luminances.data());
    if (!plain)
        compare(samples[0].data(), samples[1].data(), samples[2].data(), lines, luminances.data(), restorers.data());
}

void ColorScaler::lookUp(const LevelTable& table) {
    cutAll(luminances.data(), 0.5, levels.data());
    for (size_t i = 0; i < size_t(most); ++i)
        entries[i] = table[size_t(levels[i])];
}

void ColorScaler::lookUp(const LevelLines& curve) {
    cutAll(luminances.data(), 0, levels.data());
    for (size_t i = 0; i < size_t(most); ++i) {
        const LevelLine& line = curve[size_t(levels[i])];
        // The piece belongs to the level below, but the exact luminance is inserted: base 10 and
        // slope 0.5 give 60.3 at 100.6.
        entries[i] = line.base + line.slope * luminances[i];
    }
}

bool ColorScaler::finish() {
    bool overflowing = false;
    for (size_t i = 0; i < 3; ++i) {
        scale(samples[i].data(), lines.gains[i], lines.offsets[i], factors.data(), levels.data());
        // This includes positions after the end of the row, so the caller must still check
        // overflows() for each pixel.
        overflowing |= narrow(levels.data(), results[i].data());
    }
    joinChannels(results[0].data(), results[1].data(), results[2].data(), pixels, count);
    return overflowing;
}

void ColorScaler::repair(int i, double luminance) {
    if (luminance < 0) return;
    std::array<double, 3> color;
    // Computed again without the upper limit, since the stored levels no longer show by how much a
    // channel overflowed.
    for (size_t channel = 0; channel < 3; ++channel)
        color[channel] = std::max(samples[channel][size_t(i)] * lines.gains[channel] + lines.offsets[channel], 0.0) *
                         factors[size_t(i)];
    // overflows() also reports channels that are exactly 255. Only those that would round to 256
    // or more need a new colour.
    if (std::max({color[0], color[1], color[2]}) + 0.5 >= 256)
        ClipToLuminance(luminance, color[0], color[1], color[2], pixels + 3 * i);
}
