// Cuts lines into dashes, for devices and formats without dashed pens.
#pragma once

#include <span>

#include "platform/geometry/outline.h"

#pragma GCC visibility push(default)

// `lengths` are those of dashes and gaps in turn; each contour begins at `offset` in this pattern. Curves stay curves,
// and dashes of length 0 become dots. Lines with far too many dashes stay solid.
Outline dashedOutline(const Outline& lines, std::span<const double> lengths, double offset = 0);

#pragma GCC visibility pop
