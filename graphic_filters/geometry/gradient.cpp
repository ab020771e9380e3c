/*
 * Paints a gradient as overlapping areas of one colour. colorRamp() turns the stops into a list of
 * colours, and paintGradient() hands it to a short-lived Bands object, whose run() fills the box
 * with the first colour and then draws linear, nested or conical bands over it. A band extends
 * beyond its visible part and relies on later ones to cover the rest, so the order of the calls to
 * `paint` matters. findRadii() has to run before goInwards() and goRound(), which read the centre
 * and radii it sets.
 */
#include "graphic_filters/geometry/gradient.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/driver_support/outline_gatherer.h"

namespace {
enum Kind { Linear = 1, Radial, Square, Conical };
constexpr int quarterTurn = 900, wholeTurn = 3600; // tenths of a degree

// Brings the angle into 0 to 3599 first, because % keeps the sign of a negative number: -900
// becomes 2700, which gives 4.7115.
double radians(int tenths) { return (tenths % wholeTurn + wholeTurn) % wholeTurn * shortPi / (wholeTurn / 2); }

// Keeps references to the gradient, the box and the callback, so it must not outlive them.
class Bands {
public:
    Bands(const GradientDefinition& gradient, const RealBox& box, std::vector<COLORREF> colors, const PaintBand& paint)
        : gradient(gradient)
        , pad(std::clamp(gradient.pad, 0, 49) / 100.0)
        , box(box)
        , colors(std::move(colors))
        , paint(paint) {}

    void run() {
        send({Element::Rectangle, Points{box.lower, box.upper}}, 0);
        // The comparisons are negated so that a size that is NaN ends here too.
        if (colors.size() < 2 || !(box.width() > 0) || !(box.height() > 0)) return;
        if (gradient.kind < Radial || gradient.kind > Conical) return goAlong();
        findRadii();
        gradient.kind == Conical ? goRound() : goInwards();
    }

private:
    void send(const Operation& shape, size_t color) { paint(outlineOf(shape), colors[color]); }

    // Linear. Each band continues to the far end, so that no seams are visible.
    void goAlong() {
        const double angle = radians(gradient.angle + quarterTurn), x = std::cos(angle), y = std::sin(angle);
        // Half the extent of the box along the direction, less the padding. For a box of 200 by
        // 100 at angle 0 without padding, the direction is about (0, 1) and the reach 50; four
        // colours give a step of 25 and bands that start at -25, 0 and 25.
        const double reach = (box.width() * std::abs(x) + box.height() * std::abs(y)) * (0.5 - pad);
        // `far` is longer than the way from the centre to a corner, so the polygons pass the edges
        // of the box at any angle.
        const double far = box.width() + box.height(), step = 2 * reach / double(colors.size());
        const RealPoint center{(box.lower.x + box.upper.x) / 2, (box.lower.y + box.upper.y) / 2};
        const auto corner = [&](double forward, double side) {
            return RealPoint{center.x + x * forward - y * side, center.y + y * forward + x * side};
        };
        for (size_t i = 1; i < colors.size(); ++i) {
            if (colors[i] == colors[i - 1]) continue;
            const double start = double(i) * step - reach;
            send({Element::Polygon,
                  Points{corner(start, -far), corner(far, -far), corner(far, far), corner(start, far)}},
                 i);
        }
    }

    // Sets `first` and `second` to radii with which the shape covers the box.
    void findRadii() {
        constexpr double middle = 50, half = 25; // percent
        const double width = box.width() / 2, height = box.height() / 2;
        // `width` is half the box here: 50 keeps the centre in the middle, 75 moves it to the
        // right edge and 100 as far again beyond it. A greater centerY moves it towards lower.y.
        const double moveX = width * (gradient.centerX - middle) / half,
                     moveY = -height * (gradient.centerY - middle) / half;
        center = {box.lower.x + width + moveX, box.lower.y + height + moveY};
        // A shifted centre needs larger radii, or the opposite side of the box would stay
        // uncovered.
        double reachX = width + std::abs(moveX), reachY = height + std::abs(moveY);
        if (gradient.kind == Square) reachX = reachY = std::max(reachX, reachY);
        const double inner = 1 - 2 * pad;
        reachX *= inner;
        reachY *= inner;
        // The extra eighth of a turn gives a circle through the corners of the reach: with both
        // reaches r, angle 0 and parameter 1, `first` is about (0, -1.41r). For a square, `first`
        // is about (r, -r), a corner itself.
        const double angle = radians(gradient.angle + quarterTurn + (gradient.kind == Square ? 0 : quarterTurn / 2));
        const double x = std::cos(angle) * reachX + std::sin(angle) * reachY,
                     y = std::cos(angle) * reachY - std::sin(angle) * reachX;
        first = {x / (gradient.parameter == 0 ? 1 : gradient.parameter), y};
        second = {-y, x};
    }

    RealPoint away(const RealPoint& radius, double factor) const {
        return {center.x + radius.x * factor, center.y + radius.y * factor};
    }

    void goInwards() {
        // Four colours give the sizes 0.75, 0.5 and 0.25. The largest must come first, as it would
        // hide the others.
        for (size_t i = 1; i < colors.size(); ++i) {
            if (colors[i] == colors[i - 1]) continue;
            const double size = 1 - double(i) / double(colors.size());
            if (gradient.kind == Radial)
                send({Element::Ellipse, ArcPiece{.points = {center, away(first, size), away(second, size)}}}, i);
            else
                send({Element::Polygon,
                      Points{away(first, size), away(second, size), away(first, -size), away(second, -size)}},
                     i);
        }
    }

    // Conical. Each sector continues to the end of the turn.
    void goRound() {
        const double start = -radians(gradient.angle - quarterTurn);
        const auto direction = [&](double part) {
            const double angle = start + part * 2 * shortPi;
            return RealPoint{std::cos(angle), std::sin(angle)};
        };
        for (size_t i = 0; i < colors.size(); ++i) {
            // The previous sector already continues to the end of the turn, so a repeated colour
            // needs none of its own.
            if (i > 0 && colors[i] == colors[i - 1]) continue;
            send({Element::EllipticalArcClose, ArcPiece{.points = {center, away(first, 1), away(second, 1)},
                                                        .startVector = direction(double(i) / double(colors.size())),
                                                        .endVector = direction(1)}},
                 i);
        }
    }

    const GradientDefinition& gradient;
    const double pad; // the part at each end that has no gradient
    const RealBox& box;
    const std::vector<COLORREF> colors;
    const PaintBand& paint;
    RealPoint center, first, second; // first and second: relative to the centre
};

COLORREF mixed(COLORREF from, COLORREF to, double part) {
    const auto channel = [&](int shift) {
        const int start = int(from >> shift & 0xFF), end = int(to >> shift & 0xFF);
        return int(std::lround(start + (end - start) * part));
    };
    return RGB(channel(0), channel(8), channel(16));
}
} // namespace

// Each pair of neighbouring colours gets entries in proportion to its part of the gradient. With 8
// steps, positions 0.5 and 1 and three colours, the length is 10 and both pairs get 5 entries,
// mixed at 0, 0.25, 0.5, 0.75 and 1.
std::vector<COLORREF> colorRamp(const Stops& stops, const ColorOf& colorOf) {
    constexpr int perStop = 16, mostSteps = 4096;
    const size_t count = stops.positions.size();
    const int wanted = stops.steps > 0 ? stops.steps : perStop * int(count);
    const int length = std::clamp(wanted, 1, mostSteps) + 2;
    std::vector<COLORREF> ramp;
    for (size_t i = 0; i < count && i + 1 < stops.colors.size(); ++i) {
        const double part = stops.positions[i] - (i > 0 ? stops.positions[i - 1] : 0);
        const int entries = int(std::lround(length * std::clamp(part, 0.0, 1.0)));
        // A single entry would divide by zero below. Positions that go backwards are clamped to a
        // part of 0 and end here too.
        if (entries < 2) continue;
        const COLORREF from = colorOf(stops.colors[i]), to = colorOf(stops.colors[i + 1]);
        for (int k = 0; k < entries; ++k)
            ramp.push_back(mixed(from, to, double(k) / (entries - 1)));
    }
    // Bands reads the first colour without a check, so the ramp must not be empty.
    if (ramp.empty()) ramp.push_back(stops.colors.empty() ? 0 : colorOf(stops.colors.front()));
    return ramp;
}

void paintGradient(const GradientDefinition& gradient, const RealBox& box, const ColorOf& colorOf,
                   const PaintBand& paint) {
    Bands(gradient, box, colorRamp(gradient.stops, colorOf), paint).run();
}
