/*
 * Reduces 24-bit pictures to 8 or 16 bits per pixel. Both exports go through converted, which
 * checks the source, calls prepare once and then runs the returned function over ranges of rows.
 * For 8 bits, prepare counts the colours in 4096 coarse cells, fills the palette and looks up an
 * index for each cell in advance, so that converting a pixel is little more than a table lookup.
 */
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/palettes.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/parallel_rows.h"

namespace {
constexpr size_t ownColors = 192;
constexpr size_t keys = 4096; // 4 bits of red, green, blue

// Rounds each channel to a multiple of 16: level 7 gives 0 and 8 gives 1. Level 255 would give 16,
// so the limit of 15 keeps it within its four bits.
size_t keyOf(const uint8_t* pixel) {
    const auto rounded = [](int level) { return std::min(15, (level + 8) >> 4); };
    return size_t(rounded(pixel[2]) << 8 | rounded(pixel[1]) << 4 | rounded(pixel[0]));
}
RGBQUAD colorOf(size_t key) { return {BYTE((key & 15) * 16), BYTE((key >> 4 & 15) * 16), BYTE((key >> 8) * 16), 0}; }

// Returns the most frequent colours. If the picture has fewer, the remaining entries repeat the last one.
void pickColors(const PixelMemory& source, std::vector<RGBQUAD>& palette) {
    std::vector<int> counts(keys), order(keys);
    for (int y = 0; y < source.height; ++y)
        for (int x = 0; x < source.width; ++x)
            ++counts[keyOf(source.row(y) + 3 * x)];
    for (size_t i = 0; i < keys; ++i)
        order[i] = int(i);
    // Equal counts keep the lower key first. Unused keys end up at the back, so after the first
    // count of 0 the rest are 0 too.
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return counts[size_t(a)] > counts[size_t(b)]; });
    for (size_t i = 0; i < ownColors; ++i)
        palette[i] = i > 0 && counts[size_t(order[i])] == 0 ? palette[i - 1] : colorOf(size_t(order[i]));
}

// Adds up the differences of the three channels. On a tie the first entry wins. The index fits
// into a byte only while the palette has at most 256 entries.
uint8_t nearestIndex(const std::vector<RGBQUAD>& palette, RGBQUAD wanted) {
    const auto distance = [&](const RGBQUAD& one) {
        return std::abs(one.rgbRed - wanted.rgbRed) + std::abs(one.rgbGreen - wanted.rgbGreen) +
               std::abs(one.rgbBlue - wanted.rgbBlue);
    };
    return uint8_t(std::min_element(palette.begin(), palette.end(),
                                    [&](const auto& a, const auto& b) { return distance(a) < distance(b); }) -
                   palette.begin());
}

uint16_t to565(const uint8_t* pixel) {
    const int blue = std::min(31, (pixel[0] + 4) >> 3), red = std::min(31, (pixel[2] + 4) >> 3);
    // Without a limit, 254 would give 256 >> 2 = 64 and carry into the bits of red.
    const int green = pixel[1] >= 247 ? 63 : (pixel[1] + 2) >> 2;
    return uint16_t(red << 11 | green << 5 | blue);
}

template <typename Row>
HIMAGE converted(HIMAGE source, int bits, Row prepare) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(source);
        if (!reading || reading.pixels().bitsPerPixel != 24) return 0;
        const PixelMemory& from = reading.pixels();
        const Pixels target = newPixels(from.width, from.height, bits);
        // All ranges share this one function, so it must not change any state of its own.
        const auto convertRow = prepare(from, *target);
        parallelRows(from.height, from.rowBytes, [&](int first, int end) {
            for (int y = first; y < end; ++y)
                convertRow(from.row(y), target->row(y));
        });
        return createImage(target).release();
    });
}
} // namespace

HIMAGE KBLCreateImage8from24(HIMAGE source) {
    return converted(source, 8, [](const PixelMemory& from, PixelMemory& target) {
        pickColors(from, target.colors);
        // These colours must be in place before the map is built, so that it can choose them too.
        std::copy(cubePalette().begin(), cubePalette().end(), target.colors.begin() + ownColors);
        std::vector<uint8_t> map(keys);
        for (size_t key = 0; key < keys; ++key)
            map[key] = nearestIndex(target.colors, colorOf(key));
        // The map is captured by value because the local one is gone by the time rows are
        // converted.
        return [map, width = from.width](const uint8_t* row, uint8_t* out) {
            for (int x = 0; x < width; ++x, row += 3) {
                // White skips the map, because its key stands for only 240 in each channel.
                const bool white = row[0] == 255 && row[1] == 255 && row[2] == 255;
                out[x] = white ? 255 : map[keyOf(row)];
            }
        };
    });
}

HIMAGE KBLCreateImage16from24(HIMAGE source) {
    return converted(source, bits565, [](const PixelMemory& from, PixelMemory& target) {
        std::memset(target.bits, 0xFF, target.byteCount());
        return [width = from.width](const uint8_t* row, uint8_t* out) {
            for (int x = 0; x < width; ++x) {
                const uint16_t pixel = to565(row + 3 * x);
                std::memcpy(out + 2 * x, &pixel, sizeof pixel);
            }
        };
    });
}

// Compares each channel with the low byte of value, so only greys can match: 255 asks for white.
// Padding at the end of rows is left out, and a picture that isn't 24-bit gives 0.
int KBLIsImageBlank(HIMAGE image, int value) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading || reading.pixels().bitsPerPixel != 24) return 0;
        const PixelMemory& pixels = reading.pixels();
        for (int y = 0; y < pixels.height; ++y) {
            const uint8_t* row = pixels.row(y);
            if (std::any_of(row, row + pixels.width * 3, [&](uint8_t byte) { return byte != uint8_t(value); }))
                return 0;
        }
        return 1;
    });
}
