/*
 * Cuts out, mirrors and inverts pictures, and keeps the data that depends on positions in step.
 * Cropping builds a new picture under a read lock and gives it to the caller, while flipping and
 * inverting change the picture in place under a write lock. Pixels smaller than a byte are
 * unpacked to one index per byte, rearranged and packed again.
 */
#include <algorithm>
#include <cstring>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"

namespace {
// Limits the range to 0 to size - 1; both ends are included.
void bound(int& from, int& to, int size) {
    // The ends may come in either order. A range completely outside shrinks to the nearest pixel:
    // 150 to 200 becomes 99 to 99 for size 100. The result is thus never empty, provided that size
    // is at least 1.
    if (to < from) std::swap(from, to);
    from = std::clamp(from, 0, size - 1);
    to = std::clamp(to, 0, size - 1);
}

Pixels part(const PixelMemory& source, int left, int top, int width, int height) {
    const int bits = source.bitsPerPixel;
    // Rows with 16 bits are read through trueColorRow, which gives three bytes per pixel, so the
    // result has 24 bits.
    const Pixels result = newPixels(width, height, bits == 16 ? 24 : bits);
    result->colors = source.colors;
    std::vector<uint8_t> row(size_t(source.width) * 3);
    for (int y = 0; y < height; ++y) {
        const uint8_t* from = source.row(top + y);
        if (bits == 16) {
            trueColorRow(source, from, row.data());
            std::copy_n(row.data() + 3 * left, 3 * width, result->row(y));
        } else if (bits >= 8) {
            std::memcpy(result->row(y), from + left * bits / 8, size_t(width * bits / 8));
        } else {
            // The left edge can be in the middle of a byte, so the pixels can't simply be copied.
            unpackIndices(from, bits, source.width, row.data());
            packIndices(row.data() + left, bits, width, result->row(y));
        }
    }
    return result;
}

void mirrorRows(PixelMemory& pixels) {
    const int bits = pixels.bitsPerPixel, bytes = bits / 8;
    std::vector<uint8_t> row(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* line = pixels.row(y);
        if (bits < 8) {
            unpackIndices(line, bits, pixels.width, row.data());
            std::reverse(row.begin(), row.end());
            packIndices(row.data(), bits, pixels.width, line);
        } else {
            // Swaps whole pixels from both ends, so the bytes within a pixel keep their order.
            // With an odd width the middle pixel stays.
            for (uint8_t *left = line, *right = line + (pixels.width - 1) * bytes; left < right;
                 left += bytes, right -= bytes)
                std::swap_ranges(left, left + bytes, right);
        }
    }
}
} // namespace

HIMAGE KBLCropImage(HIMAGE image, int left, int top, int right, int bottom) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading) return 0;
        const PixelMemory& source = reading.pixels();
        bound(left, right, source.width);
        bound(top, bottom, source.height);
        // Both edges belong to the result, hence the + 1: left 2 and right 4 give a width of 3.
        OwnedImage result = createImage(part(source, left, top, right - left + 1, bottom - top + 1));
        KblTransferExifData(image, result.get());
        KblTransferFormatData(image, result.get());
        return result.release();
    });
}

HIMAGE KBLCropImageEx(HIMAGE image, int left, int top, int right, int bottom, int withTransparency) {
    return kxlExported([&] {
        OwnedImage result(KBLCropImage(image, left, top, right, bottom));
        if (result && withTransparency) {
            const ReadLock reading(image);
            if (!reading) throw KxlError::failed;
            const std::span entries(reading->transparency.data(), size_t(reading->transparencyCount));
            // A transparent region is stored as one of its points. Cropping can remove this point or split the region.
            const bool hasRegion =
                std::ranges::count(entries, KblTransparencyEntry::region, &KblTransparencyEntry::kind) > 0;
            // Without regions, the entries don't depend on positions and can be taken over
            // unchanged.
            if (!hasRegion) KBLSetImageTransparent(result.get(), entries.data(), int(entries.size()));
            // With a region, the opacity of the complete picture is worked out first and then
            // cropped like the picture itself. Otherwise a mask the picture already has is
            // cropped.
            const OwnedImage all = hasRegion ? createImage(opacityOf(*reading)) : OwnedImage();
            if (const HIMAGE mask = hasRegion ? all.get() : KBLGetImageTransparentImageEx(image)) {
                OwnedImage cut(KBLCropImage(mask, left, top, right, bottom));
                if (!KBLSetImageTransparentEx(result.get(), cut.get())) throw KxlError::failed;
                // After success the mask belongs to the result, so cut must let go of it. If
                // setting it fails, cut still owns the mask and frees it.
                cut.release();
            }
        }
        return result.release();
    });
}

// Bit 1 of flags mirrors left and right, bit 2 top and bottom, and 3 does both.
int KBLFlipImage(HIMAGE image, int flags) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing) return 0;
        PixelMemory& pixels = writing.pixels();
        // Stops at half the height, since going on would swap the rows back. With an odd height
        // the middle row stays.
        for (int y = 0; flags & 2 && y < pixels.height / 2; ++y)
            std::swap_ranges(pixels.row(y), pixels.row(y) + pixels.rowBytes, pixels.row(pixels.height - 1 - y));
        if (flags & 1) mirrorRows(pixels);
        for (KblTransparencyEntry& entry : writing->transparency) {
            if (entry.kind != KblTransparencyEntry::region) continue; // regions are defined by a point inside them
            // The point must move with its region: in a width of 10, x = 2 becomes 7.
            if (flags & 1) entry.seedX = pixels.width - 1 - entry.seedX;
            if (flags & 2) entry.seedY = pixels.height - 1 - entry.seedY;
        }
        // The attached pictures must be flipped too, or they would no longer match the pixels.
        for (const OwnedImage* own : {&writing->maskImage, &writing->alphaImage, &writing->rotatedImage})
            if (*own) KBLFlipImage(own->get(), flags);
        return 1;
    });
}

int KBLInvert(HIMAGE image) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing) return 0;
        PixelMemory& pixels = writing.pixels();
        if (pixels.bitsPerPixel == 4 || pixels.bitsPerPixel == 8) {
            // With 4 or 8 bits only the palette is inverted, so the indices keep their meaning.
            // Level 200 becomes 55.
            for (RGBQUAD& color : pixels.colors)
                color = {BYTE(~color.rgbBlue), BYTE(~color.rgbGreen), BYTE(~color.rgbRed), color.rgbReserved};
        } else {
            // Inverting the bits turns each level into its distance from the maximum. With 1 bit
            // per pixel, the two indices change places and the palette stays.
            std::transform(pixels.bits, pixels.bits + pixels.byteCount(), pixels.bits,
                           [](uint8_t byte) { return uint8_t(~byte); });
        }
        return 1;
    });
}
