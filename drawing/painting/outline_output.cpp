/*
 * Sends outlines to a device context, either drawn at once or as a path. For drawing, the
 * polylines are first sorted into closed and open ones, because these need different calls, and
 * their curves are flattened. For a path, the nodes are walked in runs of equal kind and curves
 * are passed on as Bézier curves.
 */
#include "drawing/painting/outline_output.h"

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/flatten.h"
#include "platform/graphics/gdi.h"

template <typename Set>
ClosedAndOpen<Set>::ClosedAndOpen(Set* outline) {
    // Without an outline both parts keep their default values, so callers can test the counts as
    // usual.
    if (!outline) return;
    auto* first = outline->begin();
    auto* last = outline->end();
    // Works from both ends: a closed line in front and an open one at the back stay, otherwise the
    // two are swapped. Each round shrinks the range, but the order within the parts isn't kept.
    while (first != last) {
        if (first->closed)
            ++first;
        else if ((last - 1)->closed)
            std::swap(*first++, *--last);
        else
            --last;
    }
    // Both parts point into the array of the outline. They own nothing and mustn't be used after
    // it is freed.
    closed = {outline->lines, int32_t(first - outline->begin())};
    open = {first, outline->count - closed.count};
}
template struct ClosedAndOpen<tagMEGAPPLINE>;
template struct ClosedAndOpen<tagFMEGAPPLINE>;

namespace {
MSPPOLY flatten(const tagMEGAPPLINE& outline) { return MegaPPLineToMSPPOLY(&outline); }
MSPPOLY flatten(const tagFMEGAPPLINE& outline) { return FMegaPPLineToMSPPOLY(&outline); }

template <typename Set>
void draw(HDC dc, Set* outline) {
    const ClosedAndOpen parts(outline);
    if (parts.closed.count > 0) {
        const MSPPOLY polygons = flatten(parts.closed);
        PolyPolygon(dc, polygons.points, polygons.counts);
    }
    if (parts.open.count > 0) {
        const MSPPOLY polygons = flatten(parts.open);
        PolyPolyline(dc, polygons.points, std::vector<DWORD>(polygons.counts.begin(), polygons.counts.end()));
    }
}

template <typename Line>
void addToPath(HDC dc, const Line& line, Lines lines, std::vector<POINT>& points) {
    if (line.count < 1) return;
    // The buffer belongs to the caller, so that its memory is reused for all lines of an outline.
    points.clear();
    for (int i = 0; i < line.count; ++i)
        points.push_back(toPoint<POINT>(line.points[i]));
    MoveToEx(dc, points[0].x, points[0].y);
    // Consecutive segments of the same kind are sent together.
    for (int i = 0; i < line.count;) {
        // The flag of a node tells the kind of the segment that starts there. A line needs one
        // more point, a curve three. Any other kind has length 0 and ends the loop below.
        const int kind = line.flags[i], length = kind == nodeLine ? 1 : kind == nodeCurve ? 3 : 0;
        int end = i;
        // With 8 points, one line and two curves, the first run is point 1 and the second one has
        // points 2 to 7. The last point starts no segment, so the loop stops there.
        while (length > 0 && end + length < line.count && line.flags[end] == kind)
            end += length;
        if (end == i) break;
        const auto run = std::span<const POINT>(points).subspan(size_t(i) + 1, size_t(end - i));
        if (kind == nodeCurve)
            PolyBezierTo(dc, run);
        else if (lines == Lines::together)
            PolylineTo(dc, run);
        else
            for (const POINT point : run)
                LineTo(dc, point.x, point.y);
        i = end;
    }
    if (line.closed) CloseFigure(dc);
}

template <typename Set>
void makePath(HDC dc, const Set* outline, Lines lines) {
    BeginPath(dc);
    std::vector<POINT> points;
    // A null outline still creates a path, an empty one.
    if (outline)
        for (const auto& line : *outline)
            addToPath(dc, line, lines, points);
    EndPath(dc);
}
} // namespace

void MegaPPLineToHDC(HDC dc, tagMEGAPPLINE* outline) { draw(dc, outline); }
void FMegaPPLineToHDC(HDC dc, tagFMEGAPPLINE* outline) { draw(dc, outline); }
void MegaPPLineToPath(HDC dc, const tagMEGAPPLINE* outline, Lines lines) { makePath(dc, outline, lines); }
void FMegaPPLineToPath(HDC dc, const tagFMEGAPPLINE* outline, Lines lines) { makePath(dc, outline, lines); }
