// What a drag of the mouse does with the selected objects, as a matrix. In document units.
#pragma once

#include <array>
#include <optional>

#include "drawing/document/object_records.h"
#include "drawing/geometry/matrix.h"
#include "drawing_tools/base/quadrilateral.h"

struct SelectionDrag {
    enum Kind {
        none,
        selectedObject, // these three are what was pressed, until the mouse has moved
        otherObject,
        page,
        rubberBand,
        move,
        scale, // by a handle of the frame, as the next two
        turn,
        skew,
        pivot,     // which objects turn about
        lineStart, // of a single line
        lineEnd,
        turnAround, // about the point that was pressed
        mirror,     // at a line from there
        distort,    // a corner
    };
    Kind kind = none;
    int handle = noHandle;
    RECT frame;                // of the selection
    POINT center;              // of turning
    std::array<POINT, 2> line; // the ends of a single one
    POINT start, current;
    bool isConstrained = false; // directions go in steps of 15 degrees

    // Nothing where the objects stay as they are. They do where they would be pressed flat, or stretched without end.
    std::optional<tagTRANSFORMMATRIX2D> matrix() const;
    Quadrilateral transformedFrame() const;
    bool hasAngle() const;
    double angle() const; // in degrees

    // Where a corner's handle goes so that the frame keeps its proportions: near the point, or with a coordinate given.
    POINT proportional(POINT point) const;
    POINT proportionalAtX(int x) const;
    POINT proportionalAtY(int y) const;

    POINT handlePoint() const { return GetHandlePoint(frameAround(frame), handle); }
    POINT fixedPoint() const; // of a drag that has one: the opposite handle, or the other end of the line

private:
    tagTRANSFORMMATRIX2D scaling() const;
    tagTRANSFORMMATRIX2D skewing() const;
    std::optional<tagTRANSFORMMATRIX2D> anyMatrix() const;
};
