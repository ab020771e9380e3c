// Boxes, ellipses, arcs and letters as curves.
#pragma once

#include "platform/graphics/letter_run.h"
#include "platform/graphics/metafiles/outline_recorder.h"

struct DrawnBox {
    double left = 0, top = 0, right = 0, bottom = 0;
    DrawnPoint center() const { return {(left + right) / 2, (top + bottom) / 2}; }
};

DrawnContour boxOutline(const DrawnBox& box);
DrawnContour roundOutline(const DrawnBox& box, double cornerWidth, double cornerHeight); // of the whole ellipse
// Counter-clockwise from the ray through the first point to that through the last; equal rays make the whole ellipse.
DrawnContour arcOutline(const DrawnBox& box, DrawnPoint first, DrawnPoint last);
void addLetters(DrawnOutline& outline, const TextLine& line, DevicePoint start);
