// Draws glyphs into bitmaps.
#pragma once

#include "platform/graphics/region.h"
#include "platform/graphics/sink.h"

// `clip` must lie within the bitmap; images without coverage are skipped.
void drawGlyphs(const Bitmap& target, const Region& clip, std::span<const GlyphImage> images, COLORREF color);
