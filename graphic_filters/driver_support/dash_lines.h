// Dashed lines as one line for each dash, for targets that know no dashes of any length.
#pragma once

#include <functional>

#include "graphic_filters/driver_support/outline.h"

// Lengths of dashes and gaps in turn. Curves become short straight pieces.
void splitIntoDashes(const Outline& outline, const std::vector<double>& lengths,
                     const std::function<void(Points&&)>& dash);
