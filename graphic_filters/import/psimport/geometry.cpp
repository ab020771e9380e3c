/*
 * Recognizes paths that form a single rectangle with level sides, checking the kinds of steps
 * before the corners.
 */
#include "graphic_filters/import/psimport/geometry.h"

bool Path::isRectangle() const {
    size_t lines = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        const bool fits = i == 0 ? steps[i] == Move : steps[i] == Line || (steps[i] == Close && i + 1 == steps.size());
        if (!fits) return false;
        lines += steps[i] == Line;
    }
    // A fourth line must lead back to the start. Passing this check means that the four points
    // read below exist.
    if (lines != 3 && !(lines == 4 && points[4] == points[0])) return false;
    for (size_t i = 0; i < 4; ++i) {
        const RealPoint &from = points[i], &to = points[(i + 1) % 4], &next = points[(i + 2) % 4];
        const bool isLevel = from.y == to.y && to.x == next.x, isUpright = from.x == to.x && to.y == next.y;
        if (!isLevel && !isUpright) return false;
    }
    return true;
}
