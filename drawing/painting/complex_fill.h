// Gradients and pictures that are clipped to a shape.
#pragma once

#include <string>

#include "drawing/geometry/polygons.h"
#include "drawing/painting/styled_outline.h"

#pragma GCC visibility push(default)

// Afterwards the null pen is selected.
void ComplexFill(const PaintDevice& device, const tagFMEGAPPLINE& outline, const tagFillStylePack& fill,
                 const RECT* area);

// Returns PostScript that clips everything up to "grestore" to the outline. Curves aren't flattened.
std::string postScriptClip(const tagFMEGAPPLINE& outline);
bool SendPostScript(HDC dc, const std::string& text); // false: not a PostScript device

#pragma GCC visibility pop
