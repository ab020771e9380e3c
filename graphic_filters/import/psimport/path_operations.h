// Performs paths as operations.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// Performs the subpaths of an area or a clip, each as a new region. To be called within a figure or protection region.
void performArea(OperationDevice& device, const Outline& path, const Matrix& matrix);
// Performs each subpath as a line of its own.
void performLines(OperationDevice& device, const Outline& path, const Matrix& matrix);
// Performs all subpaths as one line. For dashes, which are open and don't touch each other.
void performOneLine(OperationDevice& device, const Outline& path, const Matrix& matrix);
