/*
 * Writes gradients as Illustrator operators, in two parts that belong together by number.
 * gradientDefinition() goes into the document once and holds the colours: a ramp of bytes between
 * each two neighbouring stops, then the stops themselves. gradientPlace() is written for each
 * filled area and holds what depends on its bounding box: origin, angle, length and the matrices.
 * Angle, centre and pad appear only in the second part, so areas that differ in nothing else can
 * share a definition.
 */
#include "graphic_filters/export/psexport/gradients.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/inks.h"
#include "graphic_filters/geometry/colors.h"

namespace {
constexpr int linear = 1;

struct Stop {
    Inks inks;
    double position = 0;
};
std::vector<Stop> stopsOf(const GradientDefinition& gradient) {
    std::vector<Stop> stops;
    // The first colour has no stored position and lies at 0, so positions[i - 1] belongs to colour
    // i. There must be at least one position for each colour after the first.
    for (size_t i = 0; i < gradient.stops.colors.size(); ++i)
        stops.push_back({inksOf(rgbOf(gradient.stops.colors[i], {})), i > 0 ? gradient.stops.positions[i - 1] : 0});
    return stops;
}

std::array<int, 4> bytesOf(const Inks& inks) {
    std::array<int, 4> bytes;
    // The small addition keeps a product such as 50.9999999 from being cut to 50 instead of 51.
    std::ranges::transform(inks, bytes.begin(), [](double ink) { return int(ink * 255 + 1e-6); });
    return bytes;
}

// All colours between the two, channel by channel.
std::string ramp(const std::array<int, 4>& from, const std::array<int, 4>& to) {
    constexpr int perLine = 40;
    // The channel with the largest difference sets the number of steps for all four. If one goes
    // from 0 to 4 and another from 0 to 2, the second is written as 00 00 01 01 02. Starting at 1
    // avoids a division by zero between equal colours.
    int steps = 1;
    for (size_t i = 0; i < 4; ++i)
        steps = std::max(steps, std::abs(to[i] - from[i]));
    std::string text;
    for (size_t i = 0; i < 4; ++i) {
        text += "<\r\n";
        for (int step = 0; step <= steps; ++step)
            text += fmt::format("{:02X}{}", from[i] + step * (to[i] - from[i]) / steps,
                                step % perLine == perLine - 1 ? "\r\n" : "");
        text += "\r\n>\r\n";
    }
    return text + "1 %_Br\r\n";
}

// The point on the line through `start` that is nearest to `point`.
RealPoint footOn(const RealPoint& start, const RealPoint& along, const RealPoint& point) {
    const double way = dot({point.x - start.x, point.y - start.y}, along);
    return {start.x + along.x * way, start.y + along.y * way};
}
} // namespace

// Compares just what gradientDefinition() writes. All kinds other than linear count as the same,
// since they share the type number 1 there.
bool haveSameColors(const GradientDefinition& one, const GradientDefinition& other) {
    return (one.kind == linear) == (other.kind == linear) && one.stops.positions == other.stops.positions &&
           one.stops.colors == other.stops.colors;
}

std::string gradientDefinition(const GradientDefinition& gradient, size_t number) {
    const bool isLinear = gradient.kind == linear;
    const std::vector<Stop> stops = stopsOf(gradient);
    std::string text = fmt::format("%AI5_BeginGradient: (Gradient{0})\r\n(Gradient{0}) {1} {2} Bd\r\n[\r\n", number,
                                   isLinear ? 0 : 1, stops.size());
    for (size_t i = 0; i + 1 < stops.size(); ++i)
        text += ramp(bytesOf(stops[i].inks), bytesOf(stops[i + 1].inks));
    text += "[\r\n";
    // The last stop comes first. Radial gradients have their positions counted from the centre, where their last colour
    // is.
    for (size_t i = stops.size(); i > 0; --i) {
        const auto& [inks, position] = stops[i - 1];
        text += fmt::format("{:.4f} {:.4f} {:.4f} {:.4f} 1 50 {} %_Bs\r\n", inks[0], inks[1], inks[2], inks[3],
                            int((isLinear ? position : 1 - position) * 100 + 1e-6));
    }
    return text + "BD\r\n%AI5_EndGradient\r\n";
}

std::string gradientPlace(const GradientDefinition& gradient, size_t number, const RealBox& box) {
    constexpr int wholeTurn = 3600, quarterTurn = 900; // tenths of a degree
    // The second remainder brings negative angles into 0 to 3599: -1000 becomes -100 and then
    // 3500. The pad stops at 49 percent, so that at least a fiftieth of the length remains.
    const int tenths = ((gradient.angle + quarterTurn) % wholeTurn + wholeTurn) % wholeTurn;
    const double angle = tenths * std::numbers::pi / (wholeTurn / 2), pad = std::clamp(gradient.pad, 0, 49) / 100.0;
    const RealPoint along{std::cos(angle), std::sin(angle)};
    RealPoint origin;
    double length;
    if (gradient.kind == linear) {
        length = box.width() * std::abs(along.x) + box.height() * std::abs(along.y);
        // Cosine and sine aren't exactly 0 at right angles. At 270 degrees the cosine comes out
        // slightly negative, and without this tolerance the corner would jump to the right side.
        constexpr double nearly = 1e-9;
        const RealPoint corner{along.x < -nearly ? box.upper.x : box.lower.x,
                               along.y < -nearly ? box.upper.y : box.lower.y};
        origin = {corner.x + along.x * length * pad, corner.y + along.y * length * pad};
    } else {                                     // radial: the circle reaches all corners of the box
        constexpr double middle = 50, half = 25; // percent
        const double width = box.width() / 2, height = box.height() / 2;
        // A centre of 50 percent is the middle of the box and 75 its right edge. The sign of y is
        // turned because the percentages count downwards. In a box of 100 by 100 with its centre
        // at 75 and 50, x is 50 and the radius hypot(100, 50), about 111.8.
        const double x = width * (gradient.centerX - middle) / half, y = -height * (gradient.centerY - middle) / half;
        origin = {box.lower.x + width + x, box.lower.y + height + y};
        length = std::hypot(width + std::abs(x), height + std::abs(y));
    }
    length *= 1 - 2 * pad;
    std::string text = fmt::format("Bb\r\n0 (Gradient{}) {:.4f} {:.4f} {:.4f} {:.4f} 1 0 0 1 0 0 Bg\r\n", number,
                                   origin.x, origin.y, tenths / 10.0, length);

    const RealPoint upperLeft{box.lower.x, box.upper.y}, lowerRight{box.upper.x, box.lower.y};
    // Both feet of the upper left corner lie on one perpendicular, so `width` is the gap between
    // the parallels through the lower and upper corners. With `along` at (1, 0) and a box of 100
    // by 50, `width` is 50 and `reach` 100.
    const RealPoint start = footOn(box.upper, along, upperLeft);
    const double width = distance(footOn(box.lower, along, upperLeft), start),
                 reach = distance(footOn(box.upper, along, lowerRight), start);
    const auto add = [&](const RealPoint& place) {
        text += fmt::format("{:.4f} {:.4f} {:.4f} {:.4f} {:.4f} {:.4f} Bm\r\n", length * along.x, length * along.y,
                            width * along.y, -width * along.x, place.x, place.y);
    };
    add(upperLeft);
    for (size_t i = 0; i + 1 < gradient.stops.positions.size(); ++i) {
        const double part = gradient.stops.positions[i] * reach;
        add({start.x + part * along.x, start.y + part * along.y});
    }
    return text;
}
