// Shapes united, subtracted and intersected. A shape may have holes, islands in them and open lines.
#pragma once

#include <vector>

#include "drawing/geometry/outline_pair.h"

#pragma GCC visibility push(default)

class MEGAPPLINE_Operator {
public:
    // Unites or intersects all shapes of the first list, or subtracts all of the second from the first shape of the
    // first. Null when nothing is left, or for a list that is too short.
    tagMEGAPPLINE* CreateOutput(tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second, int secondCount,
                                MPLOP_OP operation) const;
};

// The same for two shapes, each of which may be null. The caller gets a new outline or null. Open lines are clipped to
// the other shape's outer boundaries, dropped when something is subtracted from them, and kept in a union.
tagMEGAPPLINE* MegaPPLineBoolean(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, MPLOP_OP operation);

// A closed polyline with its box, which rules out most pairs at once.
struct Ring : Path {
    explicit Ring(Path path);
    RECT box;
};

// One connected area. Islands in its holes are regions of their own.
struct Region {
    Ring outer;
    std::vector<Ring> holes;
};

struct Shape {
    std::vector<Region> regions;
    std::vector<Path> openLines;
};

// Reads an outline by the even-odd rule; where closed polylines cross, their common part is outside.
Shape StructureMegaPPLine(const tagMEGAPPLINE& outline);

#pragma GCC visibility pop
