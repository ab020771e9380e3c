#include "imaging/effects/enhancement/color_scaling.h"

#include <cstring>
#include <limits>

#include "imaging/effects/vector_loops.h"

namespace {
VECTOR_LOOP void weigh(const uint8_t* __restrict pixels, double* __restrict luminances, int count) {
    for (int i = 0; i < count; ++i)
        luminances[i] = luminanceOf(pixels + 3 * i);
}

VECTOR_LOOP void compare(const uint8_t* __restrict pixels, const double* __restrict gains,
                         const double* __restrict offsets, const double* __restrict luminances,
                         double* __restrict restorers, int count) {
    for (int i = 0; i < count; ++i) {
        const double changed =
            luminanceOf(pixels[3 * i] * gains[0] + offsets[0], pixels[3 * i + 1] * gains[1] + offsets[1],
                        pixels[3 * i + 2] * gains[2] + offsets[2]);
        restorers[i] = luminances[i] / (changed > 0 ? changed : std::numeric_limits<double>::infinity());
    }
}

// From here on 256 stands for all that overflows.
VECTOR_LOOP void scale(const uint8_t* __restrict samples, const double* __restrict factors, uint16_t* __restrict levels,
                       int count) {
    for (int i = 0; i < count; ++i) {
        double value = samples[i] * factors[i] + 0.5;
        value = value < 256 ? value : 256;
        levels[i] = uint16_t(int(value > 0 ? value : 0));
    }
}

VECTOR_LOOP void scale(const uint8_t* __restrict samples, const double* __restrict gains,
                       const double* __restrict offsets, const double* __restrict factors, uint16_t* __restrict levels,
                       int count) {
    for (int i = 0; i < count; ++i) {
        double value = (samples[i] * gains[i] + offsets[i]) * factors[i] + 0.5;
        value = value < 256 ? value : 256;
        levels[i] = uint16_t(int(value > 0 ? value : 0));
    }
}

// Whether any of them overflowed.
VECTOR_LOOP bool narrow(const uint16_t* __restrict levels, uint8_t* __restrict results, int count) {
    uint16_t all = 0;
    for (int i = 0; i < count; ++i) {
        all |= levels[i];
        results[i] = uint8_t(levels[i] > 255 ? 255 : levels[i]);
    }
    return all > 255;
}
} // namespace

ColorScaler::ColorScaler(const ChannelLines& lines)
    : plain(lines.gains == ChannelLines().gains && lines.offsets == ChannelLines().offsets) {
    restorers.fill(1);
    for (size_t i = 0; i < gains.size(); ++i) {
        gains[i] = lines.gains[i % 3];
        offsets[i] = lines.offsets[i % 3];
    }
}

void ColorScaler::begin(uint8_t* first, int number) {
    pixels = first;
    count = number;
    keptCount = 0;
    weigh(pixels, luminances.data(), count);
    if (!plain) compare(pixels, gains.data(), offsets.data(), luminances.data(), restorers.data(), count);
}

void ColorScaler::finish() {
    if (plain)
        scale(pixels, factors.data(), levels.data(), 3 * count);
    else
        scale(pixels, gains.data(), offsets.data(), factors.data(), levels.data(), 3 * count);
    if (narrow(levels.data(), results.data(), 3 * count))
        for (int i = 0; i < count; ++i)
            repair(i);
    for (int i = 0; i < keptCount; ++i)
        std::memcpy(results.data() + 3 * kept[size_t(i)], pixels + 3 * kept[size_t(i)], 3);
    std::memcpy(pixels, results.data(), size_t(3 * count));
}

void ColorScaler::repair(int i) {
    const size_t first = size_t(3 * i);
    if ((levels[first] | levels[first + 1] | levels[first + 2]) < 256 || targets[size_t(i)] < 0) return;
    const auto color = [&](size_t channel) {
        return (pixels[first + channel] * gains[channel] + offsets[channel]) * factors[first];
    };
    ClipToLuminance(targets[size_t(i)], color(0), color(1), color(2), results.data() + first);
}
