/*
 * Makes small versions of pictures that fit into a box. KxlNormalizePreviewSize works out the size
 * and lets averaged() draw with GDI's halftone stretching; previewWithin adds the sharpening, and
 * KBLLoadImagePreviewOffset supplies a picture from a file. Ownership moves along this chain
 * through release(), so each image has one owner at a time.
 */
#include <algorithm>

#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/selected_context.h"
#include "imaging/core/transfer.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/previews.h"

OwnedImage averaged(const PixelMemory& source, SIZE size) {
    const Pixels target = newPixels(size.cx, size.cy, 24);
    const SelectedContext<HBITMAP> dc(bitmapFromPixels(target));
    SetStretchBltMode(dc, HALFTONE);
    BitmapHeader header;
    fillHeader(source, header);
    // Reduces and converts to 24 bits in one call; the header describes the source's own format.
    StretchDIBits(dc, 0, 0, size.cx, size.cy, 0, 0, source.width, source.height, source.bits,
                  reinterpret_cast<const BITMAPINFO&>(header), SRCCOPY);
    return createImage(target);
}

HIMAGE KxlNormalizePreviewSize(HIMAGE image, int maxWidth, int maxHeight, int consume) {
    // Takes ownership before anything can fail, so a consumed image is also deleted on errors.
    // Being outside the lambda, it outlives the read lock. Without `consume` it is empty, and
    // release() below returns 0 for a picture that fits.
    OwnedImage used(consume ? image : HIMAGE(0));
    return kxlExported([&]() -> HIMAGE {
        ReadLock reading(image);
        if (!reading || maxWidth < 1 || maxHeight < 1) return 0;
        const int width = reading.pixels().width, height = reading.pixels().height;
        if (width <= maxWidth && height <= maxHeight) return used.release();
        // The smaller factor decides, and its side gets the exact limit: 4000 x 2000 in a box of
        // 400 x 400 becomes 400 x 200. A very flat picture such as 10000 x 5 in 100 x 100 would
        // get height 0, hence the minimum of 1.
        const double byWidth = double(maxWidth) / width, byHeight = double(maxHeight) / height;
        const int newWidth = byWidth < byHeight ? maxWidth : std::max(1, int(width * byHeight));
        const int newHeight = byWidth < byHeight ? std::max(1, int(byWidth * height)) : maxHeight;
        OwnedImage smaller = averaged(reading.pixels(), {newWidth, newHeight});
        // The new image doesn't know that its source was loaded only in part, so this one flag is
        // carried over.
        WriteLock(smaller.get())->format.flags = reading->format.flags & tagKxlFormatInfo::incomplete;
        return smaller.release();
    });
}

OwnedImage previewWithin(OwnedImage image, int maxWidth, int maxHeight) {
    OwnedImage preview(KxlNormalizePreviewSize(image.release(), maxWidth, maxHeight, 1));
    // A reduced picture reaches the limit on at least one side. One that is smaller than the box
    // on both sides was not reduced and stays unsharpened.
    if (KBLWidth(preview.get()) >= maxWidth || KBLHeight(preview.get()) >= maxHeight)
        KblAIPSharpen(preview.get(), 0.75, 1, 0); // compensates the loss of sharpness by reducing
    return preview;
}

HIMAGE KBLLoadImagePreviewOffset(HWND parent, const char* path, int64_t offset, int maxWidth, int maxHeight,
                                 KblYield yield) {
    return kxlExported([&]() -> HIMAGE {
        if (!path || maxWidth < 1 || maxHeight < 1) return 0;
        const Transfer transfer(Transfer::load, {.yield = yield});
        FileStream file(path, uint64_t(offset));
        const NamedFile named{formatOfExtension(path), offset != 0, parent};
        // The box is also given to the reader, but previewWithin still ensures the final size.
        return previewWithin(readForPreview(file, named, {maxWidth, maxHeight}, transfer), maxWidth, maxHeight)
            .release();
    });
}
