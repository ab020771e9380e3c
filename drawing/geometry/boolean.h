// Union, difference and intersection of shapes. A shape may contain holes, islands in holes, and open lines.
#pragma once

#include <vector>

#include "drawing/geometry/outline_pair.h"

#pragma GCC visibility push(default)

class MEGAPPLINE_Operator {
public:
    // Unites or intersects all shapes of the first list, or subtracts all shapes of the second list from the first
    // shape of the first list. Returns null if the result is empty or a list is too short.
    tagMEGAPPLINE* CreateOutput(tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second, int secondCount,
                                MPLOP_OP operation) const;
};

// The same for two shapes, each of which may be null. Returns a new outline or null. Open lines are clipped to the
// area of the other shape, which excludes its holes, removed by subtraction, and kept in a union.
tagMEGAPPLINE* MegaPPLineBoolean(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, MPLOP_OP operation);

// A closed polyline with its bounds, for fast rejection.
struct Ring : Path {
    explicit Ring(Path path);
    RECT box;
};

// A connected area. Islands in its holes are separate regions.
struct Region {
    Ring outer;
    std::vector<Ring> holes;
};

struct Shape {
    std::vector<Region> regions;
    std::vector<Path> openLines;
};

// Interprets an outline by the even-odd rule: where closed polylines overlap, their common area is outside.
Shape StructureMegaPPLine(const tagMEGAPPLINE& outline);

#pragma GCC visibility pop
