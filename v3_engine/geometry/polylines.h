// Functions for flattened paths: positions along them, glyphs on them, and matching polygons for blends. Closed paths
// repeat their first point at the end. Lengths and hit tests are in the drawing library (hit_testing.h).
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "v3_engine/geometry/points.h"

struct PathPlace {
    POINT point;
    double angle = 0; // degrees from +x towards -y
};

// The position at a distance along the path, whose total length must be given. Beyond its ends the path continues
// straight.
PathPlace pointAtLength(std::span<const POINT> points, double total, double wanted);

// The values are those of text styles.
enum class PathAlignment : uint32_t { left = 0x1000, right = 0x2000, justified = 0x4000, centered = 0x8000 };

// Returns the position of the centre of each glyph. Empty for an invalid alignment.
std::vector<PathPlace> placeGlyphsOnPath(std::span<const POINT> points, std::span<const int> widths,
                                         PathAlignment alignment);

// Moves one end back by the vector, and removes the points that it passes, to make room for an arrow.
enum class PathEnd { start, end };
std::vector<POINT> shortened(std::span<const POINT> points, POINT vector, PathEnd end);

// The mean of the points; a repeated first point isn't counted.
POINT polygonCentroid(std::span<const POINT> points);

// Whether the points span more than a horizontal or vertical line.
bool hasArea(std::span<const POINT> points);

// Whether a point is inside; unlike the drawing library's, the polygon may repeat its first point.
bool isPointInPath(std::span<const POINT> points, POINT point);

// 1 or -1, by the direction in which the polygon turns at its topmost point; 0 for a line.
int polygonOrientation(std::span<const POINT> points);
// Changes the order of a closed polygon's points so that it starts at the topmost one.
void rotateToTopPoint(std::span<POINT> points);
// Adds points to the line until it has the wanted number. A line that has as many or more stays the same.
std::vector<POINT> resampled(std::span<const POINT> points, size_t wanted);
