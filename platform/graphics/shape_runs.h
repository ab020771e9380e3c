// The pixels of a shape, each for the brush, the pen, or the gaps between the pen's dashes.
#pragma once

#include "platform/graphics/context.h"

struct ShapeRuns {
    Runs inside, outline, gaps;
    bool eachOnce = true; // see Figure

    RECT box() const;
    // For modes that read what was there: no pixel is left to two of them, or twice to one.
    void separate();
};

// Only what may lie in the visible box.
ShapeRuns runsOf(const DrawState& state, const Figure& figure, Paint parts, const RECT& visible);
ShapeRuns runsOf(const DrawState& state, const RoundBox& shape, Paint parts, const RECT& visible);
