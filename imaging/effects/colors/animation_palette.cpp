/*
 * Calculates a palette of 256 colours for an image, with the entry for transparency at the
 * beginning. An animation has its frames drawn on one sheet, which is then reduced to a common
 * palette. A single image keeps its own colours, and only their order and the transparent entry
 * change. Both ways work on a copy of the caller's palette, which is written back only on success.
 */
#include <algorithm>
#include <cstring>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/mask_tools.h"
#include "imaging/effects/transparency.h"

namespace {
constexpr int64_t enoughPixels = 1000000;

// Follows the links from frame to frame, holding a read lock only while a frame's link is fetched.
// A frame that can't be locked ends the list.
std::vector<HIMAGE> framesOf(HIMAGE image) {
    std::vector<HIMAGE> frames;
    while (image) {
        const ReadLock reading(image);
        if (!reading) break;
        frames.push_back(image);
        image = reading->nextFrame.get();
    }
    return frames;
}

// Draws the frames one below the other on a white background, as many as fit.
OwnedImage sheetOf(const std::vector<HIMAGE>& frames) {
    int width = 0, height = 1;
    for (const HIMAGE frame : frames) {
        width = std::max(width, KBLWidth(frame));
        // The area is tested before a frame is added, so the last one may exceed the limit.
        // Starting at 1 keeps the height from ever being 0.
        if (int64_t(height) * width < enoughPixels) height += KBLHeight(frame);
    }
    const Pixels sheet = newPixels(width, std::min(height, maxSide), 24);
    std::memset(sheet->bits, 255, sheet->byteCount());
    const BITMAPINFOHEADER info{.biWidth = sheet->width, .biHeight = sheet->height, .biBitCount = 24};
    int top = 0;
    for (const HIMAGE frame : frames) {
        const ReadLock reading(frame);
        if (!reading || top >= sheet->height) break;
        const PixelMemory& pixels = reading.pixels();
        if (KBLIsImageTransparent(frame)) {
            KBLStretchBltTransparent(0, &info, sheet->bits, 0, top, pixels.width, top + pixels.height, frame, 1, 0, 0,
                                     1, 0);
        } else {
            // The height is limited to maxSide, so the last frame may be cut off at the bottom of
            // the sheet.
            for (int y = 0; y < std::min(pixels.height, sheet->height - top); ++y)
                trueColorRow(pixels, pixels.row(y), sheet->row(top + y));
        }
        top += pixels.height;
    }
    return createImage(sheet);
}

void copyColors(HIMAGE image, PALETTEENTRY* palette) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::failed;
    for (const RGBQUAD& color : reading.pixels().colors)
        *palette++ = {color.rgbRed, color.rgbGreen, color.rgbBlue, 0};
}

void makeForFrames(const std::vector<HIMAGE>& frames, PALETTEENTRY* palette) {
    const OwnedImage sheet = sheetOf(frames);
    int count = 0;
    OwnedImage reduced(KBLColorConvert24to8(sheet.get(), 0, 0, 0, &count));
    // Up to 253 colours are used as they are. Above that, the sheet is converted again with a
    // palette of its own whose last entry, 255, is left free.
    if (count > 253) {
        reduced = convertColors(sheet.get(), 8, {.ownPalette = true, .leavesLastFree = true});
        count = 255;
    }
    copyColors(reduced.get(), palette);
    // Brings the entry behind the counted colours to the front and puts the former first colour in
    // its place: with 10 colours, entries 0 and 10 change places.
    std::swap(palette[0], palette[count]);
}

// Moves the transparent entry to the beginning and gives it a unique colour.
void makeForOne(HIMAGE image, PALETTEENTRY* palette) {
    const ReadLock reading(image);
    const int depth = reading.pixels().bitsPerPixel;
    copyColors(image, palette);
    // These indices apply only if the image has no index of its own as its first transparency
    // entry; such an index is stored in the blue field.
    int index = depth == 8 ? 238 : depth == 4 ? 15 : 1;
    if (reading->transparencyCount > 0 && reading->transparency[0].kind == KblTransparencyEntry::index)
        index = reading->transparency[0].blue & 255;
    if (index == 0) return;
    std::swap(palette[0], palette[index]);
    BYTE grey = 255;
    // Goes down from white to the first grey that no other entry has. It finds one in any case,
    // since 255 entries can't take up all 256 greys.
    while (std::any_of(palette + 1, palette + 256, [&](const PALETTEENTRY& one) {
        return one.peRed == grey && one.peGreen == grey && one.peBlue == grey;
    }))
        --grey;
    palette[0] = {grey, grey, grey, 0};
}
} // namespace

int KBLCalculateOptimPalette256(HIMAGE image, PALETTEENTRY* palette) {
    if (!palette) return -1;
    const KxlError error = errorOf([&] {
        const std::vector<HIMAGE> frames = framesOf(image);
        if (frames.empty()) throw KxlError::badArgument;
        PALETTEENTRY result[256];
        // Starts from the caller's entries, because an image with fewer than 256 colours
        // overwrites only the first ones.
        std::copy_n(palette, 256, result);
        frames.size() > 1 ? makeForFrames(frames, result) : makeForOne(image, result);
        std::copy_n(result, 256, palette);
    });
    return error == KxlError::none ? 0 : -1;
}
