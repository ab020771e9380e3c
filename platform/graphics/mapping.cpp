/*
 * Turns logical coordinates into pixels and back, using two origins and two extents. setMode gives
 * each mode its extents, and the two setters change them only in the isotropic and anisotropic
 * modes. A conversion subtracts one origin, scales by the ratio of the extents and adds the other
 * origin. It takes the viewport's extent from viewportExtent() and not from the field, so that
 * isotropic mode is respected. Extents must not be 0, since each is the divisor in one direction.
 */
#include "platform/graphics/mapping.h"

#include <cmath>
#include <cstdlib>

#include "platform/graphics/gdi.h"

namespace {

// value * numerator / denominator, halves up.
int64_t scaled(int64_t value, int64_t numerator, int64_t denominator) {
    // The floor below needs a positive divisor, but an extent is negative where the axis is
    // reversed.
    if (denominator < 0) {
        numerator = -numerator;
        denominator = -denominator;
    }
    __int128 doubled = __int128(value) * numerator * 2 + denominator, size = __int128(denominator) * 2;
    __int128 quotient = doubled / size;
    // Division truncates towards zero, so a negative remainder means one step further down: -5 * 1
    // / 3 becomes -7 / 6, which is -1 with remainder -1, and the result is -2.
    if (doubled % size < 0) --quotient;
    return int64_t(quotient);
}

// Small enough that the distance between any two pixels doesn't overflow.
constexpr int64_t farthest = (1 << 30) - 1;

int32_t within(int64_t value, int64_t limit) { return int32_t(std::clamp(value, -limit, limit)); }

} // namespace

void Mapping::setMode(int mode, SIZE dotsPerInch, SIZE screenPixels) {
    // Hundredths of units per inch, for the modes from MM_LOMETRIC to MM_TWIPS.
    static constexpr int unitsPerInch[] = {25400, 254000, 10000, 100000, 144000};
    if (mode == MM_ANISOTROPIC && mapMode != MM_TEXT) {
        mapMode = mode; // keeps the extents of the previous mode
        return;
    }
    mapMode = mode;
    if (mode >= MM_LOMETRIC && mode <= MM_TWIPS) {
        int units = unitsPerInch[mode - MM_LOMETRIC];
        windowExt = {units, units};
        // The negative height makes y grow upwards. With MM_LOMETRIC at 96 dots per inch, 254
        // units become 254 * 9600 / 25400 = 96 pixels.
        viewportExt = {dotsPerInch.cx * 100, -dotsPerInch.cy * 100};
    } else if (mode == MM_ISOTROPIC) {
        // The screen's size in tenths of a millimetre: 1920 pixels at 96 dots per inch are 5080
        // units.
        windowExt = {int(screenPixels.cx * 254.0 / dotsPerInch.cx), int(screenPixels.cy * 254.0 / dotsPerInch.cy)};
        viewportExt = {screenPixels.cx, -screenPixels.cy};
    } else {
        windowExt = viewportExt = {1, 1};
    }
}

bool Mapping::freeExtents() const { return mapMode == MM_ISOTROPIC || mapMode == MM_ANISOTROPIC; }

bool Mapping::setWindowExtent(SIZE extent) {
    if (!freeExtents() || !extent.cx || !extent.cy) return false;
    windowExt = extent;
    return true;
}

bool Mapping::setViewportExtent(SIZE extent) {
    if (!freeExtents() || !extent.cx || !extent.cy) return false;
    viewportExt = extent;
    return true;
}

SIZE Mapping::viewportExtent() const {
    if (mapMode != MM_ISOTROPIC) return viewportExt;
    // The axis with the larger scale shrinks and keeps its sign: window 100 x 100 and viewport 200
    // x -100 give 100 x -100. The stored extent stays as it was set, and at least 1 is left
    // because toLogical divides by the result.
    double x = std::fabs(double(viewportExt.cx) / windowExt.cx), y = std::fabs(double(viewportExt.cy) / windowExt.cy);
    SIZE extent = viewportExt;
    if (x > y) extent.cx = std::max(1, int(std::lround(std::fabs(windowExt.cx * y)))) * (viewportExt.cx < 0 ? -1 : 1);
    if (y > x) extent.cy = std::max(1, int(std::lround(std::fabs(windowExt.cy * x)))) * (viewportExt.cy < 0 ? -1 : 1);
    return extent;
}

FixedPoint Mapping::toDevice(POINT point) const {
    constexpr int64_t limit = int64_t(farthestPixel) * fixedOne;
    SIZE viewport = viewportExtent();
    // Going to fixed point before scaling keeps the fractions of pixels that toPixel rounds away.
    int64_t x = (int64_t(point.x) - windowOrg.x) * fixedOne, y = (int64_t(point.y) - windowOrg.y) * fixedOne;
    if (!isPlain()) {
        x = scaled(x, viewport.cx, windowExt.cx);
        y = scaled(y, viewport.cy, windowExt.cy);
    }
    return {within(x + int64_t(viewportOrg.x) * fixedOne, limit), within(y + int64_t(viewportOrg.y) * fixedOne, limit)};
}

POINT Mapping::toPixel(POINT point) const {
    SIZE viewport = viewportExtent();
    int64_t x = int64_t(point.x) - windowOrg.x, y = int64_t(point.y) - windowOrg.y;
    if (!isPlain()) {
        x = scaled(x, viewport.cx, windowExt.cx);
        y = scaled(y, viewport.cy, windowExt.cy);
    }
    // Added after rounding, the viewport's origin moves a drawing by whole pixels without changing
    // its shape.
    return {within(x + viewportOrg.x, farthest), within(y + viewportOrg.y, farthest)};
}

POINT Mapping::toLogical(POINT pixel) const {
    SIZE viewport = viewportExtent();
    int64_t x = int64_t(pixel.x) - viewportOrg.x, y = int64_t(pixel.y) - viewportOrg.y;
    return {within(scaled(x, windowExt.cx, viewport.cx) + windowOrg.x, INT32_MAX),
            within(scaled(y, windowExt.cy, viewport.cy) + windowOrg.y, INT32_MAX)};
}

double Mapping::scaleX() const { return double(viewportExtent().cx) / windowExt.cx; }
double Mapping::scaleY() const { return double(viewportExtent().cy) / windowExt.cy; }
