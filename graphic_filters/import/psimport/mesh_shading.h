// Gradients over triangles and bent patches: the shading types 4 to 7.
#pragma once

#include "graphic_filters/import/psimport/shading.h"

void shadeMesh(const Value& shading, const FillArea& fill);
