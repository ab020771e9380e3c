/*
 * Converts rows of pixels to whole luminances and fits colours that are too bright into the valid
 * range. The rows are handled in blocks: the channels are separated, weighted into integers and
 * then narrowed to bytes, in simple loops that can be vectorised. ClipToLuminance works on a
 * single pixel and trades saturation for brightness, so that the luminance survives the limit of
 * 255.
 */
#include "imaging/effects/enhancement/luminance.h"

#include <array>

#include "platform/base/vector_loops.h"

VECTOR_LOOP void splitChannels(const uint8_t* __restrict pixels, uint8_t* __restrict blues, uint8_t* __restrict greens,
                               uint8_t* __restrict reds, int count) {
    for (int i = 0; i < count; ++i) {
        blues[i] = pixels[3 * i];
        greens[i] = pixels[3 * i + 1];
        reds[i] = pixels[3 * i + 2];
    }
}

VECTOR_LOOP void joinChannels(const uint8_t* __restrict blues, const uint8_t* __restrict greens,
                              const uint8_t* __restrict reds, uint8_t* __restrict pixels, int count) {
    for (int i = 0; i < count; ++i) {
        pixels[3 * i] = blues[i];
        pixels[3 * i + 1] = greens[i];
        pixels[3 * i + 2] = reds[i];
    }
}

// Keeps only the low byte, so the levels must already lie between 0 and 255.
VECTOR_LOOP void narrowLevels(const int* __restrict levels, uint8_t* __restrict results, int count) {
    for (int i = 0; i < count; ++i)
        results[i] = uint8_t(levels[i]);
}

namespace {
VECTOR_LOOP void weigh(const uint8_t* __restrict blues, const uint8_t* __restrict greens,
                       const uint8_t* __restrict reds, int* __restrict levels) {
    // Has a fixed length, so the caller must provide full blocks.
    for (int i = 0; i < blockSize; ++i)
        levels[i] = int(luminanceOf(blues[i], greens[i], reds[i]) + 0.5);
}
} // namespace

void wholeLuminances(const uint8_t* pixels, uint8_t* levels, int count) {
    // Initialised because `weigh` reads whole blocks even if the last one is only partly filled.
    alignas(registerSize) std::array<std::array<uint8_t, blockSize>, 3> channels{};
    alignas(registerSize) std::array<int, blockSize> wide;
    for (int x = 0; x < count; x += blockSize) {
        // The last block may be shorter, and only this many results are written.
        const int number = std::min(count - x, blockSize);
        splitChannels(pixels + 3 * x, channels[0].data(), channels[1].data(), channels[2].data(), number);
        weigh(channels[0].data(), channels[1].data(), channels[2].data(), wide.data());
        narrowLevels(wide.data(), levels + x, number);
    }
}

void ClipToLuminance(double luminance, double blue, double green, double red, uint8_t* pixel) {
    const std::array<double, 3> colors = {blue, green, red}, weights = {blueWeight, greenWeight, redWeight};
    size_t brightest = 2;
    // Compares rounded values, so nearly equal channels count as equal. On a tie red wins over
    // green, and green over blue.
    for (const size_t other : {1, 0})
        if (int(colors[other] + 0.5) > int(colors[brightest] + 0.5)) brightest = other;
    const double most = colors[brightest];
    // The part of the luminance that remains when the largest channel is limited to 255.
    double share = weights[brightest];
    for (size_t i = 0; i < 3; ++i)
        if (i != brightest) share += weights[i] * colors[i] / most;
    // Greys have no hue to be preserved.
    const double shift = share < 1 ? (luminance - 255 * share) / (1 - share) : 0;
    for (size_t i = 0; i < 3; ++i) {
        const double part = colors[i] / most;
        pixel[i] = i == brightest ? 255 : toLevel(shift * (1 - part) + 255 * part);
    }
}
