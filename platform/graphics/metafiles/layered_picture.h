// Copies and patterns as pictures that can be put on top of others, for those who know no raster operations.
#pragma once

#include "platform/graphics/ink.h"
#include "platform/graphics/metafiles/recorder.h"

struct LayeredPicture {
    Pixels pixels;         // 32 bits, top row first
    bool hasAlpha = false; // in the fourth byte; the colours aren't multiplied by it
    PicturePlace to;
};
std::optional<LayeredPicture> layeredPictureOf(const RecordedCopy& copy);

// One tile, 32 bits, top row first.
Pixels patternPixels(const BitmapObject& pattern, const PatternColors& colors);
