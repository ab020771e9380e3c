// The width and dashes of a pen on a device.
#pragma once

#include "platform/graphics/context.h"
#include "platform/graphics/stroke.h"

// In pixels. Below 1.5, the pen draws lines of one pixel and ignores its caps and joins.
double penWidth(const DrawState& state);
constexpr bool isThin(double penWidth) { return penWidth < 1.5; }

StrokeStyle strokeStyle(const DrawState& state);

// Lengths of dashes and gaps in turn, in pixels; an even number. Empty for solid pens.
std::vector<double> penDashes(const DrawState& state);

// Whether gaps between dashes are filled with the background colour.
bool paintsGaps(const DrawState& state);
