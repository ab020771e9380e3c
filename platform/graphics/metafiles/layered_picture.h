// Converts copies and patterns with raster operations to pictures with transparency, for formats that only support
// those.
#pragma once

#include "platform/graphics/ink.h"
#include "platform/graphics/metafiles/recorder.h"

struct LayeredPicture {
    Pixels pixels;         // 32 bits, top row first
    bool hasAlpha = false; // in the fourth byte; not premultiplied
    PicturePlace to;
};
std::optional<LayeredPicture> layeredPictureOf(const RecordedCopy& copy);

// One tile of the pattern, 32 bits, top row first.
Pixels patternPixels(const BitmapObject& pattern, const PatternColors& colors);
