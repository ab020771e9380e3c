/*
 * Reduces a raster mode and a colour or pattern to two masks, keep and flip, which are then
 * applied to the old pixels. Mode derives the masks for one pixel value; the constructors collect
 * them for a single colour, a hatch or a pattern. Single colours fill a fixed tile, while patterns
 * get a table with a pair of rows for each pattern row. Both store the flip bytes one period after
 * the keep bytes, as row() expects.
 */
#include "platform/graphics/ink.h"

#include <cstring>
#include <numeric>

namespace {

constexpr uint32_t spread(int bit) { return bit ? 0xFFFFFFFF : 0; }

// Eight rows of eight pixels, the leftmost one in the highest bit.
constexpr uint8_t hatches[6][8] = {
    {0, 0, 0, 0, 0xFF, 0, 0, 0},                      // horizontal
    {0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08}, // vertical
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01}, // downward
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80}, // upward
    {0x08, 0x08, 0x08, 0x08, 0xFF, 0x08, 0x08, 0x08}, // cross
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81}, // diagonal cross
};

// For each pen bit, flip is the result for an old 0, and keep tells whether the result changes
// with the old bit. R2_XORPEN has the table 0110: a pen bit of 0 gives keep 1 and flip 0, which
// leaves the old bit, and a pen bit of 1 gives keep 1 and flip 1, which inverts it.
struct Mode {
    uint32_t keepFor0, keepFor1, flipFor0, flipFor1, alphaKeep, alphaFlip;

    Mode(BinaryTable table, int depth)
        : keepFor0(spread((table ^ table >> 1) & 1))
        , keepFor1(spread((table >> 2 ^ table >> 3) & 1))
        , flipFor0(spread(table & 1))
        , flipFor1(spread(table >> 2 & 1)) {
        uint32_t alpha = depth == 32 ? 0xFF000000 : 0;
        // The alpha byte doesn't follow the pen: modes that read the old pixel keep it, the others
        // set it to 255. It is therefore removed from the four masks below.
        alphaKeep = readsOld(table) ? alpha : 0;
        alphaFlip = alpha & ~alphaKeep;
        for (uint32_t* mask : {&keepFor0, &keepFor1, &flipFor0, &flipFor1})
            *mask &= ~alpha;
    }
    uint32_t keep(uint32_t pixel) const { return (~pixel & keepFor0) | (pixel & keepFor1) | alphaKeep; }
    uint32_t flip(uint32_t pixel) const { return (~pixel & flipFor0) | (pixel & flipFor1) | alphaFlip; }
};

template <int size>
void repeat(uint8_t* tile, uint32_t value) {
    // Sizes from 1 to 4 all divide 96, so the last copy ends exactly at the end of the tile.
    for (int i = 0; i < Ink::tileBytes; i += size)
        std::memcpy(tile + i, &value, size);
}

void fillTile(uint8_t* tile, int depth, uint32_t value) {
    switch (depth) {
    case 1: return repeat<1>(tile, value & 1 ? 0xFF : 0);
    // Puts the index into both halves of the byte: 0xA * 17 = 0xAA.
    case 4: return repeat<1>(tile, (value & 15) * 17);
    case 8: return repeat<1>(tile, value);
    case 16: return repeat<2>(tile, value);
    case 24: return repeat<3>(tile, value);
    default: return repeat<4>(tile, value);
    }
}

} // namespace

Ink::Ink(const Bitmap& target, COLORREF color, BinaryTable table) {
    Mode mode(table, target.depth);
    uint32_t pixel = target.pixelFor(color);
    keepWord = mode.keep(pixel);
    flipWord = mode.flip(pixel);
    plain = target.depth == 32;
    covers = !readsOld(table);
    fillTile(narrow.data(), target.depth, keepWord);
    fillTile(narrow.data() + tileBytes, target.depth, flipWord);
}

Ink::Ink(const Bitmap& target, const Brush& brush, POINT origin, const PatternColors& colors, BinaryTable table,
         int scale)
    : scale(scale) {
    if (brush.kind == Brush::Solid) {
        *this = Ink(target, brush.color, table);
        return;
    }
    Mode mode(table, target.depth);
    // (old & 0xFFFFFFFF) ^ 0 is the old pixel, so holes stay untouched.
    constexpr Masks hole{0xFFFFFFFF, 0};
    auto masksOfPixel = [&](uint32_t pixel) { return Masks{mode.keep(pixel), mode.flip(pixel)}; };
    auto masksOf = [&](COLORREF color) { return masksOfPixel(target.pixelFor(color)); };
    std::vector<Masks> masks;
    if (brush.kind == Brush::Hatch) {
        Masks line = masksOf(brush.color), gap = colors.opaque ? masksOf(colors.background) : hole;
        // Holes show the old pixels, so a transparent hatch never covers, whatever the mode.
        covers = colors.opaque && !readsOld(table);
        for (uint8_t bits : hatches[brush.hatch])
            for (int x = 0; x < 8; ++x)
                masks.push_back(bits >> (7 - x) & 1 ? line : gap);
        usePattern(target, 8, 8, masks, origin);
    } else if (brush.kind == Brush::Pattern) {
        Bitmap pattern = viewOf(*brush.pattern.pixels);
        covers = !readsOld(table);
        // If both colour tables are equal, indices are kept, even where colours occur twice.
        bool same = pattern.depth == target.depth && std::ranges::equal(pattern.colors, target.colors);
        auto masksFor = [&](uint32_t pixel) {
            // Monochrome patterns take their colours from the context: 0 is the text colour,
            // anything else the background.
            if (brush.pattern.monochrome) return masksOf(pixel ? colors.background : colors.text);
            return same && target.depth <= 8 ? masksOfPixel(pixel) : masksOf(pattern.color(pixel));
        };
        uint32_t last = pattern.pixel(0, 0);
        Masks known = masksFor(last); // consecutive pixels often have the same colour
        for (int y = 0; y < pattern.bounds.bottom; ++y)
            for (int x = 0; x < pattern.bounds.right; ++x) {
                uint32_t pixel = pattern.pixel(x, y);
                if (pixel != last) known = masksFor(pixel);
                last = pixel;
                masks.push_back(known);
            }
        usePattern(target, pattern.bounds.right, pattern.bounds.bottom, masks, origin);
    } else {
        // Other kinds of brush paint nothing: the whole pattern is one hole.
        usePattern(target, 1, 1, {hole}, origin);
    }
}

void Ink::usePattern(const Bitmap& target, int width, int height, const std::vector<Masks>& masks, POINT origin) {
    // A period consists of whole pixels, whole bytes and whole patterns. Short ones are repeated, so that long runs are
    // drawn faster.
    const int across = width * scale;
    int bits = across * target.depth;
    // The smallest number of bytes that holds whole patterns: 3 pixels of 4 bits are 12 bits, so
    // the period is 3 bytes, or two patterns. The next line repeats it 32 times to reach 96 bytes.
    period = bits / std::gcd(bits, 8);
    period *= (tileBytes + period - 1) / period;
    int pixels = period * 8 / target.depth;
    rows = height;
    top = origin.y % (height * scale);
    // `rows` counts pattern rows before scaling, as row() divides by the scale itself.
    wide.assign(size_t(rows) * 2 * size_t(period), 0);
    Bitmap tile{nullptr, 0, {}, target.depth};
    auto wrap = [](int value, int size) { return ((value % size) + size) % size; };
    for (int y = 0; y < rows; ++y) {
        const Masks* from = masks.data() + size_t(y) * size_t(width);
        uint8_t* to = wide.data() + size_t(y) * 2 * size_t(period);
        // Starts with the pattern column that belongs at x = 0, so that column 0 falls on the
        // origin: with a width of 8 and origin.x = 3, that is column 5. The remainder of a
        // negative number is negative in C++, hence wrap().
        for (int x = 0, at = wrap(-origin.x, across); x < pixels; ++x, at = at + 1 == across ? 0 : at + 1) {
            tile.origin = to;
            tile.setPixel(x, 0, from[at / scale].keep);
            tile.origin = to + period;
            tile.setPixel(x, 0, from[at / scale].flip);
        }
    }
}
