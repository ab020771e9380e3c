#include "imaging/effects/colors/palette_map.h"

#include <algorithm>
#include <cmath>

static uint8_t inMiddle(uint8_t level) { return uint8_t((level & ~3) | 2); }

void PaletteMap::explore(Cell& cell, const uint8_t* pixel) const {
    const uint8_t middle[] = {inMiddle(pixel[0]), inMiddle(pixel[1]), inMiddle(pixel[2])};
    std::array<int, 256> distances;
    nearest.distances(middle, distances);
    // Colours of a cell are at most 6 away from its centre. Entries that are nearest to one of them are therefore at
    // most 12 farther from the centre than the nearest entry to the centre.
    constexpr double reach = 12.5;
    const double least = std::sqrt(*std::min_element(distances.begin(), distances.end()));
    const int limit = int((least + reach) * (least + reach));
    for (size_t i = 0; i < distances.size(); ++i) {
        if (distances[i] > limit) continue;
        if (cell.count == std::size(cell.entries)) {
            cell.count = crowded;
            return;
        }
        cell.entries[cell.count++] = uint8_t(i);
    }
}
