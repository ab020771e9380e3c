// A pen's or brush's colour and a raster mode, worked out for one kind of bitmap: every touched byte becomes
// (old & keep) ^ flip. Both masks repeat along the row, so that patterns and holes in them cost nothing extra.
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
    bool opaque = true; // gaps of a hatch are painted in the background colour
};

class Ink {
public:
    // 96 bytes hold whole groups of eight pixels at each depth.
    static constexpr int tileBytes = 96;

    Ink(const Bitmap& target, COLORREF color, BinaryTable table);
    // The scale is how many pixels each of a pattern's takes in both directions.
    Ink(const Bitmap& target, const Brush& brush, POINT origin, const PatternColors& colors, BinaryTable table,
        int scale = 1);

    struct Row {
        const uint8_t *keep, *flip;
        int period; // bytes
    };
    Row row(int y) const {
        const int height = rows * scale;
        int index = rows == 1 ? 0 : (((y - top) % height) + height) % height / scale;
        const uint8_t* keep = wide.empty() ? narrow.data() : wide.data() + size_t(index) * 2 * size_t(period);
        return {keep, keep + period, period};
    }
    // 32 bits and one colour
    bool plain32() const { return plain; }
    uint32_t keep32() const { return keepWord; }
    uint32_t flip32() const { return flipWord; }
    bool sameRows() const { return rows == 1; }
    bool overwrites() const { return covers; } // nothing of the old pixels is kept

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
