/*
 * Replaces colours and indices in palette images, finds the area that differs from a background,
 * and marks the pixels of a frame that equal a reference picture. Replacements by colour, or with
 * a reference, create a mask and fill through it. The other changes go through changeIndices,
 * which unpacks a row, lets a function map each index and packs the row again.
 */
#include <algorithm>
#include <array>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/color_match.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/picture_tools.h"

namespace {
constexpr COLORREF indexFlag = 0x01000000; // the low byte is a palette index

bool sameColor(const RGBQUAD& entry, COLORREF color) {
    return entry.rgbRed == GetRValue(color) && entry.rgbGreen == GetGValue(color) && entry.rgbBlue == GetBValue(color);
}

// Converts a colour to the form that fill functions need for this image. Returns false if its palette doesn't contain
// the colour.
bool fillValue(HIMAGE image, COLORREF& color) {
    const ReadLock reading(image);
    if (!reading) return false;
    const std::vector<RGBQUAD>& colors = reading.pixels().colors;
    if (colors.empty()) return true;
    const auto entry =
        std::find_if(colors.begin(), colors.end(), [&](const RGBQUAD& one) { return sameColor(one, color); });
    // Entry 5 becomes 0x01000005. Without a match the number lies past the palette, but then the
    // result is false and the caller doesn't use it.
    color = indexFlag | COLORREF(entry - colors.begin());
    return entry != colors.end();
}

// The mask is made from the reference, but the image is filled, so both can differ. Without a
// mask, the result is 0.
int recolor(HIMAGE image, HIMAGE reference, const KblTransparencyEntry& wanted, COLORREF value) {
    const OwnedImage mask(KBLCreateMaskImageFrom(reference, &wanted, 1));
    return mask ? KBLImageFillByColor(image, mask.get(), value) : 0;
}

// Calls change(index, x, y) row by row from left to right, and callers rely on this order. The
// results must fit into the bits of a pixel. A function that only wants to read returns the index
// unchanged.
template <typename Change>
void changeIndices(PixelMemory& pixels, Change change) {
    std::vector<uint8_t> row(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
        for (int x = 0; x < pixels.width; ++x)
            row[size_t(x)] = uint8_t(change(row[size_t(x)], x, y));
        packIndices(row.data(), pixels.bitsPerPixel, pixels.width, pixels.row(y));
    }
}

// Returns an unused index. If there is none, joins the two most similar entries to free one.
int freeIndex(PixelMemory& frame) {
    std::array<bool, 256> used{};
    changeIndices(frame, [&](int index, int, int) {
        used[size_t(index)] = true;
        return index;
    });
    const auto unused = std::find(used.begin(), used.end(), false);
    if (unused != used.end()) return int(unused - used.begin());
    int freed = 0, kept = 0;
    // Only the bits in the mask are compared, and the first pair that agrees in them is taken. All
    // 256 indices are in use here, so the palette must have 256 entries.
    matchCoarser([&](uint32_t mask) {
        for (size_t i = 0; i < 256; ++i)
            for (size_t j = i + 1; j < 256; ++j)
                if ((packed(frame.colors[i]) & mask) == (packed(frame.colors[j]) & mask)) {
                    freed = int(i);
                    kept = int(j);
                    return true;
                }
        return false;
    });
    changeIndices(frame, [&](int index, int, int) { return index == freed ? kept : index; });
    return freed;
}

// Returns a colour that differs from all others in the three highest bits of at least one channel.
RGBQUAD unusedColor(const std::vector<RGBQUAD>& colors) {
    std::array<bool, 512> taken{};
    for (const RGBQUAD& color : colors)
        taken[size_t(color.rgbRed >> 5 << 6 | color.rgbGreen >> 5 << 3 | color.rgbBlue >> 5)] = true;
    // If only white is in the palette, cell 511 is taken, and 510 gives red 224, green 224 and
    // blue 192. The search needs no lower limit, as a palette of up to 256 colours can't fill 512
    // cells.
    int cell = 511;
    while (taken[size_t(cell)])
        --cell;
    return {BYTE((cell & 7) << 5), BYTE((cell & 0x38) << 2), BYTE(cell >> 1 & 0xE0), 0};
}
} // namespace

int KBLChangeColorToColor(HIMAGE image, COLORREF from, COLORREF to) {
    return KBLChangeColorToColorRef(image, image, from, to);
}

int KBLChangeColorToColorRef(HIMAGE image, HIMAGE reference, COLORREF from, COLORREF to) {
    return kxlExported([&] {
        const KblTransparencyEntry wanted{.red = GetRValue(from), .green = GetGValue(from), .blue = GetBValue(from)};
        // The new colour is looked up first, so that nothing is filled if the palette lacks it.
        return fillValue(image, to) ? recolor(image, reference, wanted, to) : 0;
    });
}

int KBLChangeIndexToIndexRef(HIMAGE image, HIMAGE reference, int from, int to) {
    return kxlExported([&] {
        return recolor(image, reference, {.blue = from, .kind = KblTransparencyEntry::index},
                       indexFlag | COLORREF(to & 255));
    });
}

// With swap, pixels and entries are both exchanged, so the picture looks the same: for 2 and 5,
// the indices change places, and so do the two colours. Without it, the pixels of from take on the
// colour of to, and entry from becomes a copy of entry to. Images without a palette are refused,
// since count is 0.
int KBLChangeIndexToIndex(HIMAGE image, int from, int to, int swap) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || from == to) return 0;
        const int count = int(writing->pixels->colors.size());
        if (from < 0 || to < 0 || from >= count || to >= count) return 0;
        PixelMemory& pixels = writing.pixels();
        changeIndices(pixels, [&](int index, int, int) {
            return index == from ? to : swap && index == to ? from : index;
        });
        const RGBQUAD old = pixels.colors[size_t(from)];
        pixels.colors[size_t(from)] = pixels.colors[size_t(to)];
        if (swap) pixels.colors[size_t(to)] = old;
        return 1;
    });
}

// Finds the smallest rectangle that contains all pixels other than the background; right and
// bottom are inclusive. Returns 1 if there are no such pixels, and the rectangle then covers the
// whole image. A found rectangle and a failure both return 0.
int KBLGetOptimalRect(RECT* rect, HIMAGE image, unsigned background) {
    if (!rect) return 0;
    *rect = {};
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        const PixelMemory& pixels = reading.pixels();
        *rect = {0, 0, pixels.width - 1, pixels.height - 1};
        if (pixels.colors.empty()) return 0;
        // At 1 bit per pixel, only a low byte of exactly 1 selects index 1, so 255 selects 0.
        const int wanted = pixels.bitsPerPixel == 8   ? int(background & 255)
                           : pixels.bitsPerPixel == 4 ? int(background & 15)
                                                      : int((background & 255) == 1);
        RECT found{pixels.width, pixels.height, -1, -1};
        std::vector<uint8_t> row(size_t(pixels.width));
        const auto other = [&](uint8_t index) { return index != wanted; };
        for (int y = 0; y < pixels.height; ++y) {
            unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
            const auto first = std::find_if(row.begin(), row.end(), other);
            if (first == row.end()) continue;
            const auto last = std::find_if(row.rbegin(), row.rend(), other);
            // If the last hit is in column 6, rend - last is 7, hence the subtraction. Rows are
            // visited in ascending order, so the bottom is simply the latest one.
            found = {std::min(found.left, LONG(first - row.begin())), std::min(found.top, y),
                     std::max(found.right, LONG(row.rend() - last) - 1), y};
        }
        if (found.right < 0) return 1;
        *rect = found;
        return 0;
    });
}

// Pixels of the frame that equal the reference at the offset (x, y) get a common index, which is
// returned. The result is -1 for unsuitable depths, a frame that exceeds the reference, or an
// error.
int KBLCompareImagesAndFillByUniqueColor(HIMAGE frame, HIMAGE reference, int x, int y) {
    int unique = -1;
    const KxlError error = errorOf([&] {
        const ReadLock below(reference);
        const WriteLock writing(frame);
        if (!below || !writing || writing->pixels->bitsPerPixel != 8) return;
        const PixelMemory& picture = below.pixels();
        if (picture.bitsPerPixel != 8 && picture.bitsPerPixel != 24) return;
        if (x < 0 || y < 0 || x + int64_t(writing->pixels->width) > picture.width ||
            y + int64_t(writing->pixels->height) > picture.height)
            return;
        PixelMemory& pixels = writing.pixels();
        const bool marked = writing->transparencyCount == 1;
        if (marked && writing->transparency[0].kind == KblTransparencyEntry::index)
            unique = writing->transparency[0].blue & 255;
        else
            unique = freeIndex(pixels);
        // No pixel uses this index after freeIndex, so its entry can be recoloured without
        // changing the picture. Its old colour needn't be avoided.
        if (!marked) {
            std::vector<RGBQUAD> others = pixels.colors;
            others.erase(others.begin() + unique);
            pixels.colors[size_t(unique)] = unusedColor(others);
        }
        std::vector<uint8_t> row(size_t(picture.width) * 3);
        int loaded = -1;
        // Each reference row is converted once, when the line changes. Pixels that already have
        // the unique index keep it, whether they match or not.
        changeIndices(pixels, [&](int index, int column, int line) {
            if (loaded != line) trueColorRow(picture, picture.row(y + line), row.data());
            loaded = line;
            const uint8_t* color = row.data() + 3 * (x + column);
            return sameColor(pixels.colors[size_t(index)], RGB(color[2], color[1], color[0])) ? unique : index;
        });
    });
    return error == KxlError::none ? unique : -1;
}
