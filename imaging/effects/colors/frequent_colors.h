// Creates a palette of the most frequent colours of a picture, for fast conversions.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

// Returns 2, 16 or 256 entries, with reserveLast one less. For dithered pictures, fewer entries are frequent colours,
// and more are spread over the colour space. `counted` is called for each row.
std::vector<RGBQUAD> frequentColors(const PixelMemory& source, int bitsPerPixel, bool dithered, bool reserveLast,
                                    const std::function<void()>& counted);
