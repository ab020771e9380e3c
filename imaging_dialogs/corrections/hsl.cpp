/*
 * Converts colours between RGB and HSL, treating the hue as a position on a hexagon with six
 * sides.
 */
#include "imaging_dialogs/corrections/hsl.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"

Hsl RgbToHsl(COLORREF color) {
    const double red = GetRValue(color) / 255.0, green = GetGValue(color) / 255.0, blue = GetBValue(color) / 255.0;
    const double most = std::max({red, green, blue}), least = std::min({red, green, blue}), range = most - least;
    const double lightness = (most + least) / 2;
    if (range == 0) return {0, 0, lightness};
    // Red's side can be negative: for RGB(255, 0, 255) it is -1, which becomes 5 and a hue of 5/6.
    const double sixths = most == red     ? (green - blue) / range
                          : most == green ? (blue - red) / range + 2
                                          : (red - green) / range + 4;
    return {(sixths < 0 ? sixths + 6 : sixths) / 6, range / (lightness >= 0.5 ? 2 - most - least : most + least),
            lightness};
}

COLORREF HslToColour(const Hsl& hsl) {
    const double reach = hsl.saturation * std::min(hsl.lightness, 1 - hsl.lightness);
    const auto channel = [&](double turned) {
        const double hue = hsl.hue + turned, sixths = (hue - std::floor(hue)) * 6;
        // Example for red at hue 0.2, full saturation and lightness 0.5: `sixths` is 3.2, the
        // clamped slope 0.6, and the channel 0.8 * 255 = 204.
        return cutHalf((hsl.lightness + reach * std::clamp(3 - 2 * std::abs(sixths - 2), -1.0, 1.0)) * 255);
    };
    return RGB(channel(1.0 / 3), channel(0), channel(-1.0 / 3));
}
