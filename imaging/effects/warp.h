// Pictures turned, shifted and drawn in perspective.
#pragma once

#include <array>

#include "imaging/effects/resample.h"
#include "platform/geometry/real_point.h"

// Where the centres of a picture's first, last of the first row, last and first of the last row pixel go.
using Corners = std::array<RealPoint, 4>;

// Maps points of a plane in perspective, which no Matrix can.
class Projection {
public:
    // From the target back into a picture of this size. Corners on one line give nothing useful; check them first.
    static Projection from(const Corners& corners, int width, int height);
    // x' = a x + b y + c; y' = d x + e y + f
    static Projection affine(double a, double b, double c, double d, double e, double f);

    RealPoint operator()(double x, double y) const;

private:
    std::array<double, 9> m{}; // rows of the matrix
    friend class Warper;
};

// The pixels that the rim of the picture covers partly: left alone, mixed with what was there, or painted in full, for
// a picture whose alpha is warped too.
enum class Edges { hard, smooth, full };

struct WarpStyle {
    Sampling sampling = Sampling::cubic; // area works as cubic here
    Edges edges = Edges::hard;
};

// Draws the source into the target, which keeps its pixels wherever the projection leads outside the source. Pictures
// of bytes with equal channels that don't share memory.
void warp(const ImageView& source, ImageView target, const Projection& toSource, WarpStyle style);

// Turns about the origin and shifts then: x' = x cos + y sin + shift.x, y' = y cos - x sin + shift.y, in degrees.
Projection inverseOfTurn(double angle, RealPoint shift);
// The shift that makes it a turn about this point.
RealPoint shiftForCentre(double angle, RealPoint centre);
