/*
 * Moves pictures and palettes from one set of colours to another. The 24-bit conversion marks the
 * cells of a coarse colour cube that occur, gives the first ones an entry each and sends the rest
 * to the nearest of these. Matching and reducing palettes compare packed colours under a mask that
 * matchCoarser supplies for each round, so close matches are settled before rough ones. The
 * exported functions check their arguments before they touch any output, and return 0 if these are
 * unsuitable.
 */
#include <algorithm>
#include <array>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/palettes.h"
#include "imaging/effects/colors/color_match.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/transparency.h"

namespace {
constexpr int cells = 1 << 18;
// Pixels use entries 0 to 253 at most, which leaves 255 free for a requested colour that does not
// occur.
constexpr int ownEntries = 254;

RGBQUAD quadOf(const PALETTEENTRY& entry) { return {entry.peBlue, entry.peGreen, entry.peRed, 0}; }

// Keeps the six high bits of each level: red 200, green 100 and blue 50 give 50 << 12 | 25 << 6 |
// 12 = 206412. From this, colorOf makes 200, 100 and 48, the lowest colour of the cell.
int cellOf(int red, int green, int blue) { return red >> 2 << 12 | green >> 2 << 6 | blue >> 2; }
RGBQUAD colorOf(int cell) { return {BYTE((cell & 63) * 4), BYTE((cell >> 6 & 63) * 4), BYTE((cell >> 12) * 4), 0}; }

int transparentIndex(const KblImageRecord& image) {
    // For an entry of the kind index, the field blue holds a palette index instead of a colour
    // level.
    const KblTransparencyEntry& entry = image.transparency[0];
    return image.transparencyCount > 0 && entry.kind == KblTransparencyEntry::index ? entry.blue : -1;
}

// For each colour in `from`, finds the first equal one in `to`, ignoring more and more low bits. Negative colours are
// skipped. Colours without a match keep -1.
std::array<int, 256> matchPalettes(std::vector<int> from, const std::vector<int>& to) {
    std::array<int, 256> map;
    map.fill(-1);
    matchCoarser([&](uint32_t mask) {
        bool open = false;
        for (size_t i = 0; i < from.size(); ++i) {
            if (from[i] < 0) continue;
            const auto equal = std::find_if(to.begin(), to.end(), [&](int color) {
                return color >= 0 && (uint32_t(color) & mask) == (uint32_t(from[i]) & mask);
            });
            if (equal == to.end()) {
                open = true;
                continue;
            }
            map[i] = int(equal - to.begin());
            // A matched colour leaves the search, so that a later, coarser round cannot replace
            // its better match.
            from[i] = -1;
        }
        return !open;
    });
    return map;
}

// The size follows from the bit depth alone, so the memory behind info must hold the full table,
// such as 16 colours for 4 bits. More than 8 bits give an empty list, which the caller treats as a
// failure.
std::vector<int> packedColors(const BITMAPINFO& info) {
    const int bits = info.bmiHeader.biBitCount;
    const size_t count = bits < 2 ? 2 : bits < 5 ? 16 : bits < 9 ? 256 : 0;
    std::vector<int> colors;
    for (size_t i = 0; i < count; ++i)
        colors.push_back(int(packed(info.bmiColors[i])));
    return colors;
}
} // namespace

HIMAGE KBLColorConvert24to8(HIMAGE image, COLORREF a, COLORREF b, COLORREF c, int* colorCount) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading || reading.pixels().bitsPerPixel != 24) return 0;
        const PixelMemory& source = reading.pixels();
        const Pixels result = newPixels(source.width, source.height, 8);
        // -1 means that no pixel falls into the cell, and 0 marks a cell in use. Later the mark is
        // replaced by the cell's palette index.
        std::vector<int> entries(cells, -1);
        for (int y = 0; y < source.height; ++y)
            for (const uint8_t *pixel = source.row(y), *end = pixel + 3 * source.width; pixel < end; pixel += 3)
                entries[size_t(cellOf(pixel[2], pixel[1], pixel[0]))] = 0;
        int count = 0;
        std::vector<int> crowded;
        for (int cell = 0; cell < cells; ++cell) {
            if (entries[size_t(cell)] < 0) continue;
            if (count < ownEntries)
                result->colors[size_t(entries[size_t(cell)] = count)] = colorOf(cell);
            else
                crowded.push_back(cell);
            // Also counts the cells that got no entry, because the caller is told the number of
            // all cells in use.
            ++count;
        }
        for (size_t i = size_t(std::min(count, ownEntries)); i < 256; ++i)
            result->colors[i].rgbReserved = 255;
        const std::span kept(result->colors.data(), size_t(std::min(count, ownEntries)));
        // Has to happen before the exact colours are stored, since kept is a view of the same
        // entries and the cells are to be compared by their grid colours.
        for (const int cell : crowded)
            entries[size_t(cell)] = int(nearestColor(kept, colorOf(cell)));
        // The whole cell of a requested colour takes on that exact colour. If the cell is not in
        // use, the colour goes to entry 255, which no pixel refers to.
        for (const COLORREF color : {a, b, c}) {
            const int entry = entries[size_t(cellOf(GetRValue(color), GetGValue(color), GetBValue(color)))];
            result->colors[size_t(entry < 0 ? 255 : entry)] = {GetBValue(color), GetGValue(color), GetRValue(color), 0};
        }
        for (int y = 0; y < source.height; ++y) {
            const uint8_t* pixel = source.row(y);
            uint8_t* out = result->row(y);
            for (int x = 0; x < source.width; ++x, pixel += 3)
                out[x] = uint8_t(entries[size_t(cellOf(pixel[2], pixel[1], pixel[0]))]);
        }
        if (colorCount) *colorCount = count;
        return createImage(result).release();
    });
}

int KBLConvertImageOnNewPalette(HIMAGE image, const PALETTEENTRY* palette, int transparentIndexWanted) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || !palette || writing->pixels->bitsPerPixel != 8) return 0;
        PixelMemory& pixels = writing.pixels();
        const int old = transparentIndex(*writing), transparent = transparentIndexWanted & 255;
        std::vector<int> from, to;
        // Each old colour is read before its place gets the new one. The old transparent index is
        // left out, so its pixels find no match and become transparent below. The new one is left
        // out so that no colour is matched to it.
        for (int i = 0; i < 256; ++i) {
            from.push_back(i == old ? -1 : int(packed(pixels.colors[size_t(i)])));
            to.push_back(i == transparentIndexWanted ? -1 : int(packed(quadOf(palette[i]))));
            pixels.colors[size_t(i)] = quadOf(palette[i]);
        }
        const std::array<int, 256> map = matchPalettes(from, to);
        // Works on whole rows including their padding, which is harmless as the map has a place
        // for each byte value.
        std::transform(pixels.bits, pixels.bits + pixels.byteCount(), pixels.bits,
                       [&](uint8_t index) { return uint8_t(map[index] < 0 ? transparent : map[index]); });
        const KblTransparencyEntry entry{
            .blue = transparentIndexWanted, .kind = KblTransparencyEntry::index, .seedX = 0, .seedY = 0};
        return KBLSetImageTransparent(image, &entry, 1);
    });
}

int KBLConvertPaletteTable(const BITMAPINFO* target, const BITMAPINFO* source, int* map) {
    return kxlExported([&] {
        if (!target || !source || !map) return 0;
        std::vector<int> from = packedColors(*source), to = packedColors(*target);
        if (from.empty() || to.empty()) return 0;
        const size_t count = std::max(from.size(), to.size());
        from.resize(count);
        to.resize(count);
        const std::array<int, 256> found = matchPalettes(from, to);
        // All 256 places of the caller's map are written. Indices without a match, and those
        // beyond the larger of both tables, become 0.
        std::transform(found.begin(), found.end(), map, [](int index) { return std::max(index, 0); });
        return 1;
    });
}

int KBLReducePalette256(PALETTEENTRY* palette, int count) {
    return kxlExported([&]() -> int {
        if (!palette || count < 2 || count > 256) return 0;
        // Reads 256 entries whatever count is, so the caller's array must be that long.
        std::vector<PALETTEENTRY> kept(palette, palette + 256);
        matchCoarser([&](uint32_t mask) {
            for (size_t i = 0; i < kept.size(); ++i)
                for (size_t j = kept.size() - 1; j > i; --j) {
                    if (int(kept.size()) < count) return true;
                    if ((packed(quadOf(kept[i])) & mask) == (packed(quadOf(kept[j])) & mask))
                        kept.erase(kept.begin() + ptrdiff_t(j));
                }
            return int(kept.size()) < count;
        });
        // Fills first and then copies, so the places behind the kept colours repeat the first one.
        // With count 17, reduction stops at 16 colours and 240 places are filled.
        std::fill_n(palette, 256, kept[0]);
        std::copy(kept.begin(), kept.end(), palette);
        return 1;
    });
}

int KBLGenerateHistogramIndexImage(HIMAGE image, KblIndexCount* counts, int skipTransparent) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading || !counts || reading.pixels().colors.empty()) return 0;
        const PixelMemory& pixels = reading.pixels();
        std::fill_n(counts, 256, KblIndexCount{});
        for (size_t i = 0; i < pixels.colors.size(); ++i)
            counts[i] = {0, pixels.colors[i].rgbRed, pixels.colors[i].rgbGreen, pixels.colors[i].rgbBlue, 0};
        std::vector<uint8_t> row(size_t(pixels.width));
        for (int y = 0; y < pixels.height; ++y) {
            // Gives one byte per pixel for any depth, so the loop below need not know how indices
            // are packed.
            unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
            for (const uint8_t index : row)
                ++counts[index].count;
        }
        const int skipped = skipTransparent ? transparentIndex(*reading) : -1;
        if (skipped >= 0 && skipped < 256) counts[skipped].count = 0;
        return int(pixels.colors.size());
    });
}
