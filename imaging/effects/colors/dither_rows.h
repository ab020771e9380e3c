// Dithers the rows of a picture to a few colours, one after the other.
#pragma once

#include <memory>
#include <span>

#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/nearest_table.h"

class RowDither {
public:
    virtual ~RowDither() = default;
    // Converts the next row to palette indices. `following` is the row after it, or null at the end.
    virtual void next(const uint8_t* row, const uint8_t* following, uint8_t* indices) = 0;
};

// For pixels in the order blue, green, red and the palette of the table. Dithering without error diffusion alternates
// between neighbouring entries if the palette has at most 16.
std::unique_ptr<RowDither> ditherColors(Dither kind, int width, std::span<const RGBQUAD> palette,
                                        const NearestTable& nearest);
// Converts grey bytes to 0 or 1.
std::unique_ptr<RowDither> ditherGrey(Dither kind, int width);
