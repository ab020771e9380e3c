// Rows of a picture on few colours, dithered one after the other.
#pragma once

#include <memory>
#include <span>

#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/nearest_table.h"

class RowDither {
public:
    virtual ~RowDither() = default;
    // Puts one index for each pixel of the next row, from its colours. The row after it comes along, null at the end.
    virtual void next(const uint8_t* row, const uint8_t* following, uint8_t* indices) = 0;
};

// Blue, green, red pixels on the palette of the table. Few colours (16) are dithered by whole neighbours.
std::unique_ptr<RowDither> ditherColors(Dither kind, int width, std::span<const RGBQUAD> palette,
                                        const NearestTable& nearest);
// One grey byte for each pixel becomes 0 or 1.
std::unique_ptr<RowDither> ditherGrey(Dither kind, int width);
