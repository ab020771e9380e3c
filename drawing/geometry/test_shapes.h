// Small shapes for tests.
#pragma once

#include <initializer_list>
#include <vector>

#include "drawing/geometry/path.h"

// A polyline through the points. If closed, the first point is repeated at the end.
inline Path polyline(std::initializer_list<POINT> points, bool closed = false) {
    Path path;
    for (POINT point : points)
        path.add(point, nodeLine);
    if (closed) path.add(*points.begin(), nodeLine);
    path.flags.back() = nodeEnd;
    path.closed = closed;
    return path;
}

inline Path box(int left, int top, int right, int bottom) {
    return polyline({{left, top}, {right, top}, {right, bottom}, {left, bottom}}, true);
}

inline OutlineHolder outlineOf(std::vector<Path> paths) { return toOutline(paths); }
