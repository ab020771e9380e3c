// Pens that aren't as wide in all directions, as documents have them whose units aren't: what they cover is an area.
#pragma once

#include "graphic_filters/import/psimport/paint_events.h"

// How much wider than in others such a pen gets in one direction, for each unit of its width.
double unevennessOf(const Matrix& pen);
// To be filled by the winding rule. The pen's own space needs an area.
Outline areaOf(const StrokeEvent& line);
