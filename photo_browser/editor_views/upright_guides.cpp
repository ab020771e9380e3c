/*
 * Finds where a picture's corners must go so that two slanted lines become vertical. Each line is
 * stored as x depending on y, so horizontal lines are refused before a Guide is made of them. The
 * check for usable lines ends with the same calculation that later gives the corners.
 */
#include "photo_browser/editor_views/upright_guides.h"

#include <algorithm>
#include <cmath>

namespace {
struct Guide {
    // From (10, 20) to (20, 40), the slope is 0.5 and the start is 0.
    Guide(POINT a, POINT b)
        : slope(double(b.x - a.x) / (b.y - a.y))
        , start(a.x - slope * a.y) {}
    double at(double y) const { return start + slope * y; }
    double slope, start; // slope: pixels to the right for each row; start: x in the first row
};

int rounded(double value) { return int(std::lround(std::clamp(value, -1e6, 1e6))); }
} // namespace

bool AreUsableGuides(const std::array<POINT, 4>& guides, SIZE picture) {
    const RECT bounds{0, 0, picture.cx, picture.cy};
    if (!std::ranges::all_of(guides, [&](POINT each) { return bounds.contains(each); })) return false;
    if (guides[0].y == guides[1].y || guides[2].y == guides[3].y) return false;
    const Guide left(guides[0], guides[1]), right(guides[2], guides[3]);
    // Straight lines that are in order in the first and last rows can't cross between them.
    return left.at(0) < right.at(0) && left.at(picture.cy - 1) < right.at(picture.cy - 1) &&
           UprightCorners(guides, picture);
}

// The points must lie in different rows, as the slope is divided by their distance.
std::array<POINT, 2> GuideThroughPicture(POINT a, POINT b, SIZE picture) {
    const Guide guide(a, b);
    return {POINT{rounded(guide.at(0)), 0}, POINT{rounded(guide.at(picture.cy - 1)), picture.cy - 1}};
}

std::optional<std::array<POINT, 4>> UprightCorners(const std::array<POINT, 4>& guides, SIZE picture) {
    if (guides[0].y == guides[1].y || guides[2].y == guides[3].y) return {};
    const Guide left(guides[0], guides[1]), right(guides[2], guides[3]);
    const double last = picture.cx - 1, bottom = picture.cy - 1, middle = bottom / 2;
    const double between = right.at(middle) - left.at(middle);
    if (between < 1) return {};
    // The middle row stays. Above and below it, pixels are shifted against the slope, which is interpolated between the
    // lines.
    const double change = (right.slope - left.slope) / between;
    // Example: 101 x 101 pixels, slopes 0.1 and -0.1, lines at 25 and 75 in the middle row.
    // shift(0) is 10 and shift(100) is -10, so the top runs from 10 to 90 and the bottom from -10
    // to 110.
    const auto shift = [&](double x) { return (left.slope + change * (x - left.at(middle))) * middle; };
    const double atLeft = shift(0), atRight = shift(last);
    // Here the top or bottom edge would shrink to nothing or be reversed.
    if (atLeft >= last + atRight || -atLeft >= last - atRight) return {};
    return std::array{POINT{rounded(atLeft), 0}, POINT{rounded(last + atRight), 0},
                      POINT{rounded(last - atRight), int(bottom)}, POINT{rounded(-atLeft), int(bottom)}};
}
