// Rows of colours as indices of a palette that was made for them, with their errors handed on.
#pragma once

#include <functional>
#include <vector>

#include "imaging/effects/colors/palette_map.h"

enum class Spreading { none, floydSteinberg, burkes, ordered };

class IndexDither {
public:
    // Puts a row's colours, blue, green, red; rows follow each other from 0 on.
    using LoadRow = std::function<void(int y, uint8_t* colors)>;

    IndexDither(int width, int height, std::span<const RGBQUAD> palette, int transparent, Spreading kind, LoadRow load);

    // Every second row goes from right to left, so that errors don't gather on one side. Pixels that aren't hidden
    // only: these get the transparent entry. hidden may be null.
    void next(const uint8_t* hidden, uint8_t* indices);

private:
    void fetch(int row, std::vector<int16_t>& line);
    template <typename Levels>
    int nearestTo(const Levels& levels);
    template <Spreading kind>
    void pass(const uint8_t* hidden, uint8_t* indices);
    void push(int16_t* line);

    const int width, height, transparent;
    std::vector<std::array<int16_t, 4>> entries;
    const Spreading kind;
    const LoadRow loadRow;
    PaletteMap nearest;
    std::vector<uint8_t> loaded;
    std::vector<int16_t> current, below; // four levels a pixel, and two pixels more at either end
    int y = 0;
};
