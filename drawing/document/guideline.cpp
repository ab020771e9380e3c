/*
 * Draws a guideline, snaps points to it and converts it to and from its file format. All positions
 * are in document units; only drawing maps them to device coordinates, just before the dots are
 * set. Horizontal and vertical lines share the same code, which chooses the axis by the flag.
 */
#include "drawing/document/guideline.h"

#include <algorithm>
#include <cstdlib>

#include "common/drawing/mapper.h"
#include "drawing/document/dotted_lines.h"

namespace {
// The difference is taken in 64 bits and then limited, as coordinates far apart would overflow an
// int.
int distance(int a, int b) { return int(std::min<int64_t>(std::abs(int64_t(a) - b), INT32_MAX)); }
} // namespace

void CGuideLine::Draw(HDC dc, IVnxMapper& mapper, const RECT& visible, bool highlight) const {
    constexpr int spacing = 2;
    constexpr COLORREF plain = 0xFF0000, marked = 0xC000C0;
    const int before = horizontal ? visible.top : visible.left, behind = horizontal ? visible.bottom : visible.right;
    // Both edges are exclusive: with a visible range of 5 to 15, a line at 5 or 15 isn't drawn,
    // but one at 6 is.
    if (position <= before || position >= behind) return;

    int first = horizontal ? visible.left : visible.top, last = horizontal ? visible.right : visible.bottom;
    if (bounded) {
        // The ends may come in either order; guidelinesAround() gives the bottom and left margins
        // reversed ones.
        first = std::max(first, std::min(from, to));
        last = std::min(last, std::max(from, to));
        if (first > last) return;
    }
    // The ends are built as for a horizontal line, and their coordinates are exchanged for a
    // vertical one.
    POINT ends[2] = {{first, position}, {last, position}};
    if (!horizontal)
        for (POINT& end : ends)
            std::swap(end.x, end.y);
    mapper.TransformPoints(ends, ends, 2);
    const COLORREF color = bounded || highlight ? marked : plain;
    if (horizontal)
        HorizontalDottedLine(dc, ends[0].x, ends[1].x, ends[0].y, spacing, color);
    else
        VerticalDottedLine(dc, ends[0].y, ends[1].y, ends[0].x, spacing, color);
}

bool CGuideLine::SnapTest(POINT point, POINT* snapped, POINT* distances, int tolerance) const {
    // Only the coordinate across the line matters; a bounded line also snaps points beyond its
    // ends.
    const LONG POINT::*axis = horizontal ? &POINT::y : &POINT::x;
    const int away = distance(point.*axis, position);
    // Both limits are strict. Of two lines at equal distance the one tested first wins, and the
    // caller must set the distances before the first test.
    if (away >= tolerance || away >= distances->*axis) return false;
    distances->*(horizontal ? &POINT::y : &POINT::x) = away;
    snapped->*(horizontal ? &POINT::y : &POINT::x) = position;
    return true;
}

int CGuideLine::Distance(POINT point) const {
    return bounded ? -1 : distance(position, horizontal ? point.y : point.x);
}

tagVNXGUIDELINE CGuideLine::GetData() const {
    using Data = tagVNXGUIDELINE;
    return {(horizontal ? Data::isHorizontal : 0u) | (bounded ? Data::isBounded : 0u), position, from, to};
}
void CGuideLine::SetData(const tagVNXGUIDELINE& data) {
    horizontal = data.flags & tagVNXGUIDELINE::isHorizontal;
    bounded = data.flags & tagVNXGUIDELINE::isBounded;
    position = data.position;
    from = data.from;
    to = data.to;
}
