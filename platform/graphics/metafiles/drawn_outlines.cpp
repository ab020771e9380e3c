/*
 * Builds outlines from arcs of ellipses and from glyphs. Angles grow counter-clockwise from the
 * right although y points downwards, because ellipse() gives its second axis a negative y. Both
 * arc functions rely on this when they compute where an arc starts.
 */
#include "platform/graphics/metafiles/drawn_outlines.h"

#include <cmath>
#include <numbers>

#include "platform/graphics/glyph_outline.h"

namespace {
constexpr double quarter = std::numbers::pi / 2;

// With growing angles, its points run counter-clockwise as seen on the page.
RoundShape ellipse(const RealPoint& center, double radiusX, double radiusY) {
    return {center, {radiusX, 0}, {0, -radiusY}};
}
} // namespace

Outline roundOutline(const RealBox& box, double cornerWidth, double cornerHeight) {
    // Limited to the box, opposite corners meet in the middle at most: a corner width of 300 in a
    // box 100 wide gives a radius of 50.
    const double x = std::min(cornerWidth, box.width()) / 2, y = std::min(cornerHeight, box.height()) / 2;
    if (x <= 0 || y <= 0) return outlineOf(box);
    Outline outline;
    outline.moveTo({box.upper.x, box.lower.y + y});
    for (int corner = 0; corner < 4; ++corner) {
        const RealPoint center = {corner == 0 || corner == 3 ? box.upper.x - x : box.lower.x + x,
                                  corner < 2 ? box.lower.y + y : box.upper.y - y};
        // Corners follow from the upper right one counter-clockwise. Rounding turns the cosine and
        // sine into exactly 0, 1 or -1, so that the edges stay straight.
        const RealPoint start = {center.x + x * std::round(std::cos(corner * quarter)),
                                 center.y - y * std::round(std::sin(corner * quarter))};
        constexpr double noLength = 1e-6;
        if (distance(outline.points.back(), start) > noLength) outline.lineTo(start);
        outline.arcTo(ellipse(center, x, y), corner * quarter, quarter);
    }
    outline.close();
    return outline;
}

Outline arcOutline(const RealBox& box, const RealPoint& first, const RealPoint& last) {
    const RealPoint center = box.center();
    const double radiusX = box.width() / 2, radiusY = box.height() / 2;
    const auto angleOf = [&](const RealPoint& ray) {
        // The ellipse's parameter, not the ray's angle on the page. With radii 2 and 1, a ray
        // going 1 right and 1 up gives atan2(2, 1), whose point (0.89, 0.89) lies on that ray.
        return std::atan2((center.y - ray.y) * radiusX, (ray.x - center.x) * radiusY);
    };
    const double from = angleOf(first);
    double to = angleOf(last);
    if (to <= from) to += 4 * quarter;
    const RoundShape whole = ellipse(center, radiusX, radiusY);
    Outline outline;
    outline.moveTo(whole.at(from));
    outline.arcTo(whole, from, to - from);
    return outline;
}

void addLetters(Outline& outline, const TextLine& line, const RealPoint& start) {
    const LetterRun run(line, {}, start);
    for (size_t i = 0; i < line.places.size(); ++i) {
        const RealPoint origin = run.origin(i);
        // Glyph outlines have y upwards, so the matrix turns them over.
        outline.add(outlineOf(line.font->outline(*line.places[i].letter)), {1, 0, 0, -1, origin.x, origin.y});
    }
}
