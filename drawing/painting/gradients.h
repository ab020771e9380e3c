// Draws gradients as bands of colour. The first stop is at the outer edge or the beginning.
#pragma once

#include "drawing/geometry/polygons.h"
#include "drawing/geometry/styles.h"

class IVnxColorTransform;

#pragma GCC visibility push(default)

struct GradientPaint {
    HDC dc;
    const tagVNXFILLSTYLEDATA& fill;
    RECT area;                  // in pixels
    IVnxColorTransform* colors; // may be null
    const MSPPOLY& polygons;    // the shape, which some bands follow
    const MSPPOLY* clip;        // bands are intersected with it; null: the device clips
    int mostBands;
    double narrowest = 1; // minimum width of a band in pixels
};

using PaintGradient = void (*)(const GradientPaint& paint);
void LinearFill(const GradientPaint& paint);
void RadialFill(const GradientPaint& paint);
void ConicFill(const GradientPaint& paint);
void CrossFill(const GradientPaint& paint);
void SquareFill(const GradientPaint& paint);
void RizoriFill(const GradientPaint& paint); // follows the shape's outline

#pragma GCC visibility pop
