// Calculates the transformation of the selected objects during a drag, in document units.
#pragma once

#include <array>
#include <optional>

#include "drawing/document/object_records.h"
#include "drawing/geometry/matrix.h"
#include "drawing_tools/base/quadrilateral.h"

struct SelectionDrag {
    enum Kind {
        none,
        selectedObject, // these three are what was pressed, until the mouse moves
        otherObject,
        page,
        rubberBand,
        move,
        scale, // this and the next two are by a handle of the frame
        turn,
        skew,
        pivot,     // moves the centre of rotation
        lineStart, // an end of a single selected line
        lineEnd,
        turnAround, // about the point that was pressed
        mirror,     // at the line from the point that was pressed
        distort,    // moves a corner of the frame
    };
    Kind kind = none;
    int handle = noHandle;
    RECT frame;                // frame of the selection
    POINT center;              // centre of rotation
    std::array<POINT, 2> line; // the ends of a single selected line
    POINT start, current;
    bool isConstrained = false; // the angle is a multiple of 15 degrees

    // Nothing if the objects don't change. That includes transformations that would make them flat or infinitely large.
    std::optional<tagTRANSFORMMATRIX2D> matrix() const;
    Quadrilateral transformedFrame() const;
    bool hasAngle() const;
    double angle() const; // in degrees

    // The position of the dragged corner that keeps the proportions of the frame: the nearest one to the point, or the
    // one with the given coordinate.
    POINT proportional(POINT point) const;
    POINT proportionalAtX(int x) const;
    POINT proportionalAtY(int y) const;

    POINT handlePoint() const { return GetHandlePoint(frameAround(frame), handle); }
    // The point that stays during the drag: the opposite handle, or the other end of the line.
    POINT fixedPoint() const;

private:
    tagTRANSFORMMATRIX2D scaling() const;
    tagTRANSFORMMATRIX2D skewing() const;
    std::optional<tagTRANSFORMMATRIX2D> anyMatrix() const;
};
