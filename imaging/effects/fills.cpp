/*
 * Fills whole images, rectangles, or the pixels chosen by a mask or an alpha image. The exported
 * functions run their work through kxlExported(), lock the images, and return 0 before changing
 * anything if a lock fails or the depth is unsuitable. Most pixels of 8 bits and more are written
 * by put(), which takes the colour of an 8-bit image as an index. Functions that accept real
 * colours for palette images therefore look up the nearest index first.
 */
#include "imaging/effects/fills.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/image_view.h"

namespace {
// Alternates between two values after `length` calls. If the first count is 0 or less, it never changes.
template <typename Value>
class Alternation {
public:
    // With a length of 3 and an offset of 1, the first value is returned twice, then each value
    // three times in turn.
    Alternation(int length, int offset, Value first, Value second)
        : length(length)
        , left(length - offset)
        , current(first)
        , other(second) {}
    Value next() {
        // Saved before the swap, which must only affect the next call.
        const Value value = current;
        if (--left == 0) {
            left = length;
            std::swap(current, other);
        }
        return value;
    }

private:
    const int length;
    int left;
    Value current, other;
};

// Stores the low byte of the colour as an index, or the channels in the order blue, green, red.
// The fourth byte of 32-bit pixels is left alone.
void put(uint8_t* pixel, int bytes, COLORREF color) {
    pixel[0] = bytes == 1 ? uint8_t(color) : GetBValue(color);
    if (bytes == 1) return;
    pixel[1] = GetGValue(color);
    pixel[2] = GetRValue(color);
}

std::vector<uint8_t> cellRow(const ImageView& view, int cellWidth, int offset, COLORREF first, COLORREF second) {
    // Starts with zeros, so the fourth byte of 32-bit pixels is 0 in the finished row and is
    // copied to the image like that.
    std::vector<uint8_t> row(size_t(view.w) * size_t(view.stepX));
    Alternation colors(cellWidth, offset, first, second);
    for (int x = 0; x < view.w; ++x)
        put(row.data() + x * view.stepX, view.stepX, colors.next());
    return row;
}

bool isColor(int bitsPerPixel) { return bitsPerPixel == 24 || bitsPerPixel == 32; }
} // namespace

int KBLFillImageByChessBoard(HIMAGE image, int cellWidth, int cellHeight, int offsetX, int offsetY, COLORREF first,
                             COLORREF second) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || !isColor(writing->pixels->bitsPerPixel)) return 0;
        // A size of 0 means no change in that direction. Without a width, the whole image gets the
        // second colour; without a height, the first one.
        if (cellWidth == 0)
            first = second;
        else if (cellHeight == 0)
            second = first;
        if (cellWidth > 0 && cellHeight > 0) {
            // Whole cells that the offset skips only matter by their number: an odd one swaps the
            // colours. For cells of 10 x 10 and an offset of 15, 0, the image starts with the
            // second colour, and 5 pixels of that cell remain. This has to happen before the
            // offsets are reduced.
            if ((offsetX / cellWidth + offsetY / cellHeight) % 2) std::swap(first, second);
            offsetX %= cellWidth;
            offsetY %= cellHeight;
        }
        ImageView view = viewOf(writing.pixels());
        // There are only two different rows, one starting with each colour, so they are built once
        // and copied.
        const std::vector<uint8_t> rows[] = {cellRow(view, cellWidth, offsetX, first, second),
                                             cellRow(view, cellWidth, offsetX, second, first)};
        Alternation which(cellHeight, offsetY, 0, 1);
        for (int y = 0; y < view.h; ++y)
            std::memcpy(view.row(y), rows[which.next()].data(), rows[0].size());
        return 1;
    });
}

int KBLFillImageByIndexColor(HIMAGE image, int index) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || writing->pixels->bitsPerPixel > 8) return 0;
        PixelMemory& pixels = writing.pixels();
        // Repeats the index in all pixels of a byte. For 4 bits, index 5 becomes 5 * 17 = 0x55.
        // For 1 bit, index 1 gives -1, a byte with all bits set, and any other index gives 0.
        const int byte = pixels.bitsPerPixel == 8   ? index
                         : pixels.bitsPerPixel == 4 ? (index & 15) * 17
                                                    : -(index == 1);
        std::memset(pixels.bits, byte, pixels.byteCount());
        return 1;
    });
}

int KBLFillImageByRGBColor(HIMAGE image, COLORREF color) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        // With equal colours the cells can't be seen, so their size doesn't matter. Images of 16
        // bits are rejected there.
        if (reading.pixels().bitsPerPixel > 8) return KBLFillImageByChessBoard(image, 50, 50, 0, 0, color, color);
        return KBLFillImageByIndexColor(image, KBLGetNearestColorIndex(image, color));
    });
}

int KBLFillImageByRGBColor2(HIMAGE image, COLORREF color, int left, int top, int right, int bottom) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || (writing->pixels->bitsPerPixel != 8 && !isColor(writing->pixels->bitsPerPixel))) return 0;
        // From here on, the colour is an index, as put() expects for one byte per pixel.
        if (writing->pixels->bitsPerPixel == 8) color = COLORREF(KBLGetNearestColorIndex(image, color));
        ImageView view = viewOf(writing.pixels());
        // Clips the rectangle to the image: -5 to 3 fills columns 0 to 3. Nothing is filled if the
        // rectangle is outside or its edges are reversed, but the result is still 1.
        for (int y = std::max(top, 0); y <= std::min(bottom, view.h - 1); ++y)
            for (int x = std::max(left, 0); x <= std::min(right, view.w - 1); ++x)
                put(view.row(y) + x * view.stepX, view.stepX, color);
        return 1;
    });
}

int KBLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color) {
    return kxlExported([&] {
        const ReadLock selection(mask);
        const WriteLock writing(image);
        if (!selection || !writing || selection.pixels().bitsPerPixel != 1 ||
            selection.pixels().width != writing->pixels->width ||
            selection.pixels().height != writing->pixels->height || writing->pixels->bitsPerPixel == 16)
            return 0;
        PixelMemory& pixels = writing.pixels();
        const int width = pixels.width, bits = pixels.bitsPerPixel;
        // The indices are initialised from the other vector just to get the same size.
        std::vector<uint8_t> set(size_t(pixels.width)), indices(set);
        for (int y = 0; y < pixels.height; ++y) {
            unpackIndices(selection.pixels().row(y), 1, width, set.data());
            uint8_t* row = pixels.row(y);
            // Several of these pixels share a byte, so the row is unpacked, changed and packed
            // again, which keeps the pixels that aren't selected.
            if (bits < 8) unpackIndices(row, bits, width, indices.data());
            for (int x = 0; x < width; ++x) {
                if (!set[size_t(x)]) continue;
                if (bits >= 8)
                    put(row + x * bits / 8, bits / 8, color);
                else
                    indices[size_t(x)] = bits == 1 ? uint8_t(color) == 1 : color & 15;
            }
            if (bits < 8) packIndices(indices.data(), bits, width, row);
        }
        return 1;
    });
}

int KBLImageClearByAlpha(HIMAGE image, HIMAGE alpha, int x, int y, COLORREF color) {
    return kxlExported([&] {
        const ReadLock levels(alpha);
        const WriteLock writing(image);
        if (!levels || !writing || levels.pixels().bitsPerPixel != 8) return 0;
        if (writing->pixels->bitsPerPixel != 8 && !isColor(writing->pixels->bitsPerPixel)) return 0;
        ImageView view = viewOf(writing.pixels());
        const PixelMemory& placed = levels.pixels();
        for (int v = 0; v < view.h; ++v) {
            // 64 bits, since the difference can exceed the range of int for extreme positions.
            const int64_t row = int64_t(v) - y;
            // Null marks a row above or below the alpha image, in which all pixels are filled.
            // With y = 10, this applies to rows 0 to 9.
            const uint8_t* under = row >= 0 && row < placed.height ? placed.row(int(row)) : nullptr;
            for (int u = 0; u < view.w; ++u) {
                const int64_t column = int64_t(u) - x;
                if (!under || column < 0 || column >= placed.width || under[column] == 255)
                    put(view.row(v) + u * view.stepX, view.stepX, color);
            }
        }
        return 1;
    });
}
