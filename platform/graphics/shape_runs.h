// The pixels of a shape, divided into those of the brush, of the pen, and of the gaps between the pen's dashes.
#pragma once

#include "platform/graphics/context.h"

struct ShapeRuns {
    Runs inside, outline, gaps;
    bool eachOnce = true; // see Figure

    RECT box() const;
    // For raster modes that depend on the background: ensures that each pixel belongs to only one of the three and is
    // drawn once.
    void separate();
};

// Calculates only what may lie in the visible box.
ShapeRuns runsOf(const DrawState& state, const Figure& figure, Paint parts, const RECT& visible);
ShapeRuns runsOf(const DrawState& state, const RoundBox& shape, Paint parts, const RECT& visible);
