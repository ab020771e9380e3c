// A palette of the colours that a picture has most, for quick conversions.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

// For 2, 16 or 256 entries, one less with reserveLast. Dithered pictures get fewer colours of their own and more that
// reach the corners of the colour space. counted is told of each row.
std::vector<RGBQUAD> frequentColors(const PixelMemory& source, int bitsPerPixel, bool dithered, bool reserveLast,
                                    const std::function<void()>& counted);
