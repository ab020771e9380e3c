/*
 * Darkens red pupils within a circle by lowering the red channel; blue and green stay as they are.
 * Pixels are read and written in area.out, so it must already hold the picture when the callback
 * runs.
 */
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"

void RedEyeRemoval(HIMAGE source, HIMAGE target, POINT centre, int radius) {
    if (radius < 0) return;
    changeArea(source, target, everywhere, Levels::colors, [&](const EffectArea& area) {
        // 64 bits, as x + r exceeds int for a centre near its limit.
        const int64_t x = centre.x, y = centre.y, r = radius;
        int64_t left = std::max<int64_t>(x - r, 0), right = std::min<int64_t>(x + r, area.width - 1);
        int64_t top = std::max<int64_t>(y - r, 0), bottom = std::min<int64_t>(y + r, area.height - 1);
        if (left >= right || top >= bottom) left = right = top = bottom = 0; // too small for an eye
        for (int64_t row = top; row <= bottom; ++row)
            for (int64_t column = left; column <= right; ++column) {
                uint8_t* pixel = ImageView(area.out).row(int(row)) + column * area.out.stepX;
                // Exceeds 32 bits if the centre is far away.
                const double dx = double(column - x), dy = double(row - y);
                // Red 200 with green 40 becomes 30 + 40 = 70; red 100 with green 90 would become
                // 105 and stays 100.
                if (dx * dx + dy * dy <= double(r) * double(r)) // red is never increased, not even around the pupil
                    pixel[2] = uint8_t(std::min(int(0.15 * pixel[2] + pixel[1]), int(pixel[2])));
            }
    });
}
