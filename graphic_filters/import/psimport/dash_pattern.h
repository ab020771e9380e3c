// Dashes that begin somewhere in their pattern.
#pragma once

#include "graphic_filters/import/psimport/paint_events.h"

// Lines and gaps in turn, as they follow from the offset on. Nothing for a line without gaps.
std::vector<double> dashesFrom(std::vector<double> lengths, double offset);
bool beginsInGap(const std::vector<double>& lengths, double offset);
Path cutIntoDashes(const StrokeEvent& line);
