// Interpolates between two outlines. They are first given the same number of points.
#pragma once

#include <array>

#include "drawing/geometry/path.h"

class OutlineBlend {
public:
    OutlineBlend(const tagMEGAPPLINE& start, const tagMEGAPPLINE& end);

    // 0 is the start, 1 the end. The result is valid until the next call; its points may be changed.
    tagMEGAPPLINE* at(float t);
    bool hasClosedLines() const; // both outlines have closed polylines

private:
    std::vector<Path> from, to, between;
    std::vector<tagMEGAPLINE> lines;
    tagMEGAPPLINE outline;
    bool closed = false;
};
