/*
 * Creates resized copies of images, fits sizes into a box and passes compression calls on to zlib.
 * Method 0 repeats or skips pixels and works on palette indices; the other methods go to
 * IPLResize() after 16-bit pictures have been converted to true colour. The source stays locked
 * for reading until the copy is complete, and the caller owns the new image.
 */
#include <algorithm>
#include <vector>

#include <zlib.h>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/resample.h"

namespace {
// Palette indices can't be mixed, only repeated or skipped.
Pixels nearestPixels(const PixelMemory& source, int width, int height) {
    const int bits = source.bitsPerPixel;
    // The converted picture has another depth, so this recursion ends after one step and the
    // result isn't in 16 bits.
    if (bits == 16) return nearestPixels(*trueColor(source), width, height);
    const Pixels result = newPixels(width, height, bits);
    result->colors = source.colors;
    if (bits >= 8) {
        resample(viewOf(source), viewOf(*result), Sampling::nearest);
        return result;
    }
    // Below 8 bits several pixels share a byte, so a row is unpacked to one index per byte, picked
    // from and packed again.
    std::vector<uint8_t> row(size_t(source.width)), taken(size_t(result->width));
    for (int y = 0; y < height; ++y) {
        // Takes the source row under the middle of the target row. From 10 rows to 4, the rows 1,
        // 3, 6 and 8 are used. The product is computed in 64 bits so that it can't overflow with
        // large sizes.
        const int from = int((2 * int64_t(y) + 1) * source.height / (2 * height));
        unpackIndices(source.row(from), bits, source.width, row.data());
        for (int x = 0; x < width; ++x)
            taken[size_t(x)] = row[size_t((2 * int64_t(x) + 1) * source.width / (2 * width))];
        packIndices(taken.data(), bits, width, result->row(y));
    }
    return result;
}

OwnedImage resized(const ReadLock& reading, HIMAGE image, int width, int height, int method) {
    const PixelMemory& source = reading.pixels();
    if (width == source.width && height == source.height) return OwnedImage(KBLCreateImageFrom(image, 0));
    if (method == 0) return createImage(nearestPixels(source, width, height));
    // Mixing would need colours instead of indices, so palette images fail here. Those with 1 bit
    // go on to IPLResize().
    if (source.bitsPerPixel > 1 && source.bitsPerPixel < 9) return {};
    if (source.bitsPerPixel == 16) {
        const OwnedImage colors = createImage(trueColor(source));
        // The nested call has its own lock on the converted image, which must live until the call
        // returns.
        return resized(ReadLock(colors.get()), colors.get(), width, height, method);
    }
    OwnedImage result = createImage(width, height, source.bitsPerPixel);
    if (!IPLResize(image, result.get(), width, height, method)) return {};
    return result;
}
} // namespace

HIMAGE KBLNewSizeImage(HIMAGE image, int width, int height, KblYield yield) {
    return KBLNewSizeImageEx(image, width, height, 0, yield);
}

HIMAGE KBLNewSizeImageEx(HIMAGE image, int width, int height, int method, KblYield yield) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading || width < 2 || height < 2) return 0;
        // Progress is reported in two halves around the work, not during it: a height of 101 gives
        // 50 calls before and 50 after.
        const auto tell = [&] {
            for (int i = 0; yield && i < height / 2; ++i)
                yield();
        };
        tell();
        OwnedImage result = resized(reading, image, width, height, method);
        tell();
        return result.release();
    });
}

int KBLNewSizeCalculateProp(int sourceWidth, int sourceHeight, int* width, int* height) {
    if (!width || !height || *width == 0 || *height == 0) return 0;
    // The larger factor makes both sides fit. For 400x300 in a box of 100x100 it is 4, not 3,
    // which gives 100x75.
    const float factor = std::max(float(sourceWidth) / float(*width), float(sourceHeight) / float(*height));
    // Happens when both source sizes are 0, and would lead to a division by zero below.
    if (factor == 0) return 0;
    *width = int(double(float(sourceWidth) / factor) + 0.5);
    *height = int(double(float(sourceHeight) / factor) + 0.5);
    return 1;
}

// Returns zlib's code, so here 0 means success. On entry targetSize holds the capacity of the
// target, afterwards the number of bytes written.
int KBLcompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize) {
    return compress(static_cast<Bytef*>(target), targetSize, static_cast<const Bytef*>(source), sourceSize);
}

int KBLdecompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize) {
    return uncompress(static_cast<Bytef*>(target), targetSize, static_cast<const Bytef*>(source), sourceSize);
}
