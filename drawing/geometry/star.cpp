/*
 * Converts between the relative nodes of one star period and points in the document. Rim turns the
 * frame's ellipse into a polygon with known segment lengths; place() goes from a relative node to
 * a point, and measure() goes back. Creating a star places the period n times, while editing
 * places it once, measures the changed points and expresses a moved end as a rotation of the
 * frame. Frame and nodes belong together: NormalizeStar() changes both, so a Rim has to be built
 * after it, from the new corners.
 */
#include "drawing/geometry/star.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <tuple>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/shapes.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"

namespace {
using Frame = std::array<POINT, 4>;
constexpr uint64_t mostStarPoints = 10'000'000; // limits the memory for damaged drawings
constexpr int turningMove = 1016;               // minimum movement of an end of the period that rotates the frame

int sign(double value) { return (value > 0) - (value < 0); }

// The ellipse around a star, as a polygon with the distance of each point from the start.
class Rim {
public:
    // If n is 0 or there is no ellipse, the polygon stays empty and usable() is false. The two
    // equal angles ask for the whole ellipse.
    Rim(const Frame& frame, uint32_t n)
        : center(frameCenter(frame.data()))
        , periods(float(n)) {
        const OutlineHolder ellipse(CreateMegaPPLineAsCircle(&frame[0], &frame[1], &frame[2], &frame[3], 0, 0, 0));
        if (!ellipse || n == 0) return;
        points = MEGAPLINEToPOLYGON(ellipse->lines).points;
        lengths = SegmentLengths(points.data(), int(points.size()));
        perimeter = float(PolylineLength(points.data(), int(points.size())));
        period = perimeter / periods;
    }

    // Has to be checked before place(), which needs a centre and a polygon that isn't empty.
    bool usable() const { return center != noPoint && !points.empty(); }

    POINT place(tagFPOINT node, uint32_t repetition) const {
        // Positions wrap around the rim. With five periods, x = 1 in repetition 4 gives 5 and thus
        // 0, the start. fmod() keeps the sign, so x = -0.25 in repetition 0 needs the next line to
        // become 4.75.
        float at = std::fmod(node.x + float(repetition), periods);
        if (at < 0) at += periods;
        const POINT onRim = PointAtDistanceCyclic(points.data(), int(points.size()), lengths.data(), at * period);
        // A factor of 0.4 puts the node at 40% of the way from the centre to the rim, 1 puts it on
        // the rim.
        return DilateLine(center, onRim, double(node.y));
    }

    // The inverse of place(): returns the position along the ellipse in periods, and the distance from the centre
    // relative to the ellipse.
    tagFPOINT measure(POINT node) const {
        const RealPoint c = toPoint<RealPoint>(center), p = toPoint<RealPoint>(node);
        float before = 0;
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            RealPoint hit;
            const RealPoint a = toPoint<RealPoint>(points[i]), b = toPoint<RealPoint>(points[i + 1]);
            IntersectSegmentsD(p, c, a, b, &hit);
            auto inside = [](double one, double other, double value) {
                // Half a unit of tolerance is needed because the range is empty in one direction
                // if the segment is horizontal or vertical.
                return value > std::min(one, other) - 0.5 && value < std::max(one, other) + 0.5;
            };
            // The line through the node and the centre meets the ellipse on both sides. Comparing
            // the signs selects the side of the node, and excluding the centre avoids a division
            // by zero below.
            if (inside(a.x, b.x, hit.x) && inside(a.y, b.y, hit.y) && sign(p.x - c.x) == sign(hit.x - c.x) &&
                sign(p.y - c.y) == sign(hit.y - c.y) && !(hit == c)) {
                float along = before + float(distance(a, hit));
                // Nodes shortly before the start get a small negative position instead of one near
                // n: with five periods, 4.75 becomes -0.25. place() accepts both.
                if (along > perimeter / 2) along -= perimeter;
                return {along / period, float(distance(p, c) / distance(hit, c))};
            }
            before += lengths[i];
        }
        return {}; // the node is at the centre
    }

    const POINT center;

private:
    std::vector<POINT> points;
    std::vector<float> lengths;
    float periods = 0, perimeter = 0, period = 0;
};

// Rotates the frame around its centre.
Frame turnedFrame(Frame frame, POINT center, float angle) {
    // As y grows downwards, a positive angle turns counterclockwise on the screen: at 90 degrees
    // the offset (1, 0) becomes (0, -1).
    const float c = float(std::cos(double(angle))), s = float(std::sin(double(angle)));
    for (POINT& corner : frame) {
        const double x = double(corner.x) - center.x, y = double(corner.y) - center.y;
        corner = {cut(double(center.x) + roundHalfAway(x * c + y * s)),
                  cut(double(center.y) + roundHalfAway(y * c - x * s))};
    }
    return frame;
}

// Needs at least one repetition and two nodes in the segment, since the first point is used to
// close the path. CreateMegaPPLineAsStar() ensures both.
Path starPath(const Rim& rim, const tagFMEGAPLINE& segment, uint32_t n) {
    Path path;
    path.closed = true;
    path.reserve(size_t(n) * size_t(segment.count) + 1);
    for (uint32_t i = 0; i < n; ++i)
        for (int j = 0; j + 1 < segment.count; ++j)
            path.add(rim.place(segment.points[j], i), segment.flags[j]);
    path.add(path.points[0], nodeEnd);
    return path;
}

float largestFactor(const tagFMEGAPLINE& segment) {
    // An empty segment counts as 1, which makes NormalizeStar() leave it alone.
    float most = segment.count > 0 ? segment.points[0].y : 1;
    for (int i = 1; i < segment.count; ++i)
        most = std::max(most, segment.points[i].y);
    return most;
}
} // namespace

float GetStarSharpness(const tagFMEGAPLINE* segment) {
    float least = segment->count > 0 ? segment->points[0].y : 0;
    for (int i = 1; i < segment->count; ++i)
        least = std::min(least, segment->points[i].y);
    return least;
}

void SetStarSharpness(tagFMEGAPLINE* segment, float sharpness) {
    const float least = GetStarSharpness(segment), most = largestFactor(*segment);
    // If all nodes are equally far from the centre, there is no range to stretch, and the division
    // below would be by zero.
    if (most == least) return;
    // Stretches the distances linearly so that the smallest becomes `sharpness` and the largest
    // stays. Going from 0.4 to 0.6 with a largest value of 1 turns 0.7 into 0.6 + 0.3 * (0.4 /
    // 0.6) = 0.8.
    for (int i = 0; i < segment->count; ++i)
        segment->points[i].y = sharpness + (segment->points[i].y - least) * ((most - sharpness) / (most - least));
}

void NormalizeStar(POINT& p1, POINT& p2, POINT& p3, POINT& p4, tagFMEGAPLINE* segment) {
    const float most = largestFactor(*segment);
    // Written as a negation so that NaN is rejected as well.
    if (most == 1 || !(most > 0)) return; // a star without an extent can't be normalized
    const Frame frame = {p1, p2, p3, p4};
    // The centre is computed before the corners move. With a largest factor of 2 they move to
    // twice their distance from it, and the nodes' factors are halved in return.
    if (const POINT center = frameCenter(frame.data()); center != noPoint)
        for (POINT* corner : {&p1, &p2, &p3, &p4})
            *corner = DilateLine(center, *corner, double(most));
    const float factor = 1 / most;
    for (int i = 0; i < segment->count; ++i)
        segment->points[i].y *= factor;
}

tagMEGAPPLINE* CreateMegaPPLineAsStar(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                      const tagFMEGAPLINE* segment, uint32_t n) {
    // The product is computed in 64 bits because n alone can take up all 32. The check comes
    // before anything is allocated.
    if (segment->count < 2 || uint64_t(n) * uint64_t(segment->count) > mostStarPoints) return nullptr;
    return exported([&] {
               const Rim rim({*p1, *p2, *p3, *p4}, n);
               return rim.usable() ? toOutline(starPath(rim, *segment, n)) : OutlineHolder();
           })
        .release();
}

tagMEGAPPLINE* Get1SegmentFromStar(POINT* p1, POINT* p2, POINT* p3, POINT* p4, tagFMEGAPLINE* segment, uint32_t n) {
    return exported([&] {
               // Must come first: it can change the corners and the factors that the rim and the
               // points are made from.
               NormalizeStar(*p1, *p2, *p3, *p4, segment);
               const Rim rim({*p1, *p2, *p3, *p4}, n);
               if (!rim.usable()) return OutlineHolder();
               Path period;
               // Unlike in starPath(), the last node is kept, so that both ends of the period can
               // be moved.
               for (int i = 0; i < segment->count; ++i)
                   period.add(rim.place(segment->points[i], 0), segment->flags[i]);
               return toOutline(period);
           })
        .release();
}

namespace {
// The angle by which the user has rotated the star: the movement of the first node around the centre or, if it wasn't
// moved, of the last one.
struct Turn {
    float angle = 0;
    bool byLastNode = false;
};
std::optional<Turn> findTurn(const tagMEGAPLINE& edited, const tagMEGAPLINE& old, POINT center) {
    // The difference may be off by a full turn, for example 340 instead of -20 degrees. That is
    // harmless, as turnedFrame() uses just its sine and cosine.
    auto turn = [&](POINT now, POINT before) { return mrGetAngleRad(center, now) - mrGetAngleRad(center, before); };
    auto moved = [](POINT now, POINT before) { return !IsOnPoint(now, before, turningMove - 1); };
    const POINT first = edited.points[0], last = edited.points[edited.count - 1];
    const POINT oldFirst = old.points[0], oldLast = old.points[old.count - 1];
    // If both ends were moved, the first one decides.
    if (moved(first, oldFirst)) return Turn{turn(first, oldFirst), false};
    if (moved(last, oldLast)) return Turn{turn(last, oldLast), true};
    return {};
}
} // namespace

tagFMEGAPLINE* CreateRelativeSegmentUsingModifiedAbsoluteOne(POINT* p1, POINT* p2, POINT* p3, POINT* p4,
                                                             const tagMEGAPLINE* edited, uint32_t n,
                                                             tagFMEGAPLINE* current, int& turned) {
    if (edited->count < 2 || current->count < 1 || frameCenter(Frame{*p1, *p2, *p3, *p4}.data()) == noPoint)
        return nullptr;
    return exported([&]() -> std::unique_ptr<tagFMEGAPLINE, OutlineDeleter> {
               // This also normalizes the corners and `current`, so the frame is copied
               // afterwards. The old points are what the edited ones are compared with.
               const OutlineHolder old(Get1SegmentFromStar(p1, p2, p3, p4, current, n));
               const Frame frame = {*p1, *p2, *p3, *p4};
               const Rim rim(frame, n);
               if (!old || !rim.usable()) return {};
               const std::optional<Turn> turn = findTurn(*edited, *old->lines, rim.center);

               FPath path;
               for (int i = 0; i + 1 < edited->count; ++i) {
                   // Both ends are the same node of the star. If the last one was moved, its
                   // distance from the centre is the new one, so it is measured in place of the
                   // first.
                   const bool useLast = i == 0 && turn && turn->byLastNode;
                   path.add(rim.measure(edited->points[useLast ? edited->count - 1 : i]), edited->flags[i]);
               }
               // The movement of an end along the rim is expressed by rotating the frame, so the
               // measured position is dropped. A first node moved by 30 of 72 degrees would
               // otherwise be at about 0.42.
               path.points[0].x = 0;
               path.add({1, path.points[0].y}, nodeEnd);
               std::unique_ptr<tagFMEGAPLINE, OutlineDeleter> result(new tagFMEGAPLINE);
               copyLine(*result, path.line());

               const Frame now = turn ? turnedFrame(frame, rim.center, turn->angle) : frame;
               // `turned` is left as it is without a rotation, so the caller has to initialise it.
               if (turn) turned = 1;
               // The rotated corners are stored before normalizing, which resizes them if the edit
               // has changed the distance of the outermost node.
               std::tie(*p1, *p2, *p3, *p4) = std::tuple_cat(now);
               NormalizeStar(*p1, *p2, *p3, *p4, result.get());
               return result;
           })
        .release();
}
