/*
 * Converts Lab colours to RGB through linear light. labToRgb undoes the Lab curve, mixes the three
 * channels with a matrix and sends each result through a GammaTable, which also clips it to the
 * range of a byte. The table is filled from gammaOf on the first call and shared by later ones.
 */
#include "imaging/codecs/color_spaces.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {
BYTE gammaOf(float light) {
    const double level = light > 0.00304f ? 1.055 * std::pow(double(light), 0.41666665) - 0.055 : 12.92 * double(light);
    return BYTE(std::clamp(int(level * 255 + 0.5), 0, 255));
}

// Computes gamma without a power function for each pixel. The result changes at only 255 values, so a coarse table plus
// a small correction is exact.
class GammaTable {
public:
    GammaTable() {
        for (size_t i = 0; i < start.size(); ++i)
            start[i] = gammaOf(float(i) / steps);
        for (size_t level = 1; level < 256; ++level) {
            // Bisection: gammaOf(low) stays below the level while gammaOf(high) reaches it, so
            // high ends as the smallest input found for this level.
            float low = 0, high = 1;
            for (int i = 0; i < 32; ++i) {
                const float middle = (low + high) / 2;
                (gammaOf(middle) < level ? low : high) = middle;
            }
            from[level] = high;
        }
    }
    BYTE of(float light) const {
        // Also catches NaN. Together with the next test, this keeps the index below 4096.
        if (!(light > 0)) return 0;
        if (light >= 1) return 255;
        size_t level = start[size_t(light * steps)];
        // The table holds the level at the start of a step, so it can only be too low. Even near
        // black, where the curve is steepest, a step spans just about 0.8 levels.
        while (level < 255 && light >= from[level + 1])
            ++level;
        return BYTE(level);
    }

private:
    static constexpr int steps = 4096;
    std::array<uint8_t, steps> start;
    std::array<float, 256> from{}; // the smallest input of each level
};
} // namespace

RGBQUAD labToRgb(int lightness, int a, int b) {
    static const GammaTable gamma;
    const float fy = float(int(lightness * 0.3921568627450981) + 16) * 0.00862069f;
    const float fx = fy + float(a) * 0.002f, fz = fy - float(b) * 0.005f;
    // Both branches meet at the limit: each gives about 0.008856 for 0.206893.
    const auto linear = [](float f) { return f > 0.206893f ? f * f * f : (f - 0.13793103f) * 0.12841916f; };
    const float x = linear(fx), y = fy * fy * fy, z = linear(fz) * 1.08883f;
    return {gamma.of(1.057f * z + 0.0556f * x - 0.204f * y), gamma.of(0.0416f * z - 0.9692f * x + 1.876f * y),
            gamma.of(3.241f * x - 0.4986f * z - 1.5374f * y), 0};
}
