/*
 * Turns lines into closed contours that cover the area of a wide pen, and cuts lines into dashes.
 * Stroking first builds a Track of cleaned points and normals. From it, add() emits separate,
 * equally oriented pieces for segments, joins and caps, while addOutline() walks along one side of
 * the line and back on the other. Cutting gives lines again, so dashes can be stroked like other
 * lines. Stroker and DashCutter collect the contours of successive lines in `result`, which the
 * public functions move out at the end.
 */
#include "platform/graphics/stroke.h"

#include <numbers>
#include <numeric>
#include <span>

#include "platform/base/types.h"
#include "platform/geometry/real_point.h"

namespace {

FixedPoint rounded(RealPoint place) { return {int32_t(std::lround(place.x)), int32_t(std::lround(place.y))}; }

// A line without repeated points, and for each of its segments the vector to the pen's edge.
struct Track {
    // Repeated neighbours are dropped because a normal is divided by the length of its segment. A
    // line that shrinks to one point has no normals, which the stroker takes as the sign for a
    // dot.
    Track(const Contour& line, double radius)
        : closed(line.closed) {
        points.reserve(line.points.size());
        for (const FixedPoint point : line.points)
            if (points.empty() || point.x != points.back().x || point.y != points.back().y)
                points.push_back({double(point.x), double(point.y)});
        // This comes before the removal of a repeated end: a closed line A, B, A has three points
        // here, stays closed and then keeps two segments, A to B and B to A.
        closed &= points.size() > 2;
        if (closed && points.front().x == points.back().x && points.front().y == points.back().y) points.pop_back();
        const size_t pieces = points.size() - (closed || points.empty() ? 0 : 1);
        normals.reserve(pieces);
        for (size_t i = 0; i < pieces; ++i) {
            const RealPoint way = along(i);
            // The direction turned by 90 degrees and scaled to the radius: with a radius of 64,
            // the direction (10, 0) gives (0, 64).
            normals.push_back(RealPoint{-way.y, way.x} * (radius / std::hypot(way.x, way.y)));
        }
    }
    RealPoint along(size_t piece) const { return points[(piece + 1) % points.size()] + -points[piece]; }
    double length(size_t piece) const { return std::hypot(along(piece).x, along(piece).y); }
    bool isConvex() const { // for closed lines: it turns in one direction only, and once in total
        double turned = 0, absolute = 0;
        for (size_t i = 0; i < normals.size(); ++i) {
            const RealPoint a = normals[i], b = normals[(i + 1) % normals.size()];
            const double turn = std::atan2(cross(a, b), dot(a, b));
            turned += turn;
            absolute += std::abs(turn);
        }
        // The sums agree if all turns have the same sign. Once around is 2 pi and twice is 4 pi,
        // so 3 pi separates the two despite rounding errors.
        return std::abs(turned) == absolute && absolute < 3 * std::numbers::pi;
    }

    std::vector<RealPoint> points, normals;
    bool closed;
};

// All coordinates are in 1/64 pixels. Each segment becomes a box; joins and caps fill the spaces between them and share
// their corner points exactly, so that there are no gaps.
class Stroker {
public:
    // `style` is kept by reference and must outlive the stroker. `arcStep` is the angle whose
    // chord departs from the arc by 6.4 units, a tenth of a pixel: a radius of 64 gives 2 *
    // acos(0.9), about 0.9, so a half circle takes four pieces.
    explicit Stroker(const StrokeStyle& style)
        : style(style)
        , radius(style.width * fixedOne / 2)
        , arcStep(2 * std::acos(1 - std::min(1.0, 6.4 / std::max(radius, 6.4)))) {}

    void add(const Contour& line) {
        const Track track(line, radius);
        const auto& [points, normals, closed] = track;
        if (normals.empty()) {
            if (!points.empty()) addDot(points[0]);
            return;
        }
        const size_t pieces = normals.size();
        if (result.empty()) result.reserve(2 * pieces + 2); // one contour for each segment and join, and two caps
        for (size_t i = 0; i < pieces; ++i) {
            RealPoint from = points[i], to = points[(i + 1) % points.size()], side = normals[i];
            emit({from + side, from + -side, to + -side, to + side});
            if (i + 1 < pieces)
                addJoin(to, side, normals[i + 1]);
            else if (closed)
                addJoin(to, side, normals[0]);
        }
        if (!closed) {
            // The normal turned by 90 degrees points against the line, so the first cap takes it
            // unchanged and the last one negated, to face forwards.
            addCap(points.front(), normals.front());
            addCap(points.back(), -normals.back());
        }
    }

    void addOutline(const Contour& line) {
        const Track track(line, radius);
        const auto& [points, normals, closed] = track;
        if (normals.empty()) {
            if (!points.empty()) addDot(points[0]);
            return;
        }
        // Along one side of the line and back on the other, which has the same orientation as the boxes of the
        // segments.
        std::vector<RealPoint> outline;
        outline.reserve(2 * points.size() + 8);
        if (!closed) {
            const size_t last = points.size() - 1;
            appendCap(outline, points[0], normals[0]);
            for (size_t i = 1; i < last; ++i)
                addCorner(outline, track, i, -1);
            appendCap(outline, points[last], -normals.back());
            // `last` is at least 1, and the decrement precedes the comparison: 3 gives the corners
            // 2 and 1, while 1 gives none and doesn't wrap.
            for (size_t i = last; --i > 0;)
                addCorner(outline, track, i, 1);
            return finish(outline);
        }
        std::vector<RealPoint> back;
        back.reserve(points.size() + 8);
        Corner worst = Corner::whole, worstOfBack = Corner::whole;
        for (size_t i = 0; i < points.size(); ++i) {
            worst = std::max(worst, addCorner(outline, track, i, -1));
            worstOfBack = std::max(worstOfBack, addCorner(back, track, points.size() - 1 - i, 1));
        }
        // With a convex line, the side that crosses itself is the inner one, and its tangled
        // outline is replaced by the opening that clipping finds. If bevels cut off outer corners,
        // the minimum isn't `whole` and both outlines stay as they are.
        if (std::min(worst, worstOfBack) == Corner::whole && std::max(worst, worstOfBack) == Corner::crossing &&
            track.isConvex())
            (worst == Corner::crossing ? outline : back) = openingOf(track, worst == Corner::crossing ? -1 : 1);
        finish(outline);
        finish(back);
    }
    Contours result;

private:
    // The cap lies on the side that is reached by turning the normal through the direction opposite to the line.
    void addCap(RealPoint at, RealPoint normal) {
        RealPoint back{-normal.y, normal.x};
        if (style.cap == LineCap::Square) emit({at + normal, at + normal + back, at + -normal + back, at + -normal});
        if (style.cap == LineCap::Round) emitFan(at, normal, std::numbers::pi);
    }

    void addDot(RealPoint at) {
        if (style.cap == LineCap::Round) emitFan(at, {radius, 0}, 2 * std::numbers::pi);
        if (style.cap == LineCap::Square) {
            RealPoint right{radius, 0}, down{0, radius};
            emit({at + right + down, at + -right + down, at + -right + -down, at + right + -down});
        }
    }

    void addJoin(RealPoint at, RealPoint before, RealPoint after) {
        double turn = cross(before, after), cosine = dot(before, after) / (radius * radius);
        // Straight on, the two boxes share an edge. With a negative cosine the line reverses and
        // does need a join.
        if (turn == 0 && cosine > 0) return;
        // The gap is on the outer side of the corner.
        if (turn >= 0) {
            before = -before;
            after = -after;
        }
        // At slight angles, as between the segments of a flattened curve, all joins look the same.
        bool slight = cosine > 0.95;
        if (style.join == LineJoin::Round && !slight) {
            // std::abs(), since `turn` may be -0 where the line reverses.
            const double angle = std::atan2(std::abs(turn), dot(before, after));
            emitFan(at, before, turn >= 0 ? angle : -angle);
        } else if (style.join == LineJoin::Miter && !slight && isWithinMiterLimit(cosine)) {
            // The tip is where the outer edges meet. At a right angle the cosine is 0, so it is
            // the sum of both normals, 1.41 radii from the corner.
            emit({at, at + before, at + (before + after) * (1 / (1 + cosine)), at + after});
        } else {
            emit({at, at + before, at + after});
        }
    }

    // Drops neighbours that are equal after rounding, such as the doubled corners of a flat cap.
    // Unlike emit(), it keeps the direction, because the two sides of a closed line must run in
    // opposite ways.
    void finish(const std::vector<RealPoint>& outline) {
        Contour& contour = result.emplace_back(Contour{{}, true});
        contour.points.reserve(outline.size());
        for (const RealPoint corner : outline)
            if (const FixedPoint point = rounded(corner); contour.points.empty() || point != contour.points.back())
                contour.points.push_back(point);
    }

    // `crossing`: the pen is too wide for this corner, and the outline crosses itself.
    enum class Corner { whole, cutOff, crossing };
    // Adds the corner of the outline between two segments: on the minus side in the direction of the line, else in
    // reverse.
    Corner addCorner(std::vector<RealPoint>& outline, const Track& track, size_t i, int side) const {
        const size_t previous = i == 0 ? track.normals.size() - 1 : i - 1;
        // On the way back the normals are swapped and keep their sign, so that a positive `turn`
        // means the outer side in both directions.
        const RealPoint at = track.points[i], from = side < 0 ? -track.normals[previous] : track.normals[i],
                        to = side < 0 ? -track.normals[i] : track.normals[previous];
        const double turn = cross(from, to), cosine = dot(from, to) / (radius * radius);
        // Where the line reverses with a cosine of exactly -1, this divides by 0, as does `reach`.
        // The comparisons below then fail, so neither value is used.
        const RealPoint tip = (from + to) * (1 / (1 + cosine));
        const bool isSlight = cosine > 0.95;
        if (turn > 0 || (turn == 0 && side < 0)) { // the outer side of the corner
            if (isSlight || (style.join == LineJoin::Miter && isWithinMiterLimit(cosine)))
                outline.push_back(at + tip);
            else if (style.join == LineJoin::Round)
                appendArc(outline, at, from, std::atan2(std::abs(turn), dot(from, to)));
            else {
                outline.insert(outline.end(), {at + from, at + to});
                return Corner::cutOff;
            }
            return Corner::whole;
        }
        // This is radius * tan(angle / 2). A segment may have corners at both ends, so each may
        // use only half of it: for a right angle and a radius of 64, `reach` is 64 and both
        // segments need at least 128 units.
        const double reach = -turn / (radius * (1 + cosine)); // needed from both segments
        if (2 * reach <= std::min(track.length(previous), track.length(i))) {
            outline.push_back(at + tip);
            return Corner::whole;
        }
        outline.insert(outline.end(), {at + from, at, at + to});
        return Corner::crossing;
    }
    // The opening that a wide pen leaves inside of a convex line. It lies within the line unless corners are cut off.
    std::vector<RealPoint> openingOf(const Track& track, int side) const {
        // Starts with the line's own polygon and cuts a strip off along each segment. Once nothing
        // remains, further rounds do nothing and the result is empty.
        std::vector<RealPoint> opening = track.points;
        for (size_t i = 0; i < track.normals.size(); ++i) {
            // The normal is as long as the radius, so this is (distance - radius) * radius. With a
            // radius of 64, a point 100 units inside gives 2304 and is kept; one at 50 gives -896
            // and is dropped.
            const auto room = [&](RealPoint place) {
                return dot(place + -track.points[i], track.normals[i]) * side - radius * radius;
            };
            std::vector<RealPoint> kept;
            for (size_t k = 0; k < opening.size(); ++k) {
                const RealPoint a = opening[k], b = opening[(k + 1) % opening.size()];
                const double atA = room(a), atB = room(b);
                if (atA >= 0) kept.push_back(a);
                // The edge crosses the limit here. For 2304 and -896 the fraction is 0.72, which
                // leads from 100 units to 64. Different signs keep the divisor from being 0.
                if ((atA < 0) != (atB < 0)) kept.push_back(a + (b + -a) * (atA / (atA - atB)));
            }
            opening = std::move(kept);
        }
        if (side > 0) std::reverse(opening.begin(), opening.end());
        return opening;
    }
    void appendCap(std::vector<RealPoint>& outline, RealPoint at, RealPoint normal) const {
        if (style.cap == LineCap::Round) return appendArc(outline, at, normal, std::numbers::pi);
        const RealPoint back = style.cap == LineCap::Square ? RealPoint{-normal.y, normal.x} : RealPoint();
        outline.insert(outline.end(), {at + normal, at + normal + back, at + -normal + back, at + -normal});
    }
    // A miter is sqrt(2 / (1 + cosine)) pen widths long; this is the squared comparison. A limit
    // of 10 allows cosines down to -0.98.
    bool isWithinMiterLimit(double cosine) const { return 2 <= style.miterLimit * style.miterLimit * (1 + cosine); }

    void emitFan(RealPoint at, RealPoint from, double angle) {
        std::vector<RealPoint> points{at};
        appendArc(points, at, from, angle);
        emit(points);
    }
    void appendArc(std::vector<RealPoint>& points, RealPoint at, RealPoint from, double angle) const {
        const int pieces = std::max(1, int(std::ceil(std::fabs(angle) / arcStep)));
        points.reserve(points.size() + size_t(pieces) + 1);
        for (int i = 0; i <= pieces; ++i) {
            double turned = angle * i / pieces, c = std::cos(turned), s = std::sin(turned);
            points.push_back(at + RealPoint{from.x * c - from.y * s, from.x * s + from.y * c});
        }
    }

    void emit(std::initializer_list<RealPoint> corners) { emit(std::span(corners.begin(), corners.size())); }
    void emit(std::span<const RealPoint> corners) {
        double area = 0;
        Contour contour{{}, true};
        contour.points.reserve(corners.size());
        for (size_t i = 0; i < corners.size(); ++i) {
            RealPoint corner = corners[i];
            area += cross(corner + -corners[0], corners[(i + 1) % corners.size()] + -corners[0]);
            contour.points.push_back(rounded(corner));
        }
        // `area` is twice the signed area. Pieces that turn the other way are reversed, since
        // opposite windings would cancel where pieces overlap.
        if (area < 0) std::reverse(contour.points.begin(), contour.points.end());
        result.push_back(std::move(contour));
    }

    const StrokeStyle& style;
    double radius, arcStep;
};

} // namespace

Contours strokeContours(const Contours& lines, const StrokeStyle& style) {
    Stroker stroker(style);
    for (const Contour& line : lines)
        stroker.add(line);
    return std::move(stroker.result);
}

Contours strokeOutlines(const Contours& lines, const StrokeStyle& style) {
    Stroker stroker(style);
    for (const Contour& line : lines)
        stroker.addOutline(line);
    return std::move(stroker.result);
}

namespace {

// The phase consists of `current`, an index into `lengths`, and `left`, the rest of that entry in
// 1/64 pixels. Even entries are dashes and odd ones gaps. `dash` collects points for both, and
// finishDash() keeps only those of dashes.
class DashCutter {
public:
    DashCutter(std::span<const double> lengths, const RECT& visible)
        : lengths(lengths)
        , visible(visible) {
        for (double length : lengths)
            round += length * fixedOne;
    }

    void add(const Contour& line) {
        current = 0;
        left = lengths[0] * fixedOne;
        dash = {{line.points.front()}};
        for (size_t i = 1; i < line.points.size() + line.closed; ++i)
            addPiece(line.points[i - 1], line.points[i % line.points.size()]);
        finishDash(line.closed ? line.points.front() : line.points.back());
    }
    Contours result;

private:
    void addPiece(FixedPoint from, FixedPoint to) {
        double length = std::hypot(double(to.x) - from.x, double(to.y) - from.y);
        auto pointAt = [&](double done) {
            return FixedPoint{int32_t(std::lround(from.x + (double(to.x) - from.x) * done / length)),
                              int32_t(std::lround(from.y + (double(to.y) - from.y) * done / length))};
        };
        // Outside of the visible box, dashes aren't created; only their phase is updated.
        auto [enter, leave] = visiblePart(from, to);
        // For a piece without length both are 0, and pointAt(), which divides by the length, isn't
        // called.
        double done = enter * length, end = leave * length;
        if (done > 0) skip(done, pointAt(done));
        while (done + left < end) {
            done += left;
            // finishDash() reads `current`, so it must come before next().
            finishDash(pointAt(done));
            next();
        }
        left -= std::max(0.0, end - done);
        if (end == length) return dash.points.push_back(to);
        if (end > 0) dash.points.push_back(pointAt(end));
        skip(length - end, to);
    }

    std::pair<double, double> visiblePart(FixedPoint from, FixedPoint to) const {
        double enter = 0, leave = 1;
        auto limit = [&](double start, double way, double low, double high) {
            if (way == 0) {
                if (start < low || start > high) leave = 0;
                return;
            }
            // A piece that runs towards lower coordinates passes `high` first, hence min and max.
            // From x = 0 to 640 with the left border at 5 pixels, which is 320 units, `enter`
            // becomes 0.5.
            double a = (low - start) / way, b = (high - start) / way;
            enter = std::max(enter, std::min(a, b));
            leave = std::min(leave, std::max(a, b));
        };
        limit(from.x, double(to.x) - from.x, visible.left * 64.0, visible.right * 64.0);
        limit(from.y, double(to.y) - from.y, visible.top * 64.0, visible.bottom * 64.0);
        return enter < leave ? std::pair(enter, leave) : std::pair(0.0, 0.0);
    }

    void next() {
        current = current + 1 == lengths.size() ? 0 : current + 1;
        left = lengths[current] * fixedOne;
    }

    // The dash must end before the phase changes. Whole rounds are then dropped: with 3 and 2
    // pixels a round is 320 units, so a distance of 1000 leaves 40, and a `left` of 192 becomes
    // 152.
    void skip(double distance, FixedPoint to) {
        finishDash(dash.points.back());
        distance = std::fmod(distance, round);
        while (left <= distance) {
            distance -= left;
            next();
        }
        left -= distance;
        dash = {{to}};
    }

    void finishDash(FixedPoint end) {
        dash.points.push_back(end);
        if (current % 2 == 0) result.push_back(std::move(dash));
        dash = {{end}};
    }

    std::span<const double> lengths;
    const RECT& visible;
    double round = 0, left = 0;
    size_t current = 0;
    Contour dash;
};

} // namespace

Contours cutDashes(const Contours& lines, std::span<const double> lengths, const RECT& visible) {
    // Dashes of a fraction of a pixel, or far too many of them, look like a solid line, so it is drawn solid.
    double round = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    // Empty lengths or a sum of 0 also end here, so the cutter can read lengths[0] and use the
    // round as a divisor. The limit exceeds 0.5 only if width and height together exceed 50,000.
    if (round < std::max(0.5, (double(visible.width()) + visible.height()) / 100000)) return lines;
    DashCutter cutter(lengths, visible);
    for (const Contour& line : lines)
        cutter.add(line);
    return std::move(cutter.result);
}
