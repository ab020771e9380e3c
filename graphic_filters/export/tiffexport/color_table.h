// The few colours that a format has, and which of them others become.
#pragma once

#include <vector>

#include "platform/base/types.h"

class ColorTable {
public:
    enum Grays { Own, Any }; // whether grays only become grays, so that dots mix to gray again
    ColorTable(std::vector<COLORREF> colors, Grays grays);
    const std::vector<COLORREF>& colors() const { return all; }
    int find(COLORREF color) const; // -1: it isn't there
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
    std::vector<int16_t> known; // for colours that are nearly alike; -1: not searched yet
    Place last{0, -1};
};
