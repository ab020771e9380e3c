// Gradients along an axis and through circles as areas of one colour each; mesh_shading.h has the others.
#pragma once

#include <functional>

#include "graphic_filters/import/psimport/event_line.h"

// Later areas cover earlier ones. All places are the gradient's own; what lies outside of "seen" may be missing.
using FillArea = std::function<void(const Outline& area, const ColorValue& color)>;
void shadeAreas(const Value& shading, const RealBox& seen, const FillArea& fill);
