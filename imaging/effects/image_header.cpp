/*
 * Wraps the pixels of an image in a header of planes that callers can read and change. For 1, 8
 * and 24 bits the planes point into the image itself; 4-bit pixels are unpacked to one byte each,
 * and they and the palette go back to the image only when KblDeleteImageHeader runs. An alpha
 * image gets a header of its own as the mask, which is created and deleted in the same way.
 */
#include "imaging/effects/image_header.h"

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/effects/transparency.h"

namespace {
std::vector<KblPlane> planesOf(tagKblImageHeader& header, const PixelMemory& pixels, uint8_t* bits) {
    const int stride = int(pixels.rowBytes);
    // The channels are interleaved, so the planes differ only in their first byte, and each steps
    // over 3 bytes per sample.
    if (pixels.bitsPerPixel == 24)
        return {{KblPlane::blue, stride, 3, bits},
                {KblPlane::green, stride, 3, bits + 1},
                {KblPlane::red, stride, 3, bits + 2}};
    if (pixels.bitsPerPixel != 4) return {{KblPlane::index, stride, 1, bits}};
    const size_t width = rowBytesFor(pixels.width, 8);
    // The plane returned below points into this buffer, so it mustn't be resized while the header
    // is in use.
    header.unpacked.resize(width * size_t(pixels.height));
    for (size_t y = 0; y < size_t(pixels.height); ++y)
        unpackIndices(pixels.bits + y * pixels.rowBytes, 4, pixels.width, header.unpacked.data() + y * width);
    return {{KblPlane::index, int(width), 1, header.unpacked.data()}};
}

std::unique_ptr<tagKblImageHeader> headerOver(HIMAGE image) {
    uint8_t* bits = exposeBits(image);
    const ReadLock reading(image);
    if (!bits || !reading) return nullptr;
    const PixelMemory& pixels = reading.pixels();
    const int depth = pixels.bitsPerPixel;
    if (depth > 8 && depth != 24) return nullptr;
    auto header = std::make_unique<tagKblImageHeader>();
    header->image = image;
    header->width = pixels.width;
    header->height = pixels.height;
    // 4-bit pixels count as 8 bits here because planesOf unpacks them.
    header->bitsPerSample = depth == 1 ? 1 : 8;
    header->planes = planesOf(*header, pixels, bits);
    for (const RGBQUAD& color : pixels.colors)
        header->palette.push_back({color.rgbRed, color.rgbGreen, color.rgbBlue});
    header->paletteCount = int(header->palette.size());
    header->writesPalette = !header->palette.empty();
    header->paletteKind = header->palette.empty() ? tagKblImageHeader::none : tagKblImageHeader::colors;
    if (reading->alphaImage) header->mask = headerOver(reading->alphaImage.get());
    if (header->mask && header->mask->bitsPerSample == 1) header->mask->planes[0].kind = KblPlane::transparentBits;
    if (depth <= 8 && reading->transparencyCount > 0 && reading->transparency[0].kind == KblTransparencyEntry::index)
        header->transparentIndex = reading->transparency[0].blue;
    return header;
}

void writeBack(const tagKblImageHeader& header) {
    const WriteLock writing(header.image);
    if (!writing || (header.unpacked.empty() && !header.writesPalette)) return;
    PixelMemory& pixels = writing.pixels();
    for (size_t y = 0; !header.unpacked.empty() && y < size_t(pixels.height); ++y)
        packIndices(header.unpacked.data() + y * size_t(header.planes[0].rowStride), 4, pixels.width,
                    pixels.bits + y * pixels.rowBytes);
    // The image's own palette is a limit too, since users of the header can change paletteCount.
    for (size_t i = 0; header.writesPalette && i < size_t(header.paletteCount) && i < pixels.colors.size(); ++i) {
        const KblPaletteColor& color = header.palette[i];
        pixels.colors[i] = {color.blue, color.green, color.red, pixels.colors[i].rgbReserved};
    }
}
} // namespace

tagKblImageHeader* KblCreateImageHeader(HIMAGE image) {
    return kxlExported([&] { return headerOver(image).release(); });
}

void KblDeleteImageHeader(tagKblImageHeader* header) {
    kxlExported([&] {
        // Takes ownership first, so that the header is freed even if writeBack throws.
        const std::unique_ptr<tagKblImageHeader> owned(header);
        if (!header) return;
        writeBack(*header);
        // The recursive call also writes back the changes of the mask, which its destructor alone
        // wouldn't do. It ends at a null mask.
        KblDeleteImageHeader(header->mask.release());
    });
}

int KblCreateSubImage(int, int) { return 0; }
