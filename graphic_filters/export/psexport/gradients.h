// Gradients that remain editable in Illustrator files: their definitions, and the operators that fill areas with them.
#pragma once

#include <string>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/geometry/point_lists.h"

bool haveSameColors(const GradientDefinition& one, const GradientDefinition& other);
// Pages refer to it as "Gradient" and its number.
std::string gradientDefinition(const GradientDefinition& gradient, size_t number);
// The lines in front of the operator that paints an area with this bounding box.
std::string gradientPlace(const GradientDefinition& gradient, size_t number, const RealBox& box);
