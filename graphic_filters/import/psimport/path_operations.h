// Paths as operations.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// What an area or a clip is gathered from: each figure begins anew.
void performArea(OperationDevice& device, const Outline& path, const Matrix& matrix);
// Each figure is a line of its own.
void performLines(OperationDevice& device, const Outline& path, const Matrix& matrix);
// All figures together, which are open and don't touch: dashes.
void performOneLine(OperationDevice& device, const Outline& path, const Matrix& matrix);
