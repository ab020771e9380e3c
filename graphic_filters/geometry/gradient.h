// Areas whose colours go over into each other, for targets that know only areas of one colour.
#pragma once

#include <functional>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/geometry/point_lists.h"
#include "platform/geometry/outline.h"

using ColorOf = std::function<COLORREF(const ColorValue&)>;
// From the start to the end. At least one; a single one when the stops leave no room for more.
std::vector<COLORREF> colorRamp(const Stops& stops, const ColorOf& colorOf);

// Bands to be painted in this order, one over the other, where the area's own outline is the clip. The first one covers
// the box.
using PaintBand = std::function<void(const Outline& band, COLORREF color)>;
void paintGradient(const GradientDefinition& gradient, const RealBox& box, const ColorOf& colorOf,
                   const PaintBand& paint);
