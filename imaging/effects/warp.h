// Rotates, moves and distorts pictures.
#pragma once

#include <array>

#include "imaging/effects/resample.h"
#include "platform/geometry/real_point.h"

// The target positions of the centres of four pixels: the first and last one of the first row, then the last and first
// one of the last row.
using Corners = std::array<RealPoint, 4>;

// A perspective mapping of points in a plane, which a Matrix can't represent.
class Projection {
public:
    // Maps points of the target to a picture of the given size. Corners on one line have no valid result, so check them
    // before.
    static Projection from(const Corners& corners, int width, int height);
    // x' = a x + b y + c; y' = d x + e y + f
    static Projection affine(double a, double b, double c, double d, double e, double f);

    RealPoint operator()(double x, double y) const;

private:
    std::array<double, 9> m{}; // rows of the matrix
    friend class Warper;
};

// How to draw pixels that the edge of the picture covers only partly. hard: not at all; smooth: mixed with the target;
// full: completely, for a picture whose alpha is warped as well.
enum class Edges { hard, smooth, full };

struct WarpStyle {
    Sampling sampling = Sampling::cubic; // area has the same effect as cubic
    Edges edges = Edges::hard;
};

// Draws the source into the target. Pixels of the target that the projection maps outside the source don't change. Both
// must contain bytes with the same channels and must not share memory.
void warp(const ImageView& source, ImageView target, const Projection& toSource, WarpStyle style);

// The inverse of a rotation around the origin followed by a shift: x' = x cos + y sin + shift.x, y' = y cos - x sin +
// shift.y; angle is in degrees.
Projection inverseOfTurn(double angle, RealPoint shift);
// Returns the shift that results in a rotation around this point.
RealPoint shiftForCentre(double angle, RealPoint centre);
