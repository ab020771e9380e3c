// Snapping of points to guidelines, the grid and the pixels of a view.
#include <cmath>

#include "common/drawing/mapper.h"
#include "drawing/document/document.h"
#include "drawing/geometry/bezier.h"
#include "platform/base/numbers.h"

namespace {
constexpr int notSnapped = IVnxDocument::notSnapped;

// Both pages are tried in any case: toMaster is computed first, and the call for the page itself
// stands left of the ||. Both write to the same out and distances. For page 0 the second attempt
// is left out, as it would repeat the first.
bool snapToGuidelines(const tagVNXDOCSETTINGS& settings, const CKWDoc& data, IVnxMapper* mapper, int page, POINT point,
                      POINT* out, POINT* distances) {
    using Settings = tagVNXDOCSETTINGS;
    auto snap = [&](int number, uint32_t flags) {
        return (settings.flags & flags) == flags &&
               pageOf(data.GetPage(number))->SnapPointToGuidelines(mapper, point, out, distances, settings.snapRange);
    };
    const bool toMaster = snap(0, Settings::masterGuidelinesVisible | Settings::masterGuidelinesSnap);
    return (page != 0 && snap(page, Settings::guidelinesVisible | Settings::guidelinesSnap)) || toMaster;
}

// A value in the middle between two lines snaps to the one farther from the origin.
int nearestLine(int value, int origin, int step) {
    // With origin 0 and step 10000, 15000 gives 20000 and -15000 gives -20000. The subtraction is
    // done in double, so it can't overflow.
    return cut(origin + std::round((double(value) - origin) / step) * step);
}

bool snapToGrid(const tagVNXGRIDSETTINGS& grid, IVnxMapper* mapper, POINT point, POINT* out, POINT* distances) {
    constexpr uint32_t needed = tagVNXGRIDSETTINGS::visible | tagVNXGRIDSETTINGS::snap;
    POINT origin;
    // Both flags are needed. The default, dots | snap, lacks visible, so a grid with default
    // settings attracts nothing.
    if ((grid.flags & needed) != needed || FAILED(mapper->GetRoundingOrigin(&origin))) return false;
    auto snap = [&](LONG POINT::*axis, int step) {
        // An axis held by a guideline keeps it. A free axis takes the nearest grid line however
        // far away it is, which leaves nothing to round to pixels afterwards.
        if (distances->*axis != notSnapped) return;
        out->*axis = nearestLine(point.*axis, origin.*axis, step);
        distances->*axis = cut(double(out->*axis) - point.*axis);
    };
    snap(&POINT::x, grid.stepX);
    snap(&POINT::y, grid.stepY);
    return true;
}

double squareDistance(POINT a, POINT b) {
    const double dx = double(a.x) - b.x, dy = double(a.y) - b.y;
    return dx * dx + dy * dy;
}
} // namespace

HRESULT XVnxDocument::PauseSnapping(uint32_t flags, bool pause) {
    // Pauses are counted, so two pauses of a kind need two resumptions. Bit i belongs to
    // snapPauses[i], and SnapPoint turns a count above zero back into that bit.
    for (size_t i = 0; i < snapPauses.size(); ++i)
        if (flags & (1u << i)) snapPauses[i] += pause ? 1 : -1;
    return S_OK;
}

HRESULT XVnxDocument::SnapPoint(const SnapRules& rules, const POINT* in, POINT* out, POINT* distances) {
    auto [mapper, page, flags] = rules;
    for (size_t i = 0; i < snapPauses.size(); ++i)
        if (snapPauses[i] > 0) flags |= 1u << i;
    if (!document.data()) return E_UNEXPECTED;
    if (!in || !out || !mapper) return E_INVALIDARG;
    // Copied before out is written, so in and out may be the same point. An unknown page fails
    // only after out has received the point.
    const POINT point = *in;
    *out = point;
    if (!document.data()->GetPage(page)) return E_INVALIDARG;

    // Carries from step to step which axis is already taken: guidelines come before the grid, and
    // the grid before pixels.
    POINT best = {notSnapped, notSnapped};
    bool snapped = false;
    if (!(flags & notToGuidelines))
        snapped = snapToGuidelines(document.settings, *document.data(), mapper, page, point, out, &best);
    if (!(flags & notToGrid)) snapped |= snapToGrid(document.settings.grid, mapper, point, out, &best);
    if (!(flags & notToPixels)) {
        const bool roundX = best.x == notSnapped, roundY = best.y == notSnapped;
        snapped |= (roundX || roundY) && mapper->RoundPoint(&point, out, &best, roundX, roundY) == S_OK;
    }
    if (distances) *distances = best;
    return snapped ? S_OK : S_FALSE;
}

HRESULT XVnxDocument::SnapPointOnLine(const SnapRules& rules, const POINT (&line)[2], const POINT* in, POINT* out,
                                      POINT* offset) {
    if (!in || !out) return E_INVALIDARG;
    // Copies, since out may point to the same place as in or an end of the line.
    const POINT given = *in, lineStart = line[0], lineEnd = line[1];
    POINT foot;
    ToLine(lineStart, lineEnd, given, foot);
    POINT snapped, distances;
    const HRESULT result =
        SnapPoint({rules.mapper, rules.page, rules.flags | notToPixels}, &foot, &snapped, &distances);
    if (FAILED(result)) return result;

    if (lineStart.y == lineEnd.y) {
        *out = {snapped.x, lineStart.y};
    } else if (lineStart.x == lineEnd.x) {
        *out = {lineStart.x, snapped.y};
    } else {
        // Neither zero nor infinite, because horizontal and vertical lines were handled above.
        const double slope = (double(lineEnd.y) - lineStart.y) / (double(lineEnd.x) - lineStart.x);
        // Each candidate keeps one snapped coordinate and follows the line for the other. With
        // slope 0.5, foot (100, 50) and snapped (110, 60), atX is (110, 55) and atY is (120, 60).
        // Their square distances are 125 and 500, so atX wins; it also wins a tie.
        const POINT atX = {snapped.x, cut(foot.y + std::trunc(slope * (double(snapped.x) - foot.x)))};
        const POINT atY = {cut(foot.x + std::trunc((double(snapped.y) - foot.y) / slope)), snapped.y};
        const bool byX = distances.x != notSnapped, byY = distances.y != notSnapped;
        if (byX || byY)
            *out = !byX || (byY && squareDistance(atY, foot) < squareDistance(atX, foot)) ? atY : atX;
        else if (rules.flags & notToPixels)
            *out = foot;
        else
            SnapPoint({rules.mapper, rules.page, notToGuidelines | notToGrid}, &foot, out, nullptr);
    }
    // Measured from the given point, not from its foot on the line.
    if (offset) *offset = {out->x - given.x, out->y - given.y};
    return S_OK;
}
