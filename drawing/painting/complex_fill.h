// Gradients and pictures that land inside of a shape only.
#pragma once

#include <string>

#include "drawing/geometry/polygons.h"
#include "drawing/painting/styled_outline.h"

#pragma GCC visibility push(default)

// The polygons, if given, are the closed outline flattened. Leaves the pen that draws nothing selected.
void ComplexFill(const PaintDevice& device, const tagFMEGAPPLINE& outline, const MSPPOLY* polygons,
                 const tagFillStylePack& fill, const RECT* area);

// Clips what follows to the outline, up to "grestore". The curves stay curves.
std::string postScriptClip(const tagFMEGAPPLINE& outline);
bool SendPostScript(HDC dc, const std::string& text); // false: the device knows none

#pragma GCC visibility pop
