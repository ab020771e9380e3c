// Finds the nearest palette entry of a colour exactly, and fast enough for every pixel of a picture.
#pragma once

#include <vector>

#include "imaging/effects/colors/nearest_entry.h"

// The colour space is divided into cells of 4 x 4 x 4 colours. For each cell, the few entries that can be nearest to
// any of its colours are determined when it is first used.
class PaletteMap {
public:
    PaletteMap(std::span<const RGBQUAD> palette, int transparent)
        : nearest(palette, transparent)
        , cells(1 << 18) {}

    int operator()(const uint8_t* pixel) {
        Cell& cell = cells[size_t(pixel[2] >> 2 << 12 | pixel[1] >> 2 << 6 | pixel[0] >> 2)];
        if (cell.count == 0) explore(cell, pixel);
        if (cell.count == 1) return cell.entries[0];
        return cell.count == crowded ? nearest(pixel) : choose(cell, pixel);
    }

private:
    static constexpr uint8_t crowded = 255;
    struct Cell {
        uint8_t count = 0;
        uint8_t entries[7];
    };
    void explore(Cell& cell, const uint8_t* pixel) const;
    int choose(const Cell& cell, const uint8_t* pixel) const {
        int best = cell.entries[0], bestDistance = nearest.distance(size_t(best), pixel);
        for (size_t i = 1; i < cell.count; ++i) {
            const int distance = nearest.distance(cell.entries[i], pixel);
            best = distance < bestDistance ? cell.entries[i] : best;
            bestDistance = distance < bestDistance ? distance : bestDistance;
        }
        return best;
    }

    const NearestEntry nearest;
    std::vector<Cell> cells;
};
