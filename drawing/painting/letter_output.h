// Draws lines of text as letters on paper and in metafiles, so that the text can be searched and copied there.
#pragma once

#include "drawing/geometry/outline.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

struct LetterPlace {
    tagFPOINT start, along, down; // those of the LetterLine, in pixels
};
// False: the device can't show them as letters; the caller draws their outlines.
bool drawLetters(const PaintDevice& device, const LetterLine& line, const LetterPlace& place,
                 const tagFillStylePack& fill);
