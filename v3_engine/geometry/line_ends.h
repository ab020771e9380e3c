// The shapes at the ends of lines: dots, bars and arrowheads.
#pragma once

#include <cstdint>
#include <vector>

// In the direction of the line outwards, and perpendicular to it.
struct EndPoint {
    double out, aside;
};
struct LineEnd { // all lengths are multiples of lineEndSize()
    int32_t code;
    double inset; // the line is shortened by this
    std::vector<EndPoint> outline;
    double circle = 0; // radius of a circle around the first point, which is drawn instead of the outline
};
const LineEnd* findLineEnd(int32_t code); // null: the line ends without a shape
double lineEndSize(int32_t penWidth);     // in document units
