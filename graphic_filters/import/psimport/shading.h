// Converts gradients along an axis and between circles to areas of one colour each. For others see mesh_shading.h.
#pragma once

#include <functional>

#include "graphic_filters/import/psimport/event_line.h"

// Called for each area; later areas cover earlier ones. All coordinates are the gradient's own. Parts outside of `seen`
// may be left out.
using FillArea = std::function<void(const Outline& area, const ColorValue& color)>;
void shadeAreas(const Value& shading, const RealBox& seen, const FillArea& fill);
