// Paths as operations.
#pragma once

#include "graphic_filters/import/psimport/geometry.h"

// What an area or a clip is gathered from: each figure begins anew.
void performArea(OperationDevice& device, const Path& path, const Affine& matrix);
// Each figure is a line of its own.
void performLines(OperationDevice& device, const Path& path, const Affine& matrix);
// All figures together, which are open and don't touch: dashes.
void performOneLine(OperationDevice& device, const Path& path, const Affine& matrix);
