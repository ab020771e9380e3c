// The dashes of lines.
#pragma once

#include "graphic_filters/import/psimport/paint_events.h"

// Lines and gaps in turn. Nothing for a line without gaps.
std::vector<double> dashesOf(const StrokeEvent& line);
// Pens begin with their first dash: lines that don't are cut.
bool beginsWithin(const StrokeEvent& line, const std::vector<double>& dashes);
Outline cutIntoDashes(const StrokeEvent& line);
