// A Path owns a single polyline and can be extended. Finished paths are converted into an outline for callers.
#pragma once

#include <algorithm>
#include <new>
#include <span>
#include <vector>

#include "drawing/geometry/outline.h"

template <typename Line>
struct BasicPath {
    using Point = typename Line::Point;
    std::vector<Point> points;
    std::vector<int32_t> flags;
    bool closed = false;

    BasicPath() = default;
    explicit BasicPath(const Line& line)
        : points(line.points, line.points + line.count)
        , flags(line.flags, line.flags + line.count)
        , closed(line.closed != 0) {}

    void reserve(size_t count) {
        points.reserve(count);
        flags.reserve(count);
    }
    void add(Point point, int32_t flag) {
        points.push_back(point);
        flags.push_back(flag);
    }
    void addCurve(Point start, Point control1, Point control2) {
        add(start, nodeCurve);
        add(control1, nodeControl1);
        add(control2, nodeControl2);
    }
    // Refers to the arrays of this path; valid until the path is changed.
    Line line() const {
        return {const_cast<Point*>(points.data()), const_cast<int32_t*>(flags.data()), int32_t(points.size()), closed};
    }
};
using Path = BasicPath<tagMEGAPLINE>;
using FPath = BasicPath<tagFMEGAPLINE>;

// How many points to advance from the start of a segment to its end: 1 for a line, 3 for a curve; 0 if no segment
// starts here.
template <typename Line>
int segmentLength(const Line& line, int start) {
    const int32_t flag = start < line.count ? line.flags[start] : int32_t(nodeEnd);
    const int points = flag == nodeLine ? 1 : flag == nodeCurve ? 3 : 0;
    return start + points < line.count ? points : 0;
}

// Allocates arrays for that many points. Previous arrays aren't freed.
template <typename Line>
void allocatePoints(Line& line, int32_t count) {
    line = {};
    line.points = new typename Line::Point[size_t(count)];
    line.flags = new (std::nothrow) int32_t[size_t(count)];
    if (!line.flags) {
        delete[] std::exchange(line.points, nullptr);
        throw std::bad_alloc();
    }
    line.count = count;
}

template <typename Set>
std::unique_ptr<Set, OutlineDeleter> newOutline(int32_t lineCount) {
    std::unique_ptr<Set, OutlineDeleter> outline(new Set);
    if (lineCount > 0) outline->lines = new typename Set::Line[size_t(lineCount)];
    outline->count = lineCount;
    return outline;
}

template <typename Line>
void copyLine(Line& to, const Line& from) {
    allocatePoints(to, from.count);
    std::copy_n(from.points, from.count, to.points);
    std::copy_n(from.flags, from.count, to.flags);
    to.closed = from.closed;
}

inline OutlineHolder toOutline(std::span<const Path> paths) {
    auto outline = newOutline<tagMEGAPPLINE>(int32_t(paths.size()));
    for (size_t i = 0; i < paths.size(); ++i)
        copyLine(outline->lines[i], paths[i].line());
    return outline;
}
inline OutlineHolder toOutline(const Path& path) { return toOutline(std::span(&path, 1)); }
