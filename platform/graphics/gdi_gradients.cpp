/*
 * Draws gradients by cutting them into small pieces of one colour. GradientFill() checks and
 * records the request, maps the corners to pixels and has cutGradient() call back for every piece,
 * which it then draws as a filled figure. Rectangles become strips and triangles are halved along
 * their sides again and again. The indexes of the mesh must be checked before cutGradient(), which
 * uses them as they are.
 */
#include "platform/base/numbers.h"
#include "platform/graphics/context.h"
#include "platform/graphics/gradient_pieces.h"

namespace {
// A vertex in floating point, so that repeated division doesn't add up rounding errors. The
// colours keep their 16-bit range until color() takes the upper 8 bits.
struct Corner {
    double x, y, red, green, blue;

    explicit Corner(const TRIVERTEX& from)
        : x(from.x)
        , y(from.y)
        , red(from.Red)
        , green(from.Green)
        , blue(from.Blue) {}
    Corner between(const Corner& other, double part) const {
        Corner result = *this;
        for (double Corner::*value : {&Corner::x, &Corner::y, &Corner::red, &Corner::green, &Corner::blue})
            result.*value += (other.*value - this->*value) * part;
        return result;
    }
    // Halves are rounded upwards for negative numbers too, -2.5 to -2, so the rounding doesn't
    // change direction at zero.
    POINT point() const { return {cut(std::floor(x + 0.5)), cut(std::floor(y + 0.5))}; }
    COLORREF color() const { return RGB(int(red) >> 8, int(green) >> 8, int(blue) >> 8); }
};

void cutRectangle(const Corner& a, const Corner& b, bool horizontal, const GradientPiece& piece) {
    const double most = std::max({std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
    // One strip per visible colour level: a channel that runs from 0 to 0xFF00 gives 65280 / 256 =
    // 255 strips, and equal colours give one.
    const int steps = std::clamp(int(most / 256), 1, 256);
    for (int i = 0; i < steps; ++i) {
        // The end of a strip is calculated just like the start of the next, so they meet without
        // gaps or overlaps.
        const POINT from = a.between(b, double(i) / steps).point(), to = a.between(b, double(i + 1) / steps).point();
        const RECT box =
            horizontal ? RECT{from.x, a.point().y, to.x, b.point().y} : RECT{a.point().x, from.y, b.point().x, to.y};
        const POINT corners[] = {
            {box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
        // If there are more strips than pixels, some are empty and left out. The others get the
        // colour of their middle.
        if (box.left != box.right && box.top != box.bottom) piece(corners, a.between(b, (i + 0.5) / steps).color());
    }
}

void cutTriangle(const Corner& a, const Corner& b, const Corner& c, int depth, const GradientPiece& piece) {
    if (depth == 0) {
        const POINT corners[] = {a.point(), b.point(), c.point()};
        // The middle of a and b, moved a third of the way to c, is the average of all three
        // corners.
        return piece(corners, a.between(b, 0.5).between(c, 1.0 / 3).color());
    }
    const Corner ab = a.between(b, 0.5), bc = b.between(c, 0.5), ca = c.between(a, 0.5);
    cutTriangle(a, ab, ca, depth - 1, piece);
    cutTriangle(ab, b, bc, depth - 1, piece);
    cutTriangle(ca, bc, c, depth - 1, piece);
    // The middle triangle, between the three at the corners. Each level makes four of one, so
    // depth 2 gives 16 pieces and depth 4 gives 256.
    cutTriangle(ab, bc, ca, depth - 1, piece);
}
} // namespace

std::vector<TRIVERTEX> onDevice(const Mapping& mapping, std::span<const TRIVERTEX> corners) {
    std::vector<TRIVERTEX> moved(corners.begin(), corners.end());
    for (TRIVERTEX& corner : moved) {
        const POINT at = mapping.toPixel({corner.x, corner.y});
        corner.x = at.x;
        corner.y = at.y;
    }
    return moved;
}

void cutGradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode,
                 const GradientPiece& piece) {
    // Counted in indexes, three per triangle. Up to 16 triangles are cut finely, into at most 16 *
    // 256 = 4096 pieces; larger meshes are cut coarsely to limit the work.
    constexpr size_t manyTriangles = 3 * 16;
    if (mode == GRADIENT_FILL_TRIANGLE)
        for (size_t i = 0; i + 2 < mesh.size(); i += 3)
            cutTriangle(Corner(corners[mesh[i]]), Corner(corners[mesh[i + 1]]), Corner(corners[mesh[i + 2]]),
                        mesh.size() > manyTriangles ? 2 : 4, piece);
    else
        for (size_t i = 0; i + 1 < mesh.size(); i += 2)
            cutRectangle(Corner(corners[mesh[i]]), Corner(corners[mesh[i + 1]]), mode == GRADIENT_FILL_RECT_H, piece);
}

bool GradientFill(HDC dc, std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) {
    const auto context = contexts().find(dc);
    // One index out of range refuses the whole mesh, before anything is recorded or drawn.
    const bool known = std::ranges::all_of(mesh, [&](DWORD index) { return index < corners.size(); });
    if (!context || !known || mode > GRADIENT_FILL_TRIANGLE) return false;
    if (auto* recorder = context->recorder()) recorder->gradient(corners, mesh, mode);
    // A copy, so that the brush and raster operation set for the pieces don't reach the caller's
    // context.
    DrawState state = context->state;
    state.rop2 = R2_COPYPEN;
    bool done = true;
    cutGradient(onDevice(state.mapping, corners), mesh, mode, [&](std::span<const POINT> points, COLORREF color) {
        Contour contour{{}, true};
        for (const POINT point : points)
            contour.points.push_back({toFixed(point.x), toFixed(point.y)});
        state.brush = {nullptr, std::make_shared<const Brush>(Brush{Brush::Solid, color})};
        // Drawing comes before "&& done", so one failed piece doesn't stop the others but still
        // makes the result false.
        done = context->sink().draw(state, Figure{{std::move(contour)}}, Paint::Inside) && done;
    });
    return done;
}
