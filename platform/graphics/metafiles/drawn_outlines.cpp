#include "platform/graphics/metafiles/drawn_outlines.h"

#include <cmath>
#include <numbers>

#include "platform/graphics/glyph_outline.h"

namespace {
constexpr double quarter = std::numbers::pi / 2;

DrawnContour::Piece straight(double x, double y) { return {{x, y}}; }

// Growing angles go counter-clockwise, as they are seen.
void addArc(DrawnContour& contour, DrawnPoint center, double radiusX, double radiusY, double first, double last) {
    const int count = std::max(int(std::ceil(std::abs(last - first) / quarter - 1e-6)), 1);
    const double step = (last - first) / count, reach = 4.0 / 3 * std::tan(step / 4);
    for (int i = 0; i < count; ++i) {
        const double from = first + step * i, to = from + step;
        const auto at = [&](double angle, double along) {
            return DrawnPoint{center.x + radiusX * (std::cos(angle) - along * std::sin(angle)),
                              center.y - radiusY * (std::sin(angle) + along * std::cos(angle))};
        };
        contour.pieces.push_back({at(to, 0), true, at(from, reach), at(to, -reach)});
    }
}
} // namespace

DrawnContour boxOutline(const DrawnBox& box) {
    return {{box.left, box.top},
            {straight(box.right, box.top), straight(box.right, box.bottom), straight(box.left, box.bottom)},
            true};
}

DrawnContour roundOutline(const DrawnBox& box, double cornerWidth, double cornerHeight) {
    const double x = std::min(cornerWidth, box.right - box.left) / 2,
                 y = std::min(cornerHeight, box.bottom - box.top) / 2;
    if (x <= 0 || y <= 0) return boxOutline(box);
    DrawnContour contour{{box.right, box.top + y}, {}, true};
    for (int corner = 0; corner < 4; ++corner) {
        const DrawnPoint center = {corner == 0 || corner == 3 ? box.right - x : box.left + x,
                                   corner < 2 ? box.top + y : box.bottom - y};
        const DrawnPoint start = {center.x + x * std::round(std::cos(corner * quarter)),
                                  center.y - y * std::round(std::sin(corner * quarter))};
        constexpr double noLength = 1e-6;
        const DrawnPoint before = contour.end();
        if (std::hypot(start.x - before.x, start.y - before.y) > noLength)
            contour.pieces.push_back(straight(start.x, start.y));
        addArc(contour, center, x, y, corner * quarter, (corner + 1) * quarter);
    }
    return contour;
}

DrawnContour arcOutline(const DrawnBox& box, DrawnPoint first, DrawnPoint last) {
    const DrawnPoint center = box.center();
    const double radiusX = (box.right - box.left) / 2, radiusY = (box.bottom - box.top) / 2;
    const auto angleOf = [&](DrawnPoint ray) {
        return std::atan2((center.y - ray.y) * radiusX, (ray.x - center.x) * radiusY);
    };
    const double from = angleOf(first);
    double to = angleOf(last);
    if (to <= from) to += 4 * quarter;
    DrawnContour contour{{center.x + radiusX * std::cos(from), center.y - radiusY * std::sin(from)}};
    addArc(contour, center, radiusX, radiusY, from, to);
    return contour;
}

void addLetters(DrawnOutline& outline, const TextLine& line, DevicePoint start) {
    const LetterRun run(line, {}, start);
    for (size_t i = 0; i < line.places.size(); ++i) {
        const DevicePoint origin = run.origin(i);
        const auto place = [&](const GlyphSegment& segment, int index) {
            return DrawnPoint{origin.x + segment.x[index], origin.y - segment.y[index]};
        };
        for (const GlyphSegment& segment : segmentsOf(line.font->outline(*line.places[i].letter))) {
            if (segment.kind == GlyphSegment::Move) {
                outline.push_back({place(segment, 0), {}, true});
                continue;
            }
            DrawnContour& contour = outline.back();
            if (segment.kind == GlyphSegment::Line) {
                contour.pieces.push_back({place(segment, 0)});
            } else if (segment.kind == GlyphSegment::Cubic) {
                contour.pieces.push_back({place(segment, 2), true, place(segment, 0), place(segment, 1)});
            } else {
                // A quadratic curve is the cubic one whose control points lie two thirds of the way to its own.
                const DrawnPoint from = contour.end(), control = place(segment, 0), to = place(segment, 1);
                const auto towards = [&](DrawnPoint end) {
                    return DrawnPoint{(end.x + 2 * control.x) / 3, (end.y + 2 * control.y) / 3};
                };
                contour.pieces.push_back({to, true, towards(from), towards(to)});
            }
        }
    }
}
