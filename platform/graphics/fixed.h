// Device coordinates in 1/64 of a pixel. Whole numbers are the centres of pixels.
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
// Shapes are drawn exactly up to 2^24 pixels from the origin; points beyond are moved to that distance.
constexpr int32_t farthestPixel = 1 << 24;

constexpr int pixelOf(int32_t fixed) { return (fixed + fixedOne / 2) >> 6; }
inline int32_t toFixed(double pixels) {
    return int32_t(std::floor(std::clamp(pixels, double(-farthestPixel), double(farthestPixel)) * fixedOne + 0.5));
}

struct Contour {
    std::vector<FixedPoint> points;
    bool closed = false;
    // Marks points that belong to a flattened curve, for devices that draw curves themselves.
    struct Curve {
        size_t first, last;
        FixedPoint controls[2];
    };
    std::vector<Curve> curves = {};
};
using Contours = std::vector<Contour>;
