#include <algorithm>
#include <cmath>
#include <numbers>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/images.h"
#include "imaging/effects/picture_tools.h"

namespace {
struct HalfSize {
    double x, y;
};

// Returns an upright rectangle inside a rotated one with the same centre. Two of its corners are on the long sides of
// the rotated one: at their ends for quarter turns, in their centre at 45 degrees.
HalfSize uprightWithin(double longSide, double shortSide, double degrees) {
    degrees = std::fmod(std::abs(degrees), 180);
    if (degrees > 90) degrees = 180 - degrees;
    const double fromMiddle = degrees / 45 - 1; // -1 to 1
    const double along = -std::copysign(fromMiddle * fromMiddle / 2, fromMiddle) * longSide;
    const double angle = degrees * std::numbers::pi / 180;
    return {std::abs(along * std::cos(angle) + shortSide / 2 * std::sin(angle)),
            std::abs(along * std::sin(angle) - shortSide / 2 * std::cos(angle))};
}
} // namespace

HIMAGE KblAutoCropRotatedImage(HIMAGE rotated, double angle, int width, int height) {
    return kxlExported([&]() -> HIMAGE {
        if (width < 1 || height < 1 || !std::isfinite(angle)) throw KxlError::badArgument;
        HalfSize half = uprightWithin(std::max(width, height), std::min(width, height), angle);
        if (height > width) std::swap(half.x, half.y);
        const double x = KBLWidth(rotated) / 2.0, y = KBLHeight(rotated) / 2.0;
        constexpr double hair = 1e-6; // tolerance for rounding errors, so that quarter turns keep every pixel
        const int left = int(std::ceil(x - half.x - hair)), top = int(std::ceil(y - half.y - hair));
        const int right = int(std::floor(x + half.x + hair)), bottom = int(std::floor(y + half.y + hair));
        if (right <= left || bottom <= top) throw KxlError::badArgument;
        return KBLCropImage(rotated, left, top, right - 1, bottom - 1);
    });
}
