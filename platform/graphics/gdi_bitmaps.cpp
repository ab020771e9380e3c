/*
 * Creates bitmaps and gives access to their pixels and colour tables. The creating functions end
 * in addBitmap(), which wraps pixel memory in a constant object and registers it under a new
 * handle. Only the wrapper is constant: the pixel memory is shared, so writing through
 * CreateDIBSection()'s pointer or SetDIBColorTable() changes the bitmap in place.
 */
#include <cstring>

#include "platform/graphics/context.h"
#include "platform/graphics/dib.h"

namespace {

HBITMAP addBitmap(Pixels pixels, bool monochrome = false) {
    if (!pixels) return nullptr;
    return bitmaps().add(std::make_shared<const BitmapObject>(BitmapObject{std::move(pixels), monochrome}));
}

std::shared_ptr<const BitmapObject> selectedBitmap(HDC dc) {
    auto context = contexts().find(dc);
    return context ? context->state.bitmap.object : nullptr;
}

} // namespace

HBITMAP bitmapFromPixels(Pixels pixels) { return addBitmap(std::move(pixels)); }

Pixels pixelsOfBitmap(HBITMAP bitmap) {
    auto object = bitmaps().find(bitmap);
    return object ? object->pixels : nullptr;
}

HBITMAP CreateDIBSection(const BITMAPINFO& info, void** bits) {
    // Cleared first, so that the caller finds null after any failure below.
    if (bits) *bits = nullptr;
    auto layout = layoutOf(info);
    // The caller gets direct access to the rows, so compressed data and unusual colour masks are
    // refused.
    if (!layout || layout->runLength || !layout->usualMasks()) return nullptr;
    Pixels pixels =
        createPixels({layout->width, layout->height, layout->depth, layout->topDown, layout->fiveSixFive()});
    if (!pixels) return nullptr;
    pixels->colors = colorsOf(info, layout->depth);
    // Points into the bitmap's own memory, so it is valid only as long as those pixels exist.
    if (bits) *bits = pixels->bits;
    return addBitmap(std::move(pixels));
}

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height) {
    auto like = selectedBitmap(dc);
    // Without a selected bitmap to imitate, the result has 32 bits per pixel with the top row
    // first.
    if (!like) return addBitmap(createPixels({width, height, 32, true}));
    const PixelMemory& model = *like->pixels;
    Pixels pixels = createPixels({width, height, model.bitsPerPixel, true, model.fiveSixFive});
    if (pixels) pixels->colors = model.colors;
    return addBitmap(std::move(pixels), like->monochrome);
}

HBITMAP CreateBitmap(int width, int height, int bitsPerPixel, const void* rows) {
    Pixels pixels = createPixels({width, height, bitsPerPixel, true});
    if (!pixels) return nullptr;
    if (rows) {
        // The caller's rows are padded to 16 bits: 17 pixels of 1 bit take (17 + 15) / 16 * 2 = 4
        // bytes. The bitmap's rows may have another length, so they are copied one by one.
        size_t bytes = (size_t(width) * size_t(bitsPerPixel) + 15) / 16 * 2;
        for (int y = 0; y < height; ++y)
            std::memcpy(pixels->row(y), static_cast<const uint8_t*>(rows) + bytes * size_t(y), bytes);
    }
    return addBitmap(std::move(pixels), bitsPerPixel == 1);
}

std::optional<BITMAP> GetBitmapInfo(HBITMAP bitmap) {
    auto object = bitmaps().find(bitmap);
    if (!object) return std::nullopt;
    const PixelMemory& pixels = *object->pixels;
    return BITMAP{pixels.width, pixels.height, pixels.bitsPerPixel, pixels.rowBytes, pixels.bits, pixels.topDown};
}

int SetDIBColorTable(HDC dc, int first, std::span<const RGBQUAD> colors) {
    auto bitmap = selectedBitmap(dc);
    if (!bitmap || first < 0 || size_t(first) >= bitmap->pixels->colors.size()) return 0;
    auto table = std::span(bitmap->pixels->colors).subspan(size_t(first));
    // Colours beyond the table's end are dropped: 10 colours from index 250 on change 6 entries of
    // a table of 256, and 6 is returned.
    size_t count = std::min(table.size(), colors.size());
    std::copy_n(colors.begin(), count, table.begin());
    return int(count);
}
