// What a pen does on a device: its width there, and its dashes.
#pragma once

#include "platform/graphics/context.h"
#include "platform/graphics/stroke.h"

// In pixels; below 1.5 the pen draws lines of one pixel, whatever its caps and joins.
double penWidth(const DrawState& state);
constexpr bool isThin(double penWidth) { return penWidth < 1.5; }

StrokeStyle strokeStyle(const DrawState& state);

// Dashes and gaps in turn, in pixels, an even number; empty for a solid pen.
std::vector<double> penDashes(const DrawState& state);

// Whether gaps are painted in the background colour.
bool paintsGaps(const DrawState& state);
