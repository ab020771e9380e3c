// Device coordinates in 1/64 pixels. A whole number is the centre of a pixel.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

struct FixedPoint {
    int32_t x = 0, y = 0;
    bool operator==(const FixedPoint&) const = default;
};

constexpr int fixedOne = 64;
// Shapes are exact up to 2^24 pixels from the origin; what lies farther away is moved there.
constexpr int32_t farthestPixel = 1 << 24;

constexpr int pixelOf(int32_t fixed) { return (fixed + fixedOne / 2) >> 6; }
inline int32_t toFixed(double pixels) {
    return int32_t(std::floor(std::clamp(pixels, double(-farthestPixel), double(farthestPixel)) * fixedOne + 0.5));
}

struct Contour {
    std::vector<FixedPoint> points;
    bool closed = false;
    // Which points are pieces of a curve, for devices that draw it themselves.
    struct Curve {
        size_t first, last;
        FixedPoint controls[2];
    };
    std::vector<Curve> curves = {};
};
using Contours = std::vector<Contour>;
