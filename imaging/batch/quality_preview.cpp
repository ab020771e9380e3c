/*
 * Shows what saving would do to an image, by writing it to memory and reading it back.
 * KblGetJPGQualityPreview only builds the settings for JPEG and hands them to KblGetFormatPreview,
 * which can also report the file size alone.
 */
#include <algorithm>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/byte_stream.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"

namespace {
// All 256 entries are required, so an image with a smaller palette or none doesn't count as grey,
// even if its colours are.
bool isGrey(HIMAGE image) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    const auto& colors = reading.pixels().colors;
    return colors.size() == 256 && std::ranges::all_of(colors, [](const RGBQUAD& color) {
               return color.rgbRed == color.rgbGreen && color.rgbGreen == color.rgbBlue;
           });
}
} // namespace

HIMAGE KblGetFormatPreview(HIMAGE image, const tagKxlFormatInfo* info, int* fileSize, int load) {
    if (fileSize) *fileSize = 0;
    return kxlExported([&]() -> HIMAGE {
        if (!image || !info || info->format == 0) throw KxlError::badArgument;
        MemoryStream file;
        writeImage(file, image, *info);
        // Set before reading back, so the size remains known if that fails. Sizes beyond int are
        // reported as INT32_MAX.
        if (fileSize) *fileSize = int(std::min<uint64_t>(file.size(), INT32_MAX));
        file.seek(0);
        return load ? readImage(file, info->format).release() : HIMAGE(0);
    });
}

HIMAGE KblGetJPGQualityPreview(HIMAGE image, int quality, int* fileSize) {
    // Cleared here too, because the checks below can throw before KblGetFormatPreview is reached.
    if (fileSize) *fileSize = 0;
    return kxlExported([&]() -> HIMAGE {
        if (quality < 1 || quality > 100) throw KxlError::badArgument;
        const tagKxlFormatInfo info{.format = jpegFormat,
                                    .quality = double(quality),
                                    .colorMode =
                                        isGrey(image) ? tagKxlFormatInfo::grey : tagKxlFormatInfo::unknownColors};
        return KblGetFormatPreview(image, &info, fileSize, 1);
    });
}
