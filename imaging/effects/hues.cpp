/*
 * Converts blue, green, red pixels to hue, saturation and lightness or value, and back. Both
 * directions divide the hue circle into six sectors: hueOf places a colour by its largest channel
 * and the difference of the other two, and put rebuilds the channels from a hue and the two
 * extremes, which the from functions work out.
 */
#include "imaging/effects/hues.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float sixth = 256.f / 6;

struct Extremes {
    explicit Extremes(const uint8_t* pixel)
        : high(std::max({pixel[0], pixel[1], pixel[2]}))
        , low(std::min({pixel[0], pixel[1], pixel[2]})) {}
    float span() const { return high - low; }
    float high, low;
};

float hueOf(const uint8_t* pixel, const Extremes& extremes) {
    const float blue = pixel[0], green = pixel[1], red = pixel[2], span = extremes.span();
    // Grey has no hue, and the divisions below would be by zero.
    if (span == 0) return 0;
    // Blue 50, green 0, red 200 gives -0.25 + 6 = 5.75 sectors, about 245.3; without the 6 the hue
    // would be negative.
    if (extremes.high == red) return sixth * ((green - blue) / span + (green < blue ? 6 : 0));
    if (extremes.high == green) return sixth * ((blue - red) / span + 2);
    return sixth * ((red - green) / span + 4);
}

// Computes each channel between `low` and `high`, depending on the distance of the hue from that of the channel.
void put(float hue, float low, float high, uint8_t* pixel) {
    const float at = hue / sixth;
    for (int i = 0; i < 3; ++i) {
        float distance = std::abs(at - float(4 - 2 * i)); // hues: blue 4, green 2, red 0 or 6
        distance = std::min(distance, 6 - distance);
        // Full level up to one sector away, `low` from two sectors on, linear in between.
        const float level = low + (high - low) * std::clamp(2 - distance, 0.f, 1.f);
        pixel[i] = uint8_t(std::clamp(level + 0.5f, 0.f, 255.f));
    }
}
} // namespace

Hls toHls(const uint8_t* pixel) {
    const Extremes extremes(pixel);
    const float sum = extremes.high + extremes.low;
    // The largest span possible at this lightness: for a sum of 300, 255 - 45 = 210, which is 510
    // - 300.
    const float room = sum <= 255 ? sum : 510 - sum;
    return {hueOf(pixel, extremes), sum / 2, room > 0 ? 255 * extremes.span() / room : 0};
}

Hsv toHsv(const uint8_t* pixel) {
    const Extremes extremes(pixel);
    return {hueOf(pixel, extremes), extremes.high > 0 ? 255 * extremes.span() / extremes.high : 0, extremes.high};
}

void fromHls(const Hls& color, uint8_t* pixel) {
    // Half the span, as the inverse of the saturation in toHls.
    const float reach = std::min(color.lightness, 255 - color.lightness) * color.saturation / 255;
    put(color.hue, color.lightness - reach, color.lightness + reach, pixel);
}

void fromHsv(const Hsv& color, uint8_t* pixel) {
    put(color.hue, color.value * (255 - color.saturation) / 255, color.value, pixel);
}
