/*
 * Turns packed bitmaps, bitmap handles, clipboard contents and existing images into new images,
 * and puts images on the clipboard. Packed bitmaps get a file header in front and go through the
 * normal BMP reader; bitmap handles are converted directly. Copies start with copyOf(), which
 * shares pixels where it can; KblImageDuplicate() then adds format, Exif data and pages. New
 * images stay in an OwnedImage until they are complete, so an exception on the way deletes them,
 * and release() passes them to the caller.
 */
#include "imaging/core/image_sources.h"

#include "imaging/core/formats.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/codec.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/masks.h"
#include "imaging/core/opened_clipboard.h"
#include "imaging/core/pages.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "platform/base/memory_block.h"

namespace {
// A packed bitmap is a bitmap file without the file header. This stream adds the header.
class PackedBitmap : public ByteStream {
public:
    // Works out where the pixels start, which a bitmap file states at offset 10. 8 bits with
    // biClrUsed 2 give 14 + 40 + 2 * 4 = 62; biClrUsed 0 means the full 256 colours, so 14 + 40 +
    // 1024 = 1078. Headers shorter than 40 bytes are refused.
    explicit PackedBitmap(std::span<const uint8_t> block)
        : block(block) {
        BITMAPINFOHEADER info;
        if (block.size() < sizeof info) throw KxlError::read;
        std::memcpy(&info, block.data(), sizeof info);
        if (info.biSize < sizeof info) throw KxlError::unsupported;
        const uint64_t colors = info.biClrUsed ? info.biClrUsed : info.biBitCount <= 8 ? 1u << info.biBitCount : 0;
        // Separate masks, 3 * 4 bytes, follow only a 40 byte header; longer ones contain them.
        const uint32_t masks = info.biCompression == BI_BITFIELDS && info.biSize == sizeof info ? 12 : 0;
        const auto start = uint32_t(sizeof head + info.biSize + masks + colors * sizeof(RGBQUAD));
        std::memcpy(head, "BM", 2);
        std::memcpy(head + 10, &start, sizeof start);
    }

private:
    // Doesn't read across the end of the header: 20 bytes asked for at position 10 give 4, and a
    // read at 14 goes on with the first byte of the block. Returns 0 at the end.
    size_t readAt(uint64_t position, void* to, size_t count) override {
        const bool inHead = position < sizeof head;
        const auto part = inHead ? std::span<const uint8_t>(head) : block;
        const uint64_t from = inHead ? position : position - sizeof head;
        if (from >= part.size()) return 0;
        count = std::min(count, part.size() - size_t(from));
        std::memcpy(to, part.data() + from, count);
        return count;
    }
    void writeAt(uint64_t, const void*, size_t) override { throw KxlError::write; }
    uint64_t length() override { return sizeof head + block.size(); }

    std::span<const uint8_t> block;
    uint8_t head[14] = {};
};

Pixels upright(Pixels pixels) {
    if (!pixels || !pixels->topDown) return pixels;
    const Pixels turned = newPixels(pixels->width, pixels->height, pixels->bitsPerPixel);
    // newPixels() has set default colours, which must give way to the bitmap's own.
    turned->colors = pixels->colors;
    for (int y = 0; y < pixels->height; ++y)
        std::memcpy(turned->row(y), pixels->row(y), pixels->rowBytes);
    return turned;
}

// Black is the part that all three inks share, and is taken out of each. Red 200, green 100, blue
// 50 give cyan 55, magenta 155, yellow 205, so black is 55 and the others are left with 0, 100 and
// 150. Unknown inks give 0.
int inkOf(int ink, RGBQUAD color) {
    const int cyan = 255 - color.rgbRed, magenta = 255 - color.rgbGreen, yellow = 255 - color.rgbBlue;
    const int black = std::min({cyan, magenta, yellow});
    switch (ink) {
    case 2: return cyan - black;
    case 3: return magenta - black;
    case 4: return yellow - black;
    case 5: return black;
    default: return 0;
    }
}

OwnedImage copyOf(HIMAGE source) {
    const ReadLock reading(source);
    if (!reading) throw KxlError::badArgument;
    OwnedImage copy = createImage(sharedPixels(reading));
    WriteLock writing(copy.get());
    writing->transparency = reading->transparency;
    writing->transparencyCount = reading->transparencyCount;
    writing->rotateAngle = reading->rotateAngle;
    // The alpha image is copied as well, so that each image releases a handle of its own.
    if (reading->alphaImage) writing->alphaImage = copyOf(reading->alphaImage.get());
    return copy;
}
} // namespace

OwnedImage imageOfPackedBitmap(std::span<const uint8_t> block) {
    PackedBitmap stream(block);
    KblLoadRequest request;
    request.request = requestImage;
    findCodec(bmpFormat)->reader->read(stream, request, Transfer(Transfer::load));
    return std::move(request.image);
}

HIMAGE KBLCreateImageFromGlobal(HGLOBAL packedBitmap) {
    return kxlExported([&]() -> HIMAGE {
        const BlockLock<uint8_t> bytes(packedBitmap);
        return bytes ? imageOfPackedBitmap({bytes.get(), bytes.size()}).release() : HIMAGE(0);
    });
}

HIMAGE KBLCreateImageFromBitmap(HBITMAP bitmap) {
    return kxlExported([&]() -> HIMAGE {
        const Pixels source = pixelsOfBitmap(bitmap);
        if (!source || source->width > maxSide || source->height > maxSide) return 0;
        // Callers may still draw on the bitmap, so its pixels are copied.
        return createImage(source->bitsPerPixel > 8 ? trueColor(*source) : upright(copyPixels(*source))).release();
    });
}

HIMAGE KBLCreateImageFromClipboard(HWND owner) {
    return kxlExported([&]() -> HIMAGE {
        const OpenedClipboard clipboard(owner);
        if (!clipboard) return 0;
        // Handles from the clipboard still belong to it, so they aren't freed here; the image gets
        // its own pixels.
        if (IsClipboardFormatAvailable(CF_DIB))
            return KBLCreateImageFromGlobal(static_cast<HGLOBAL>(GetClipboardData(CF_DIB)));
        if (IsClipboardFormatAvailable(CF_BITMAP))
            return KBLCreateImageFromBitmap(static_cast<HBITMAP>(GetClipboardData(CF_BITMAP)));
        return 0;
    });
}

int KBLCopyImageToClipboard(HWND owner, HIMAGE image, int format, int empty) {
    return kxlExported([&] {
        // Checked before the clipboard is opened, so that a wrong handle or format doesn't empty
        // it.
        if (!ReadLock(image) || (format != CF_DIB && format != CF_BITMAP)) return 0;
        const OpenedClipboard clipboard(owner);
        if (!clipboard || (empty && !EmptyClipboard())) return 0;
        if (format == CF_DIB) {
            HGLOBAL block = KBLGetGlobalBlock(image);
            // On success the clipboard owns the block; otherwise it has to be freed here.
            if (block && SetClipboardData(CF_DIB, block)) return 1;
            GlobalFree(block);
        } else {
            // detachBitmap() gives up the image along with its bitmap, so it gets a copy and the
            // caller's image stays.
            HBITMAP bitmap = detachBitmap(copyOf(image).release());
            if (bitmap && SetClipboardData(CF_BITMAP, bitmap)) return 1;
            DeleteObject(bitmap);
        }
        return 0;
    });
}

HIMAGE KBLCreateImageAttach(HBITMAP bitmap) {
    return kxlExported([&] { return attachBitmap(bitmap).release(); });
}

HIMAGE KBLCreateImageFrom(HIMAGE source, int share) {
    return kxlExported([&] { return (share ? shareImage(source) : copyOf(source)).release(); });
}

HIMAGE KblImageDuplicate(HIMAGE image) {
    return kxlExported([&] {
        OwnedImage copy = copyOf(image);
        KblTransferFormatData(image, copy.get());
        KblTransferExifData(image, copy.get());
        // The copy itself is page 1. Each further page goes behind the one before it and takes
        // over the resolution, but no Exif data or format.
        for (int page = 2; page <= KblGetPageCount(image); ++page) {
            OwnedImage added = copyOf(KblGetPage(image, page));
            TransferImageInfoBlock(KblGetPage(image, page), added.get());
            if (!KblAddPage(copy.get(), added.get(), page - 1)) throw KxlError::failed;
            // The copy now holds the page. Until here, a failure deletes both.
            added.release();
        }
        return copy.release();
    });
}

HIMAGE KBLCreateMaskImageFrom(HIMAGE source, const KblTransparencyEntry* entries, int count) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(source);
        if (!reading || !entries || count < 1) return 0;
        OwnedImage mask = createImage(maskOf(reading.pixels(), {entries, size_t(count)}));
        WriteLock(mask.get())->rotateAngle = reading->rotateAngle;
        return mask.release();
    });
}

HIMAGE KBLCreateImageSeparateColor(HIMAGE source, int ink, int positive) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(source);
        if (!reading) return 0;
        const PixelMemory& pixels = reading.pixels();
        const Pixels grey = newPixels(pixels.width, pixels.height, 8);
        // With a grey ramp as palette, the ink amounts can be stored directly as pixel values.
        setGreyRamp(*grey);
        std::vector<uint8_t> colors(size_t(pixels.width) * 3);
        for (int y = 0; y < pixels.height; ++y) {
            trueColorRow(pixels, pixels.row(y), colors.data());
            uint8_t* out = grey->row(y);
            for (size_t x = 0; x < colors.size(); x += 3) {
                const int amount = inkOf(ink, {colors[x], colors[x + 1], colors[x + 2], 0});
                *out++ = uint8_t(positive ? amount : 255 - amount);
            }
        }
        return createImage(grey).release();
    });
}
