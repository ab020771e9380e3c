// Dashed lines.
#pragma once

#include "graphic_filters/import/psimport/paint_events.h"

// The lengths of dashes and gaps in turn; empty for a solid line.
std::vector<double> dashesOf(const StrokeEvent& line);
// True if the line doesn't begin at the start of a dash. Pens can't do that, so such lines must be cut into dashes.
bool beginsWithin(const StrokeEvent& line, const std::vector<double>& dashes);
Outline cutIntoDashes(const StrokeEvent& line);
