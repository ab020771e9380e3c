/*
 * Blends between two outlines by moving every point along a straight line from its start to its
 * end position. The constructor does the matching: it orients both outlines alike, then evens out
 * the numbers of polylines and segments and the kinds of segments, so that both sides have the
 * same points in the same order. After that, at() only overwrites coordinates in one shared set of
 * paths. Its result belongs to the object and changes with the next call.
 */
#include "drawing/geometry/outline_blend.h"

#include <algorithm>

#include "drawing/geometry/bezier.h"
#include "platform/geometry/plane.h"

namespace {
struct Segment {
    std::array<POINT, 4> points; // straight segments use only the first and the last point
    bool isCurve;
};
struct SegmentLine {
    std::vector<Segment> segments;
    bool closed;
};

SegmentLine segmentsOf(const tagMEGAPLINE& line) {
    SegmentLine outline{{}, line.closed != 0};
    for (int i = 0; const int length = segmentLength(line, i); i += length) {
        const POINT* p = line.points + i;
        // A straight segment repeats its ends, as in a, a, b, b, so points[0] and points[3] are
        // the ends of either kind.
        outline.segments.push_back(
            {{p[0], length == 3 ? p[1] : p[0], length == 3 ? p[2] : p[1], p[length]}, length == 3});
    }
    return outline;
}

// Returns twice the area of the polygon of nodes and control points. The sign is the orientation.
double areaOf(const SegmentLine& outline) {
    double area = 0;
    // Converts to double before multiplying, since products of large coordinates would overflow an
    // integer.
    auto add = [&area](POINT a, POINT b) { area += double(b.y) * a.x - double(b.x) * a.y; };
    for (const Segment& segment : outline.segments) {
        if (!segment.isCurve) {
            add(segment.points[0], segment.points[3]);
            continue;
        }
        for (size_t i = 1; i < 4; ++i)
            add(segment.points[i - 1], segment.points[i]);
    }
    // Open polylines are closed by a straight edge for this purpose. For closed ones both points
    // are equal and the edge adds 0.
    if (!outline.segments.empty()) add(outline.segments.back().points[3], outline.segments.front().points[0]);
    return area;
}

// Both the order of the segments and the points inside each one have to turn around; otherwise
// neighbours would no longer meet.
void reverse(SegmentLine& outline) {
    std::ranges::reverse(outline.segments);
    for (Segment& segment : outline.segments)
        std::ranges::reverse(segment.points);
}

// Gives all polylines the same orientation. Closed ones start at their topmost node.
void orient(SegmentLine& outline) {
    // The square (0, 0), (10, 0), (10, 10), (0, 10) has the value 200 and is reversed. Open
    // polylines are reversed too, but keep an end as their start.
    if (areaOf(outline) > 0) reverse(outline);
    if (!outline.closed || outline.segments.empty()) return;
    const auto top = std::ranges::min_element(outline.segments, [](const Segment& a, const Segment& b) {
        const POINT p = a.points[0], q = b.points[0];
        // Among equally high nodes the leftmost one wins, so the start doesn't depend on where the
        // drawing of the shape began.
        return p.y != q.y ? p.y < q.y : p.x < q.x;
    });
    std::ranges::rotate(outline.segments, top);
}

void addPieces(std::vector<Segment>& pieces, const Segment& segment, int count) {
    if (segment.isCurve) {
        // count - 1 cuts give 3 * count + 1 points. Neighbouring pieces share a node, so piece i
        // starts at point 3 * i.
        const std::vector<POINT> points = SubdivideBezier(segment.points.data(), count - 1);
        for (int i = 0; i < count; ++i) {
            const POINT* p = points.data() + size_t(i) * 3;
            pieces.push_back({{p[0], p[1], p[2], p[3]}, true});
        }
        return;
    }
    auto at = [&](int i) {
        // The last position is the exact end, not a computed one, so the next segment still joins.
        return i == count ? segment.points[3] : between(segment.points[0], segment.points[3], double(i) / count);
    };
    for (int i = 0; i < count; ++i)
        pieces.push_back({{at(i), at(i), at(i + 1), at(i + 1)}, false});
}

// Splits segments until there are `wanted` ones. If they can't be distributed evenly, the first segments get one piece
// more.
void divide(SegmentLine& outline, size_t wanted) {
    const size_t count = outline.segments.size();
    // Never reduces the number, so calling this for both sides changes only the one with fewer
    // segments.
    if (count == 0 || count >= wanted) return;
    // For 4 segments and 10 wanted, `each` is 2 and `longer` is 2, which gives 3, 3, 2 and 2
    // pieces.
    const size_t each = wanted / count, longer = wanted % count;
    std::vector<Segment> pieces;
    for (size_t i = 0; i < count; ++i)
        addPieces(pieces, outline.segments[i], int(each + (i < longer)));
    outline.segments = std::move(pieces);
}

void makeCurve(Segment& segment) {
    if (segment.isCurve) return;
    const POINT a = segment.points[0], b = segment.points[3];
    // Control points at the thirds give a cubic that runs straight and evenly from a to b, apart
    // from rounding.
    segment = {{a, between(a, b, 1.0 / 3), between(a, b, 2.0 / 3), b}, true};
}

Path pathOf(const SegmentLine& outline, bool closed) {
    Path path;
    path.closed = closed;
    for (const Segment& segment : outline.segments) {
        if (segment.isCurve)
            path.addCurve(segment.points[0], segment.points[1], segment.points[2]);
        else
            path.add(segment.points[0], nodeLine);
    }
    // Each segment adds only its start and control points, so the final end is still needed. This
    // requires at least one segment, which readyOutlines ensures.
    path.add(outline.segments.back().points[3], nodeEnd);
    return path;
}

std::vector<SegmentLine> readyOutlines(const tagMEGAPPLINE& set) {
    std::vector<SegmentLine> outlines;
    for (const tagMEGAPLINE& line : set) {
        SegmentLine outline = segmentsOf(line);
        orient(outline);
        if (!outline.segments.empty()) outlines.push_back(std::move(outline));
    }
    return outlines;
}
bool anyClosed(const std::vector<SegmentLine>& outlines) { return std::ranges::any_of(outlines, &SegmentLine::closed); }
} // namespace

OutlineBlend::OutlineBlend(const tagMEGAPPLINE& start, const tagMEGAPPLINE& end) {
    std::vector<SegmentLine> a = readyOutlines(start), b = readyOutlines(end);
    // Without a counterpart there is nothing to blend; `from` stays empty and at() moves no
    // points.
    if (a.empty() || b.empty()) return;
    closed = anyClosed(a) && anyClosed(b);
    // The outline with fewer polylines gets copies of its last one.
    a.resize(std::max(a.size(), b.size()), SegmentLine(a.back()));
    b.resize(a.size(), SegmentLine(b.back()));
    for (size_t i = 0; i < a.size(); ++i) {
        // At most one of the two calls has an effect. With 4 and 6 segments, the first brings a[i]
        // to 6 and the second finds nothing to do.
        divide(a[i], b[i].segments.size());
        divide(b[i], a[i].segments.size());
        for (size_t k = 0; k < a[i].segments.size(); ++k) {
            // A curve takes three points in a path and a straight segment one. Mixed pairs become
            // curves on both sides, so the point counts stay equal.
            if (a[i].segments[k].isCurve == b[i].segments[k].isCurve) continue;
            makeCurve(a[i].segments[k]);
            makeCurve(b[i].segments[k]);
        }
        const bool isClosed = a[i].closed && b[i].closed;
        from.push_back(pathOf(a[i], isClosed));
        to.push_back(pathOf(b[i], isClosed));
    }
    // Gives the paths their final sizes before `lines` refers to their arrays. Adding points to
    // them later could leave those pointers dangling.
    between = from;
    for (const Path& path : between)
        lines.push_back(path.line());
    outline = {lines.data(), int32_t(lines.size())};
}

bool OutlineBlend::hasClosedLines() const { return closed; }

tagMEGAPPLINE* OutlineBlend::at(float t) {
    for (size_t i = 0; i < from.size(); ++i)
        for (size_t k = 0; k < from[i].points.size(); ++k)
            between[i].points[k] = ::between(from[i].points[k], to[i].points[k], t);
    return &outline;
}
