// Gradients that stay such in Illustrator files: definitions, and how areas are filled with them.
#pragma once

#include <string>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/geometry/point_lists.h"

bool haveSameColors(const GradientDefinition& one, const GradientDefinition& other);
// The page calls it "Gradient" and its number.
std::string gradientDefinition(const GradientDefinition& gradient, size_t number);
// The lines in front of the operator that paints the area in this box.
std::string gradientPlace(const GradientDefinition& gradient, size_t number, const RealBox& box);
