// Affine transforms: x' = m11 x + m21 y + dx, y' = m12 x + m22 y + dy.
#pragma once

#include "platform/geometry/real_box.h"

struct Matrix {
    double m11 = 1, m12 = 0;
    double m21 = 0, m22 = 1;
    double dx = 0, dy = 0;
    bool operator==(const Matrix&) const = default;

    RealPoint operator()(const RealPoint& p) const { return {m11 * p.x + m21 * p.y + dx, m12 * p.x + m22 * p.y + dy}; }
    RealPoint way(const RealPoint& p) const { return {m11 * p.x + m21 * p.y, m12 * p.x + m22 * p.y}; }
    RealBox around(const RealBox& box) const {
        RealBox result;
        for (const RealPoint& corner : box.corners())
            result.add((*this)(corner));
        return result;
    }
    Matrix then(const Matrix& next) const {
        const RealPoint x = next.way({m11, m12}), y = next.way({m21, m22}), to = next({dx, dy});
        return {x.x, x.y, y.x, y.y, to.x, to.y};
    }
    // Of a transformed unit square; negative if the transform mirrors.
    double area() const { return m11 * m22 - m12 * m21; }
    double scale() const { return std::sqrt(std::abs(area())); }
    double scaleX() const { return std::hypot(m11, m12); } // by which lengths along x grow
    double scaleY() const { return std::hypot(m21, m22); }
    // Whether upright rectangles aren't upright any more afterwards.
    bool isTurned() const {
        constexpr double rounding = 1e-6;
        return std::abs(m12) > rounding * scaleX() || std::abs(m21) > rounding * scaleY();
    }
    // The area must not be 0. Divides by it on purpose: multiplying by 1 / area rounds differently, and patterns of
    // PostScript files would gain or lose tiles at their edges.
    Matrix inverse() const {
        const double size = area();
        return {m22 / size,
                -m12 / size,
                -m21 / size,
                m11 / size,
                (m21 * dy - m22 * dx) / size,
                (m12 * dx - m11 * dy) / size};
    }
};
using tagTRANSFORMMATRIX2D = Matrix; // the drawing library's name for it
