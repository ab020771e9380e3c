// Calculates the perspective correction for two lines that should be vertical.
#pragma once

#include <array>
#include <optional>

#include "platform/base/types.h"

// Returns where the corners of the picture are moved to make both lines vertical: top left, top right, bottom right,
// bottom left. Rows stay horizontal, and the middle row isn't changed. `guides` holds the ends of the left line, then
// those of the right one. Returns nothing if these lines can't be corrected.
std::optional<std::array<POINT, 4>> UprightCorners(const std::array<POINT, 4>& guides, SIZE picture);
// Whether the ends lie within the picture, the lines don't cross there, and UprightCorners() can correct them.
bool AreUsableGuides(const std::array<POINT, 4>& guides, SIZE picture);
// Returns where the line through both points crosses the first and the last row.
std::array<POINT, 2> GuideThroughPicture(POINT a, POINT b, SIZE picture);
