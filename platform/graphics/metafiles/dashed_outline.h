// Lines cut into their dashes, for those who have no pens for them.
#pragma once

#include <span>

#include "platform/geometry/outline.h"

#pragma GCC visibility push(default)

// Lengths of dashes and gaps in turn, which begin so far from the start of each line. Curves stay curves, and dashes
// without a length become dots. Lines with far too many dashes stay whole.
Outline dashedOutline(const Outline& lines, std::span<const double> lengths, double offset = 0);

#pragma GCC visibility pop
