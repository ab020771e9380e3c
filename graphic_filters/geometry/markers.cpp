/*
 * Builds the outline of a marker from a table of signs. A sign consists of fixed points, of rings
 * that are computed from radii and angles, or of both, in a square from -100 to 100 around the
 * centre. markerSign() looks up the type, scales and moves copies of the points to the wanted
 * place, and joins everything in one outline. The table is built at the first call and shared by
 * later ones, so it must stay unchanged.
 */
#include "graphic_filters/geometry/markers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphic_filters/driver_support/outline_gatherer.h"

namespace {
constexpr double reach = 100; // the distance from the centre to each side

// A closed line that alternates between two radii around the centre: circles, polygons, stars and flowers.
struct Ring {
    // Points per turn. Twice the number of tips gives sharp stars; more points per tip give
    // rounded shapes, such as the clover with 15 points for 3 tips.
    int corners = 0;
    double outer = reach, inner = reach;
    // How often the radius swings from `outer` to `inner` and back in one turn. With 0 it stays at
    // `outer`, whatever `inner` is.
    int tips = 0;
    double turn = 90; // the angle of the first corner, in degrees
};
constexpr Ring circle{36, reach, reach, 0, 0}, innerCircle{36, 76, 76, 0, 0}, square{4, reach, reach, 0, 45},
    diamond{4}, triangle{3}, fallenTriangle{3, reach, reach, 0, 270}, pentagon{5}, dodecagon{12},
    star{10, reach, 40, 5}, sixStar{12, reach, 58, 6}, cross{12, reach, 35, 4}, clover{15, reach, 50, 3},
    nineStar{18, reach, 60, 9}, sun{19, reach, 80, 9}, smallSquare{4, 60, 60, 0, 45}, core{23, 40, 40},
    flower{49, reach, 60, 6}, smallFlower{50, 70, 40, 5}, lace{82, reach, 70, 12};

// Line joins successive points, Pairs draws a separate stroke for every two points, and Area is a
// polygon to be filled. This concerns `lines`; rings are closed polygons in each case.
enum class Way { Line, Pairs, Area };
struct Sign {
    int type;
    Way way;
    std::vector<RealPoint> lines;
    std::vector<Ring> rings;
};

// Types must be unique, since the search takes the first match. Outlines in `lines` repeat their
// first point to close. Two equal points, as in type 1, make a line without length at the centre.
// The ring of type -15 has the radius 141 because its corners lie on the diagonals: 141 times the
// cosine of 45 degrees is about 100.
const std::vector<Sign>& signs() {
    static const std::vector<Sign> all{
        {-41, Way::Line, {{0, 0}, {0, 0}}, {innerCircle}},
        {-40, Way::Line, {}, {core, circle}},
        {-39, Way::Line, {}, {flower}},
        {-38, Way::Line, {}, {circle, innerCircle}},
        {-37, Way::Pairs, {{-100, 0}, {100, 0}, {-50, -87}, {50, 87}, {-50, 87}, {50, -87}}, {}},
        {-36, Way::Pairs, {{-100, 40}, {100, 40}, {-100, -40}, {100, -40}}, {}},
        {-35, Way::Pairs, {{-40, 100}, {-40, -100}, {40, 100}, {40, -100}}, {}},
        {-34, Way::Line, {{-100, 0}, {-30, -80}, {100, 90}}, {}},
        {-33, Way::Line, {}, {lace}},
        {-32, Way::Line, {{-100, -50}, {100, -50}, {100, 50}, {-100, 50}, {-100, -50}}, {}},
        {-31, Way::Line, {{0, 100}, {0, -100}}, {}},
        {-30, Way::Line, {}, {sun}},
        {-29, Way::Line, {}, {nineStar}},
        {-28, Way::Line, {}, {pentagon}},
        {-27, Way::Line, {}, {dodecagon}},
        {-26, Way::Line, {}, {smallSquare, circle}},
        {-25, Way::Line, {{-60, -40}, {0, 60}, {60, -40}}, {circle}},
        {-24, Way::Line, {}, {smallFlower, circle}},
        {-23, Way::Line, {}, {diamond, circle}},
        {-22, Way::Line, {{-100, 0}, {100, 0}}, {}},
        {-21, Way::Area, {}, {circle}},
        {-20, Way::Area, {{-100, -50}, {100, -50}, {100, 50}, {-100, 50}, {-100, -50}}, {}},
        {-19, Way::Line, {}, {cross}},
        {-18, Way::Line, {{-50, -100}, {50, -100}, {50, 100}, {-50, 100}, {-50, -100}}, {}},
        {-17, Way::Line, {{-100, -60}, {60, -60}, {100, 60}, {-60, 60}, {-100, -60}}, {}},
        {-16, Way::Line, {}, {triangle}},
        {-15, Way::Pairs, {{-100, 100}, {100, -100}, {-100, -100}, {100, 100}}, {{4, 141, 141, 0, 45}}},
        {-14,
         Way::Pairs,
         {{-40, 100}, {-40, -100}, {40, 100}, {40, -100}, {-100, 40}, {100, 40}, {-100, -40}, {100, -40}},
         {}},
        {-13, Way::Line, {}, {star}},
        {-12, Way::Line, {}, {fallenTriangle}},
        {-11, Way::Line, {}, {diamond}},
        {-10, Way::Line, {}, {square}},
        {-9, Way::Area, {}, {star}},
        {-8, Way::Area, {}, {fallenTriangle}},
        {-7, Way::Area, {}, {diamond}},
        {-6, Way::Area, {}, {square}},
        {-5, Way::Area, {}, {cross}},
        {-4, Way::Area, {}, {circle, innerCircle}},
        {-3, Way::Area, {}, {clover}},
        {-2, Way::Area, {}, {sixStar}},
        {-1, Way::Area, {{-50, -100}, {50, -100}, {50, 100}, {-50, 100}, {-50, -100}}, {}},
        {1, Way::Line, {{0, 0}, {0, 0}}, {}},
        {2, Way::Pairs, {{0, 100}, {0, -100}, {-100, 0}, {100, 0}}, {}},
        {3, Way::Pairs, {{0, 100}, {0, -100}, {87, -50}, {-87, 50}, {-87, -50}, {87, 50}}, {}},
        {4, Way::Line, {}, {circle}},
        {5, Way::Pairs, {{-100, 100}, {100, -100}, {-100, -100}, {100, 100}}, {}},
    };
    return all;
}

Points pointsOf(const Ring& ring) {
    Points points;
    for (int i = 0; i < ring.corners; ++i) {
        // The cosine moves the radius between the two limits. For the star, corner 0 has the
        // radius 100; corner 1 is at 36 degrees, where 5 * 36 = 180 gives the cosine -1 and the
        // radius 40.
        const double turn = 2 * std::numbers::pi * i / ring.corners, angle = turn + ring.turn * std::numbers::pi / 180,
                     radius = (ring.outer + ring.inner + (ring.outer - ring.inner) * std::cos(ring.tips * turn)) / 2;
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return points;
}
} // namespace

MarkerSign markerSign(int type, double size, const RealPoint& at) {
    MarkerSign marker;
    const auto sign = std::ranges::find(signs(), type, &Sign::type);
    // An unknown type, 0 included, gives an empty outline that isn't an area.
    if (sign == signs().end()) return marker;
    marker.isArea = sign->way == Way::Area;
    // A copy, because place() changes the points and the table is shared.
    Points lines = sign->lines;
    // `size` is the full width of the sign: with size 10, a point at 100 lands 5 from the centre.
    const auto place = [&](Points& points) {
        for (RealPoint& point : points)
            point = {at.x + point.x * size / (2 * reach), at.y + point.y * size / (2 * reach)};
    };
    place(lines);
    // This assignment replaces the outline, so it has to come before the rings are added. Signs
    // made of rings alone skip it.
    if (!lines.empty())
        marker.outline = outlineOf({sign->way == Way::Line    ? Element::Polyline
                                    : sign->way == Way::Pairs ? Element::DisjointPolyline
                                                              : Element::Polygon,
                                    lines});
    for (const Ring& ring : sign->rings) {
        Points points = pointsOf(ring);
        place(points);
        marker.outline.addPolygon(points);
    }
    return marker;
}
