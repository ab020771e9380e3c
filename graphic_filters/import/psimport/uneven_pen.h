// Lines whose width depends on their direction, as in documents that scale x and y differently. They are drawn as
// areas.
#pragma once

#include "graphic_filters/import/psimport/paint_events.h"

// The difference between the greatest and the smallest width, for a line of width 1.
double unevennessOf(const Matrix& pen);
// The area that the line covers, to be filled by the winding rule. pen.area() mustn't be 0.
Outline areaOf(const StrokeEvent& line);
