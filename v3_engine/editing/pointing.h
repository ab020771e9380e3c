// What all who draw or drag do with the pointer, and with the objects that they have drawn.
#pragma once

#include "v3_engine/editing/editor.h"

// Where the pointer leads: guides, the grid and round numbers on the rulers attract it. With Ctrl it keeps to steps of
// 15 degrees around the point that is given.
POINT aimedPoint(const CV3DocData& document, const V3EditView& view, const V3Mouse& mouse,
                 std::optional<POINT> around = std::nullopt);
// Within so many pixels, across and down.
constexpr int handReach = 3;    // nobody holds a mouse more still
constexpr int closingReach = 5; // where one end of a line comes to lie on the other
bool isNearPixel(POINT a, POINT b, int reach = handReach);
bool isNearPixel(const CV3Mapper& mapper, POINT a, POINT b, int reach); // of document points

// The status line tells of a point, and how it lies from another.
void showPointing(const CV3DocData& document, const V3EditView& view, POINT at, POINT from);
void hidePointing(const CV3DocData& document, const V3EditView& view);

CV3Bounds seenBounds(const CV3Object& object); // with those of the groups and blends of which it is a part

// An undo step that changes one object, by hand.
void changeObject(CV3DocData& document, const CV3Place& place, const std::function<void()>& change);

// Somebody can see and change what is drawn on the current layer.
bool canDraw(const CV3DocData& document, const CV3PageNode& page);
// On top of the current layer, with a thin outline. Part of the undo step that is open.
CV3Place insertDrawn(CV3DocData& document, const V3EditView& view, std::shared_ptr<CV3Object> object);
