/*
 * Maps colours to indexes of a palette. An exact match is found by binary search in a sorted copy;
 * otherwise the palette is searched for the smallest squared distance, once for each coarse
 * colour, and the result is kept for later pixels.
 */
#include "graphic_filters/export/tiffexport/color_table.h"

#include <algorithm>
#include <limits>

#include "graphic_filters/export/tiffexport/color_count.h"

namespace {
struct Parts {
    int red, green, blue;
    explicit Parts(COLORREF color)
        : red(int(color & 0xFF))
        , green(int(color >> 8 & 0xFF))
        , blue(int(color >> 16 & 0xFF)) {}
    int distance(const Parts& other) const {
        const int r = red - other.red, g = green - other.green, b = blue - other.blue;
        return r * r + g * g + b * b;
    }
};

bool isGray(COLORREF color) {
    // (100, 102, 104) still counts as grey, (100, 102, 105) doesn't.
    constexpr int alike = 4;
    const auto [least, most] = std::minmax({color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF});
    return most - least <= alike;
}
} // namespace

ColorTable::ColorTable(std::vector<COLORREF> colors, Grays grays)
    : all(std::move(colors))
    , grays(grays)
    , known(coarseColors, -1) {
    for (size_t i = 0; i < all.size(); ++i)
        sorted.push_back({all[i], int(i)});
    // Stable, so that find() returns the lowest index of a colour that occurs twice.
    std::ranges::stable_sort(sorted, {}, &Place::color);
}

int ColorTable::find(COLORREF color) const {
    const auto own = std::ranges::lower_bound(sorted, color, {}, &Place::color);
    return own != sorted.end() && own->color == color ? own->index : -1;
}

int ColorTable::nearest(COLORREF color) {
    if (color == last.color && last.index >= 0) return last.index;
    last = {color, find(color)};
    if (last.index >= 0) return last.index;
    int16_t& index = known[coarse(color)];
    // Searches for the colour that represents the whole cell, so the result doesn't depend on
    // which of its colours comes first.
    if (index < 0) index = int16_t(search(fromCoarse(coarse(color))));
    return last.index = index;
}

int ColorTable::search(COLORREF color) const {
    const Parts wanted(color);
    // Without a grey in the palette the restriction would reject every entry and leave index 0.
    const bool wantsGray = grays == Own && isGray(color) && std::ranges::any_of(all, isGray);
    int best = 0, smallest = std::numeric_limits<int>::max();
    for (size_t i = 0; i < all.size() && smallest > 0; ++i) {
        const int distance = wanted.distance(Parts(all[i]));
        if (distance >= smallest || (wantsGray && !isGray(all[i]))) continue;
        smallest = distance;
        best = int(i);
    }
    return best;
}
