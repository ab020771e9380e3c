/*
 * Counts how often each palette index or rounded colour occurs in a picture and builds a palette
 * from the most frequent ones. Ranks counts all rows while it is constructed, so first() can then
 * select colours without touching the pixels again. For 4 and 8 bits, the ranked colours are
 * followed by fixed ones, which keeps basic colours available even if the picture hardly uses
 * them. A 1-bit palette consists of black and one light colour.
 */
#include "imaging/effects/colors/frequent_colors.h"

#include <algorithm>
#include <numeric>

#include "imaging/core/index_rows.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"

namespace {
constexpr RGBQUAD color(int red, int green, int blue) { return {BYTE(blue), BYTE(green), BYTE(red), 0}; }

constexpr RGBQUAD fewTail[] = {color(0, 0, 0),   color(128, 128, 128), color(192, 192, 192), color(255, 255, 255),
                               color(255, 0, 0), color(0, 255, 0),     color(0, 0, 255)};

struct Tail {
    size_t ranked; // number of frequent colours before the fixed ones
    std::span<const RGBQUAD> colors;
};

// The fixed colours fill what the ranked ones leave: 9 + 7 or 12 + 4 make 16. Every depth other
// than 4 is treated like 8, as the caller handles 1 itself.
Tail tailFor(int bitsPerPixel, bool dithered) {
    const std::span few(fewTail);
    if (bitsPerPixel == 4) return dithered ? Tail{9, few} : Tail{12, few.first(4)};
    return dithered ? Tail{192, cubePalette()} : Tail{240, standardPalette()};
}

// Rounds to the nearest step of 8. The limit is needed at the top: 255 gives 259 >> 3 = 32, which
// would spill into the bits of the next channel.
int rounded5(int level) { return std::min(31, (level + 4) >> 3); }

// Sorts palette indices or 15-bit colours by frequency; equally frequent ones by their number.
class Ranks {
public:
    Ranks(const PixelMemory& source, const std::function<void()>& counted)
        : colors(source.colors)
        , counts(colors.empty() ? 32768 : colors.size()) {
        std::vector<uint8_t> row(size_t(source.width) * 3);
        for (int y = 0; y < source.height; ++y) {
            if (colors.empty())
                countColors(source, source.row(y), row);
            else
                countIndices(source, source.row(y), row);
            counted();
        }
    }

    std::vector<RGBQUAD> first(size_t count) const {
        // With a small palette, count can exceed the number of counters. The additional keys have
        // no counter, so they are kept out of the sorting, and colorOf turns them into entry 0.
        std::vector<uint32_t> order(std::max(counts.size(), count));
        std::iota(order.begin(), order.end(), 0u);
        const auto end = order.begin() + ptrdiff_t(std::min(count, counts.size()));
        std::partial_sort(order.begin(), end, order.begin() + ptrdiff_t(counts.size()), [&](uint32_t a, uint32_t b) {
            return counts[a] != counts[b] ? counts[a] > counts[b] : a < b;
        });
        std::vector<RGBQUAD> result(count);
        std::transform(order.begin(), order.begin() + ptrdiff_t(count), result.begin(),
                       [&](uint32_t key) { return colorOf(key); });
        return result;
    }

    size_t forBlackAndWhite() const { return colors.empty() ? 2 : colors.size(); }

private:
    void countColors(const PixelMemory& source, const uint8_t* from, std::vector<uint8_t>& row) {
        trueColorRow(source, from, row.data());
        for (size_t i = 0; i < row.size(); i += 3)
            ++counts[size_t(rounded5(row[i + 2]) << 10 | rounded5(row[i + 1]) << 5 | rounded5(row[i]))];
    }
    void countIndices(const PixelMemory& source, const uint8_t* from, std::vector<uint8_t>& row) {
        unpackIndices(from, source.bitsPerPixel, source.width, row.data());
        for (int x = 0; x < source.width; ++x)
            ++counts[row[size_t(x)]];
    }
    RGBQUAD colorOf(uint32_t key) const {
        if (colors.empty()) return color(int(key >> 10) * 8, int(key >> 5 & 31) * 8, int(key & 31) * 8);
        return colors[key < colors.size() ? key : 0];
    }

    // Refers to the source, which has to outlive this object. Declared before counts, because its
    // size decides how many counters there are.
    const std::vector<RGBQUAD>& colors;
    std::vector<uint32_t> counts;
};
} // namespace

std::vector<RGBQUAD> frequentColors(const PixelMemory& source, int bitsPerPixel, bool dithered, bool reserveLast,
                                    const std::function<void()>& counted) {
    const Ranks ranks(source, counted);
    if (bitsPerPixel == 1) {
        const std::vector<RGBQUAD> colors = ranks.first(ranks.forBlackAndWhite());
        const auto light = std::find_if(colors.begin(), colors.end(), [](const RGBQUAD& one) {
            return std::max({one.rgbRed, one.rgbGreen, one.rgbBlue}) > 180;
        });
        return {color(0, 0, 0), light == colors.end() ? color(255, 255, 255) : *light};
    }
    const Tail tail = tailFor(bitsPerPixel, dithered);
    // A reserved entry is at the expense of the least frequent ranked colour: 12 - 1 + 4 leaves 15
    // entries.
    std::vector<RGBQUAD> result = ranks.first(tail.ranked - reserveLast);
    result.insert(result.end(), tail.colors.begin(), tail.colors.end());
    return result;
}
