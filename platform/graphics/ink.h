// The colour or pattern of a pen or brush together with a raster mode, prepared for one kind of bitmap: each byte that
// is drawn on becomes (old & keep) ^ flip. Both masks repeat along the row, so patterns and their gaps cost no extra
// time.
#pragma once

#include <array>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/objects.h"

// Truth table of a raster mode: bit 2 * pen + old is the result.
using BinaryTable = uint8_t;
constexpr BinaryTable tableOf(int rop2) { return BinaryTable(rop2 - 1); }
constexpr int modeOf(BinaryTable table) { return table + 1; }
constexpr bool readsOld(BinaryTable table) { return ((table >> 1 ^ table) & 5) != 0; }

struct PatternColors {
    COLORREF text = 0, background = 0xFFFFFF;
    bool opaque = true; // gaps of a hatch are filled with the background colour
};

class Ink {
public:
    // 96 bytes contain a whole number of eight-pixel groups at each depth.
    static constexpr int tileBytes = 96;

    Ink(const Bitmap& target, COLORREF color, BinaryTable table);
    // `scale` is the size of a pattern's pixel in device pixels.
    Ink(const Bitmap& target, const Brush& brush, POINT origin, const PatternColors& colors, BinaryTable table,
        int scale = 1);

    struct Row {
        const uint8_t *keep, *flip;
        int period; // in bytes
    };
    Row row(int y) const {
        const int height = rows * scale;
        int index = rows == 1 ? 0 : (((y - top) % height) + height) % height / scale;
        const uint8_t* keep = wide.empty() ? narrow.data() : wide.data() + size_t(index) * 2 * size_t(period);
        return {keep, keep + period, period};
    }
    // for 32 bits per pixel: the ink is a single colour
    bool plain32() const { return plain; }
    uint32_t keep32() const { return keepWord; }
    uint32_t flip32() const { return flipWord; }
    bool sameRows() const { return rows == 1; }
    bool overwrites() const { return covers; } // the old pixels don't influence the result

private:
    struct Masks {
        uint32_t keep, flip;
    };
    void usePattern(const Bitmap& target, int width, int height, const std::vector<Masks>& masks, POINT origin);

    int period = tileBytes, rows = 1, scale = 1, top = 0;
    bool plain = false, covers = false;
    uint32_t keepWord = 0, flipWord = 0;
    std::array<uint8_t, 2 * tileBytes> narrow;
    std::vector<uint8_t> wide;
};
