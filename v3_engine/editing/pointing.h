// Functions that editors share for the pointer and for the objects that they have drawn.
#pragma once

#include "v3_engine/editing/editor.h"

// The position of the pointer after snapping to guide lines, the grid, or round values on the rulers. With Ctrl its
// direction from `around` is limited to multiples of 15 degrees.
POINT aimedPoint(const CV3DocData& document, const V3EditView& view, const V3Mouse& mouse,
                 std::optional<POINT> around = std::nullopt);
// Tolerances in pixels, horizontally and vertically.
constexpr int handReach = 3;    // smaller movements of the mouse don't count as a drag
constexpr int closingReach = 5; // for the ends of a line that are joined
bool isNearPixel(POINT a, POINT b, int reach = handReach);
bool isNearPixel(const CV3Mapper& mapper, POINT a, POINT b, int reach); // the points are in document units

// Shows the position of a point in the status line, and its distance and angle from another point.
void showPointing(const CV3DocData& document, const V3EditView& view, POINT at, POINT from);
void hidePointing(const CV3DocData& document, const V3EditView& view);

CV3Bounds seenBounds(const CV3Object& object); // including those of all groups and blends that contain the object

// Changes one object, as an undo step.
void changeObject(CV3DocData& document, const CV3Place& place, const std::function<void()>& change);

// True if the current layer is visible and not locked.
bool canDraw(const CV3DocData& document, const CV3PageNode& page);
// Inserts the object on top of the current layer, with a thin outline. Call it within an undo step.
CV3Place insertDrawn(CV3DocData& document, const V3EditView& view, std::shared_ptr<CV3Object> object);
