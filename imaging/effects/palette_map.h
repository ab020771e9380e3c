// The nearest palette entries to all colours, each searched when it is first met.
#pragma once

#include <memory>

#include "imaging/effects/color_counts.h"
#include "imaging/effects/nearest_entry.h"

class PaletteMap {
public:
    PaletteMap(std::span<const RGBQUAD> palette, int transparent);

    int operator()(const uint8_t* pixel) {
        uint16_t& known = found.get()[ColorCounts::blockOf(pixel) << 9 | ColorCounts::placeIn(pixel)];
        if (known == 0) known = uint16_t(nearest(pixel) + 1);
        return known - 1;
    }

private:
    struct Released {
        void operator()(uint16_t* memory) const;
    };
    const NearestEntry nearest;
    std::unique_ptr<uint16_t, Released> found; // for all colours; untouched pages take no memory
};
