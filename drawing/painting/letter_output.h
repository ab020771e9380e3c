// Lines of letters on devices that keep them as such: paper and metafiles, where texts can be found and copied.
#pragma once

#include "drawing/geometry/outline.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

struct LetterPlace {
    tagFPOINT start, along, down; // those of the line, in pixels
};
// False: the device shows them as outlines, which the caller then draws.
bool drawLetters(const PaintDevice& device, const LetterLine& line, const LetterPlace& place,
                 const tagFillStylePack& fill);
