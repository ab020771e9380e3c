// The sums behind two lines that should stand upright.
#pragma once

#include <array>
#include <optional>

#include "platform/base/types.h"

// Where the corners of the picture go when both lines are upright: top left, top right, bottom right, bottom left. Rows
// stay level, and in the middle of the picture nothing is stretched. The points are the ends of the left line and those
// of the right one. None: these lines can't be brought upright.
std::optional<std::array<POINT, 4>> UprightCorners(const std::array<POINT, 4>& guides, SIZE picture);
// Within the picture, the left one left of the other everywhere.
bool AreUsableGuides(const std::array<POINT, 4>& guides, SIZE picture);
// On the line through both points, at the first and the last row.
std::array<POINT, 2> GuideThroughPicture(POINT a, POINT b, SIZE picture);
