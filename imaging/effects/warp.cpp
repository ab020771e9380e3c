/*
 * Draws a picture through a projection by going backwards: for each target pixel, the matrix gives
 * a position in the source, where a colour is sampled from the nearest pixel or from 4 x 4
 * neighbours. Positions just outside the source are drawn or mixed according to the edge style,
 * and those farther away leave the target alone. Projection::from() and inverseOfTurn() build such
 * matrices, which must therefore lead from target to source. warp() shares one Warper among all
 * row ranges; this works because rows() changes no field and writes only to its own rows.
 */
#include "imaging/effects/warp.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/quads.h"
#include "platform/base/vector_loops.h"

namespace {
struct Turn {
    explicit Turn(double angle)
        : sine(std::sin(angle * std::numbers::pi / 180))
        , cosine(std::cos(angle * std::numbers::pi / 180)) {}
    double sine, cosine;
};

// Returns the weights of four adjacent pixels for a position between the second (t = 0) and the third (t = 1).
Quad cubicWeights(float t) {
    // Coefficients of t³, t², t and 1 for the four pixels. The weights add up to 1: t = 0 gives 0,
    // 1, 0, 0, and t = 0.5 gives -0.0625, 0.5625, 0.5625, -0.0625. Because of the negative ones, a
    // sum can fall below 0 or exceed 255.
    const Quad a{-0.5f, 1.5f, -1.5f, 0.5f}, b{1, -2.5f, 2, -0.5f}, c{-0.5f, 0, 0.5f, 0}, d{0, 1, 0, 0};
    return ((a * t + b) * t + c) * t + d;
}
// Gives the outer pixels weight 0, so that colorAt() can use the same loops for both kinds of
// sampling.
Quad linearWeights(float t) { return Quad{0, 1 - t, t, 0}; }
} // namespace

Projection Projection::affine(double a, double b, double c, double d, double e, double f) {
    Projection result;
    result.m = {a, b, c, d, e, f, 0, 0, 1};
    return result;
}

RealPoint Projection::operator()(double x, double y) const {
    // The divisor is 1 for an affine mapping. Elsewhere it changes from point to point, which
    // creates the perspective.
    const double w = m[6] * x + m[7] * y + m[8];
    return {(m[0] * x + m[1] * y + m[2]) / w, (m[3] * x + m[4] * y + m[5]) / w};
}

Projection Projection::from(const Corners& corners, int width, int height) {
    // Computes the matrix that maps the unit square to the corners. Its adjugate is the inverse, except for a factor.
    const auto& [p0, p1, p2, p3] = corners;
    // Both sums are 0 for a parallelogram. Then g and h are 0 as well, and the mapping is affine.
    const double sumX = p0.x - p1.x + p2.x - p3.x, sumY = p0.y - p1.y + p2.y - p3.y;
    const double ax = p1.x - p2.x, ay = p1.y - p2.y, bx = p3.x - p2.x, by = p3.y - p2.y;
    // Is 0 if the last three corners are on one line, and the divisions below then have no usable
    // result.
    const double area = ax * by - bx * ay;
    const double g = (sumX * by - bx * sumY) / area, h = (ax * sumY - sumX * ay) / area;
    const double a = p1.x - p0.x + g * p1.x, b = p3.x - p0.x + h * p3.x, c = p0.x;
    const double d = p1.y - p0.y + g * p1.y, e = p3.y - p0.y + h * p3.y, f = p0.y;
    Projection result;
    result.m = {e - f * h,     c * h - b,     b * f - c * e, f * g - d,    a - c * g,
                c * d - a * f, d * h - e * g, b * g - a * h, a * e - b * d};
    // The corners are centres of pixels, so 1 in the unit square is the last index, not the width.
    // The third row stays unscaled, as it is the divisor, which also cancels the common factor.
    // Corners (0, 0), (9, 0), (9, 9), (0, 9) with 10 x 10 pixels give 81 three times on the
    // diagonal, which maps (3, 3) to 243 / 81 = 3.
    for (size_t i = 0; i < 3; ++i) {
        result.m[i] *= width - 1;
        result.m[3 + i] *= height - 1;
    }
    return result;
}

class Warper {
public:
    Warper(const ImageView& source, ImageView target, const Projection& toSource, WarpStyle style)
        : source(source)
        , target(target)
        , m(toSource.m)
        , style(style) {}

    VECTOR_LOOP void rows(int from, int to) {
        for (int y = from; y < to; ++y) {
            uint8_t* out = target.row(y);
            for (int x = 0; x < target.w; ++x, out += target.stepX) {
                const double w = m[6] * x + m[7] * y + m[8];
                const double u = (m[0] * x + m[1] * y + m[2]) / w, v = (m[3] * x + m[4] * y + m[5]) / w;
                const double overX = beyond(u, source.w - 1), overY = beyond(v, source.h - 1);
                if (overX < rounding && overY < rounding) {
                    put(out, colorAt(u, v), 1);
                } else if (style.edges != Edges::hard) {
                    const float part = cover(x, y, u, v, overX, overY);
                    if (part > 0) put(out, colorAt(u, v), style.edges == Edges::full ? 1 : part);
                }
            }
        }
    }

private:
    // Tolerates rounding errors of the projection, so that a position meant to be exactly on the
    // last pixel still counts as inside.
    static constexpr double rounding = 1e-7;

    // Negative or 0 inside, otherwise the distance to the border. With last = 99, 40 gives -59,
    // -0.25 gives 0.25 and 99.5 gives 0.5.
    static double beyond(double at, double last) { return at < 0 ? -at : at - last; }

    // How much of a pixel just outside the picture is covered by its edge. Distances are in target pixels.
    float cover(double x, double y, double u, double v, double overX, double overY) const {
        const double w = m[6] * x + m[7] * y + m[8];
        // Length of the gradient of u: how many source pixels u moves per target pixel here.
        // Dividing by it converts distances. At double size the step is 0.5, so a position 0.25
        // outside is half a target pixel away and half covered.
        const double stepU = std::hypot(m[0] - u * m[6], m[1] - u * m[7]) / std::abs(w);
        const double stepV = std::hypot(m[3] - v * m[6], m[4] - v * m[7]) / std::abs(w);
        // Written with negations so that NaN, which a divisor of 0 can produce, also ends here and
        // draws nothing.
        if (!(overX < stepU) || !(overY < stepV)) return 0;
        return float((1 - std::max(overX, 0.0) / stepU) * (1 - std::max(overY, 0.0) / stepV));
    }

    Quad colorAt(double u, double v) const {
        if (style.sampling == Sampling::nearest) return pixel(int(std::floor(u + 0.5)), int(std::floor(v + 0.5)));
        // Edge pixels arrive with positions outside the picture. They take the colour of its
        // border.
        u = std::clamp(u, 0.0, source.w - 1.0);
        v = std::clamp(v, 0.0, source.h - 1.0);
        const int x = int(u), y = int(v);
        const float tx = float(u - x), ty = float(v - y);
        const bool linear = style.sampling == Sampling::linear;
        const Quad across = linear ? linearWeights(tx) : cubicWeights(tx);
        const Quad down = linear ? linearWeights(ty) : cubicWeights(ty);
        Quad sum{};
        // Pixels of three bytes are read as four bytes, so the last columns use the slower code below.
        if (x >= 1 && y >= 1 && x + 3 < source.w && y + 2 < source.h && source.stepX > 1) {
            // Covers columns x - 1 to x + 2. The fourth byte read from the last of them may belong
            // to column x + 3, hence the stricter limit on the right; put() ignores surplus
            // channels.
            const uint8_t* from = source.row(y - 1) + ptrdiff_t(x - 1) * source.stepX;
            for (int j = 0; j < 4; ++j, from += source.strideY) {
                const int step = source.stepX;
                sum += (load(from) * across[0] + load(from + step) * across[1] + load(from + 2 * step) * across[2] +
                        load(from + 3 * step) * across[3]) *
                       down[j];
            }
        } else {
            // The same sum as above, but pixel() repeats the border for neighbours outside the
            // picture, and it reads only the bytes of existing channels.
            for (int j = 0; j < 4; ++j)
                for (int i = 0; i < 4; ++i)
                    sum += pixel(x - 1 + i, y - 1 + j) * (across[i] * down[j]);
        }
        return sum;
    }

    Quad pixel(int x, int y) const {
        const uint8_t* from =
            source.row(std::clamp(y, 0, source.h - 1)) + ptrdiff_t(std::clamp(x, 0, source.w - 1)) * source.stepX;
        Quad color{};
        for (int i = 0; i < source.channels; ++i)
            color[i] = from[i];
        return color;
    }

    // A part of 1 replaces the target without mixing in its old value.
    void put(uint8_t* out, Quad color, float part) const {
        for (int i = 0; i < target.channels; ++i)
            out[i] = toByte(part == 1 ? color[i] : color[i] * part + float(out[i]) * (1 - part));
    }

    const ImageView source;
    ImageView target;
    const std::array<double, 9> m;
    const WarpStyle style;
};

void warp(const ImageView& source, ImageView target, const Projection& toSource, WarpStyle style) {
    Warper warper(source, target, toSource, style);
    parallelRows(target.h, size_t(target.w) * 50, [&](int from, int to) { warper.rows(from, to); });
}

// Undoes the shift first, then the rotation. At 90 degrees without a shift, the rotation moves (1,
// 0) to (0, -1), and this projection maps (0, -1) back to (1, 0). With y growing downwards,
// positive angles turn anticlockwise.
Projection inverseOfTurn(double angle, RealPoint shift) {
    const Turn turn(angle);
    return Projection::affine(turn.cosine, -turn.sine, -shift.x * turn.cosine + shift.y * turn.sine, turn.sine,
                              turn.cosine, -shift.x * turn.sine - shift.y * turn.cosine);
}

// The centre minus its rotated position, so that the centre stays in place. For 180 degrees around
// (5, 5) the shift is (10, 10), and -5 + 10 is 5 again.
RealPoint shiftForCentre(double angle, RealPoint centre) {
    const Turn turn(angle);
    return {centre.x - centre.x * turn.cosine - centre.y * turn.sine,
            centre.y + centre.x * turn.sine - centre.y * turn.cosine};
}
