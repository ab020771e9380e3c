// Draws gradients as areas of one colour each, for targets that don't support gradients.
#pragma once

#include <functional>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/geometry/point_lists.h"
#include "platform/geometry/outline.h"

using ColorOf = std::function<COLORREF(const ColorValue&)>;
// The colours from the start to the end of the gradient, at least one.
std::vector<COLORREF> colorRamp(const Stops& stops, const ColorOf& colorOf);

// Called for each band in painting order: later bands cover earlier ones, and the first one covers the whole box. The
// caller has to clip them to the outline of the area.
using PaintBand = std::function<void(const Outline& band, COLORREF color)>;
void paintGradient(const GradientDefinition& gradient, const RealBox& box, const ColorOf& colorOf,
                   const PaintBand& paint);
