/*
 * Connects the exported functions with the image store. Calls that can throw run inside
 * kxlExported(), so an invalid size, for which the store throws, reaches the caller as 0. Queries
 * hold a read lock just while they copy a value out.
 */
#include "imaging/core/images.h"

#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "platform/base/memory_block.h"

namespace {
template <typename Measure>
int measured(HIMAGE image, Measure measure) {
    // A result of 0 can mean a missing image as well as one that stayed locked for too long.
    return kxlExported([&] {
        ReadLock reading(image);
        return reading ? int(measure(reading.pixels())) : 0;
    });
}

HGLOBAL packedBitmap(const PixelMemory& pixels) {
    // Counts only the colours in use, so the pixels follow them directly: at 104 for 4 bits, not
    // after all 256 entries.
    const size_t head = headerSize(pixels);
    HGLOBAL block = GlobalAlloc(GHND, head + pixels.byteCount());
    BlockLock<uint8_t> bytes(block);
    if (!bytes) return nullptr;
    BitmapHeader header;
    fillHeader(pixels, header);
    std::memcpy(bytes.get(), &header, head);
    std::memcpy(bytes.get() + head, pixels.bits, pixels.byteCount());
    return block;
}
} // namespace

HIMAGE KBLCreateImage(int width, int height, int bpp) { return KBLCreateImageFast(width, height, bpp, 1); }

// The last parameter has no effect, as newPixels() sets a default palette in any case.
HIMAGE KBLCreateImageFast(int width, int height, int bpp, int) {
    return kxlExported([&] { return createImage(width, height, bpp).release(); });
}

int KBLDeleteImage(HIMAGE image) {
    if (!image) return 0;
    ReleaseImage(image);
    return 1;
}

HBITMAP KBLDeleteImageDetach(HIMAGE image) {
    return kxlExported([&] { return detachBitmap(image); });
}

HBITMAP KBLGetBitmap(HIMAGE image) {
    return kxlExported([&] { return exposeBitmap(image); });
}

uint8_t* KBLGetBits(HIMAGE image) {
    return kxlExported([&] { return exposeBits(image); });
}

BITMAPINFO* KBLGetBitmapInfoHeader(HIMAGE image) {
    return kxlExported([&] { return reinterpret_cast<BITMAPINFO*>(exposeHeader(image)); });
}

HGLOBAL KBLGetGlobalBlock(HIMAGE image) {
    return kxlExported([&]() -> HGLOBAL {
        ReadLock reading(image);
        return reading ? packedBitmap(reading.pixels()) : nullptr;
    });
}

int KBLWidth(HIMAGE image) {
    return measured(image, [](const PixelMemory& pixels) { return pixels.width; });
}

int KBLHeight(HIMAGE image) {
    return measured(image, [](const PixelMemory& pixels) { return pixels.height; });
}

int KBLbpp(HIMAGE image) {
    return measured(image, [](const PixelMemory& pixels) { return pixels.bitsPerPixel; });
}

DWORD KBLSizeImage(HIMAGE image) {
    // Sizes from 2 GB turn negative in measured(), and the conversion to DWORD restores them.
    return DWORD(measured(image, [](const PixelMemory& pixels) { return pixels.byteCount(); }));
}

int KBLGetScanBytes(HIMAGE image) {
    return measured(image, [](const PixelMemory& pixels) { return pixels.rowBytes; });
}

// Rounds up to 32 bits: 5 pixels of 24 bits are 120 bits, (120 + 31) / 32 = 4, so 16 bytes.
int KBLCalcScanBytes(int width, int bpp) { return int((int64_t(width) * bpp + 31) / 32 * 4); }
