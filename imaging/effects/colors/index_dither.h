// Converts rows of colours to indices of a palette that was made for them, with error diffusion.
#pragma once

#include <functional>
#include <vector>

#include "imaging/effects/colors/palette_map.h"

enum class Spreading { none, floydSteinberg, burkes, ordered };

class IndexDither {
public:
    // Stores the colours of row y in the order blue, green, red. Called for each row from 0 on.
    using LoadRow = std::function<void(int y, uint8_t* colors)>;

    IndexDither(int width, int height, std::span<const RGBQUAD> palette, int transparent, Spreading kind, LoadRow load);

    // Converts the next row. Every second one is processed from right to left, so that errors don't accumulate at one
    // side. Pixels that are set in `hidden` get the transparent entry; it may be null.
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
    std::vector<int16_t> current, below; // four levels per pixel, with two additional pixels at each end
    int y = 0;
};
