// Flattened paths: places along them, glyphs on them, and polygons made alike for blending.
// Closed ones repeat their first point at the end. Lengths and hits are the drawing library's (hit_testing.h).
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "v3_engine/geometry/points.h"

struct PathPlace {
    POINT point;
    double angle = 0; // degrees from +x towards -y
};

// The place at a distance along the path, whose whole length the caller knows; outside it the path goes straight on.
PathPlace pointAtLength(std::span<const POINT> points, double total, double wanted);

// How text styles name it.
enum class PathAlignment : uint32_t { left = 0x1000, right = 0x2000, justified = 0x4000, centered = 0x8000 };

// For each glyph its middle on the path. Nothing for an alignment that isn't one of the four.
std::vector<PathPlace> placeGlyphsOnPath(std::span<const POINT> points, std::span<const int> widths,
                                         PathAlignment alignment);

// Moves one end back by the vector, and drops the points that it passes: room for an arrow.
enum class PathEnd { start, end };
std::vector<POINT> shortened(std::span<const POINT> points, POINT vector, PathEnd end);

// The mean of the points, a repeated first one not counted.
POINT polygonCentroid(std::span<const POINT> points);

// Whether the points span more than a horizontal or vertical line.
bool hasArea(std::span<const POINT> points);

// Whether a point is inside; unlike the drawing library's, the polygon may repeat its first point.
bool isPointInPath(std::span<const POINT> points, POINT point);

// 1 or -1 by the turn at the topmost point, 0 for a line.
int polygonOrientation(std::span<const POINT> points);
// Starts the closed polygon at its topmost point.
void rotateToTopPoint(std::span<POINT> points);
// The same line with this many points, at least as many as it has.
std::vector<POINT> resampled(std::span<const POINT> points, size_t wanted);
