/*
 * Creates arrowheads and changes them in place. The built-in ones come from a table of corner
 * points or from circles of four curves; they are assembled as paths and then copied into a new
 * outline. Any other outline can become an arrow too: a copy of it is centred, converted to
 * floating point and scaled. The ModifyArrow functions measure the bounds first and then send each
 * point through the same helper. Returned outlines belong to the caller.
 */
#include "drawing/geometry/arrows.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <span>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"

namespace {
struct Arrow {
    float inset;
    bool closed;
    std::initializer_list<tagFPOINT> points; // connected by straight lines
    int turn = 0;                            // rotation in steps of 45 degrees from +x towards -y; may be negative
};

// Half the thickness of the bars, which are thus one pen width thick.
constexpr float h = 0.5f;
// The position in this table is the index that callers pass, so the order matters. Closed shapes
// repeat their first point at the end.
const Arrow straightArrows[] = {
    {2, true, {{0, 0}, {6, -3}, {9, -3}, {6, 0}, {9, 3}, {6, 3}, {0, 0}}},
    {2, true, {{0, 0}, {6, -3}, {6, 3}, {0, 0}}},
    {2, true, {{0, 0}, {6, -3}, {3, 0}, {6, 3}, {0, 0}}},
    {0, false, {{4, -4}, {0, 0}, {4, 4}}},
    {0, true, {{3, 0}, {-3, -3}, {-6, -3}, {-3, 0}, {-6, 3}, {-3, 3}, {3, 0}}},
    {0, true, {{3, 0}, {-3, -3}, {-3, 3}, {3, 0}}},
    {0, true, {{3, 0}, {-3, -3}, {0, 0}, {-3, 3}, {3, 0}}},
    {0, false, {{-4, -4}, {0, 0}, {-4, 4}}},
    {0, true, {{-h, -4}, {h, -4}, {h, 4}, {-h, 4}, {-h, -4}}},
    {0, true, {{-h, -4}, {h, -4}, {h, 4}, {-h, 4}, {-h, -4}}, 1},
    {0, true, {{-h, -4}, {h, -4}, {h, 4}, {-h, 4}, {-h, -4}}, -1},
    {0,
     true,
     {{-h, -4},
      {h, -4},
      {h, -h},
      {4, -h},
      {4, h},
      {h, h},
      {h, 4},
      {-h, 4},
      {-h, h},
      {-4, h},
      {-4, -h},
      {-h, -h},
      {-h, -4}},
     1},
};
// The two round arrows follow the table: with its 12 entries they get the indices 12 and 13. The
// assertion keeps the public count in step when entries are added.
constexpr int circle = std::size(straightArrows), ring = circle + 1;
static_assert(ring + 1 == defaultArrowCount);

FPath straight(const Arrow& arrow) {
    // A turn of 1 or -1 only changes the sign of the sine. With 1, the point (4, 0) moves to about
    // (2.83, -2.83). Without a turn the coordinates are used exactly as in the table.
    const float c = std::cos(std::numbers::pi_v<float> / 4), s = arrow.turn * std::sin(std::numbers::pi_v<float> / 4);
    FPath path;
    path.closed = arrow.closed;
    for (const tagFPOINT p : arrow.points)
        path.add(arrow.turn ? tagFPOINT{c * p.x + s * p.y, c * p.y - s * p.x} : p, nodeLine);
    path.flags.back() = nodeEnd;
    return path;
}

FPath circleOf(float radius) {
    // The control points are a third of the quarter arc's length away from its ends, about 1.57
    // for radius 3.
    const float reach = std::numbers::pi_v<float> / 6 * radius;
    FPath path;
    path.closed = true;
    path.addCurve({0, -radius}, {reach, -radius}, {radius, -reach});
    path.addCurve({radius, 0}, {radius, reach}, {reach, radius});
    path.addCurve({0, radius}, {-reach, radius}, {-radius, reach});
    path.addCurve({-radius, 0}, {-radius, -reach}, {-reach, -radius});
    path.add({0, -radius}, nodeEnd);
    return path;
}

// Control points are moved like nodes. That is enough for shifting, scaling and mirroring, which
// turn a curve into the curve of the moved points.
template <typename Move>
void movePoints(tagFMEGAPPLINE& arrow, Move move) {
    for (const tagFMEGAPLINE& line : arrow)
        for (int i = 0; i < line.count; ++i)
            line.points[i] = move(line.points[i]);
}
} // namespace

tagFMEGAPPLINE* CreateDefaultArrows(int& index, float* inset) {
    if (inset) *inset = 0;
    // The count is itself out of range, so the next line returns null for this query.
    if (index == -1) index = defaultArrowCount;
    if (index < 0 || index >= defaultArrowCount) return nullptr;
    return exported([&] {
        const bool plain = index < circle;
        // The ring covers the distances 1.5 to 3 from the origin, so a line shortened by 2 ends
        // within its band and leaves the hole empty.
        if (inset) *inset = plain ? straightArrows[index].inset : index == ring ? 2 : 0;
        FPath paths[2];
        paths[0] = plain ? straight(straightArrows[index]) : circleOf(index == ring ? 1.5f : 3);
        if (index == ring) paths[1] = circleOf(3);
        auto outline = newOutline<tagFMEGAPPLINE>(index == ring ? 2 : 1);
        for (int i = 0; i < outline->count; ++i)
            copyLine(outline->lines[i], paths[i].line());
        return outline.release();
    });
}

tagFMEGAPPLINE* CreateArrowFromMEGAPPLINE(const tagMEGAPPLINE* outline) {
    if (!outline) return nullptr;
    return exported([&] {
        constexpr float size = 10;
        RECT box;
        GetMPPLineBoundRect(outline, &box, 0);
        // The difference of two 32-bit coordinates may not fit into 32 bits.
        const int64_t width = int64_t(box.right) - box.left, height = int64_t(box.bottom) - box.top;
        // The 1 avoids a division by zero if all points coincide. A box of 200 by 100 gets the
        // factor 0.05 and becomes 10 by 5.
        const float scale = size / float(std::max<int64_t>({width, height, 1}));
        // Works on a copy, so the caller's outline stays unchanged. Centring happens while the
        // coordinates are still integers, because float would lose digits of large ones.
        const OutlineHolder centered(CopyMegaPPLine(outline));
        for (const tagMEGAPLINE& line : *centered)
            for (POINT& point : std::span(line.points, size_t(line.count)))
                point = {LONG(point.x - box.left - width / 2), LONG(point.y - box.top - height / 2)};
        FOutlineHolder arrow(MegaPPLineToFMegaPPLine(centered.get()));
        movePoints(*arrow, [scale](tagFPOINT p) { return tagFPOINT{p.x * scale, p.y * scale}; });
        return arrow.release();
    });
}

void ModifyArrow(tagFMEGAPPLINE* arrow, tagFRECT rect) {
    if (!arrow) return;
    tagFRECT box;
    GetFMPPLineBoundRect(arrow, &box, 0);
    const float width = box.right - box.left, height = box.bottom - box.top;
    // Each axis has its own factor, so proportions may change. An outline without extent in one
    // direction can't be stretched; it is only moved to the left or top edge.
    const float sx = width == 0 ? 1 : (rect.right - rect.left) / width;
    const float sy = height == 0 ? 1 : (rect.bottom - rect.top) / height;
    movePoints(*arrow, [&](tagFPOINT p) {
        return tagFPOINT{rect.left + (p.x - box.left) * sx, rect.top + (p.y - box.top) * sy};
    });
}

void ModifyArrow(tagFMEGAPPLINE* arrow, ArrowOperation operation) {
    if (!arrow) return;
    tagFRECT box;
    GetFMPPLineBoundRect(arrow, &box, 0);
    // Measured once before any point moves. Mirroring about the centre keeps the bounds: in a box
    // from 0 to 6, x = 0 becomes 6.
    const float centerX = (box.left + box.right) / 2, centerY = (box.top + box.bottom) / 2;
    movePoints(*arrow, [&](tagFPOINT p) -> tagFPOINT {
        switch (operation) {
        case mirrorVertically: return {p.x, 2 * centerY - p.y};
        case mirrorHorizontally: return {2 * centerX - p.x, p.y};
        case centerOnLine: return {p.x, p.y - centerY};
        case centerOnTip: return {p.x - centerX, p.y};
        }
        return p;
    });
}
