// A palette, and the choice of one of its colours for each colour of a picture.
#pragma once

#include <vector>

#include "platform/base/types.h"

class ColorTable {
public:
    enum Grays { Own, Any }; // Own: greys are replaced by greys only, so that dithered greys remain grey
    ColorTable(std::vector<COLORREF> colors, Grays grays);
    const std::vector<COLORREF>& colors() const { return all; }
    int find(COLORREF color) const; // -1 if the palette doesn't have it
    int nearest(COLORREF color);

private:
    int search(COLORREF color) const;

    struct Place {
        COLORREF color;
        int index;
    };
    std::vector<COLORREF> all;
    const Grays grays;
    std::vector<Place> sorted;
    std::vector<int16_t> known; // the nearest colours, by coarse(); -1: not searched yet
    Place last{0, -1};
};
