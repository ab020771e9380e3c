#include "imaging/codecs/exif_thumbnail.h"

#include "imaging/core/formats.h"

#include <algorithm>

#include "imaging/core/codec.h"
#include "imaging/core/images.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/previews.h"
#include "platform/base/reader.h"

std::span<const uint8_t> exifThumbnail(std::span<const uint8_t> block) {
    if (block.size() < 14) return {};
    const auto tiff = block.subspan(6); // offsets are relative to this position
    ByteReader reader(tiff, tiff[0] == 'M');
    reader.skip(2);
    if (reader.u16() != 42) return {};
    reader.seek(reader.u32());
    reader.skip(size_t(reader.u16()) * 12);
    const uint32_t second = reader.u32(); // the second directory describes the thumbnail
    if (second == 0 || !reader.seek(second)) return {};
    uint32_t start = 0, length = 0;
    for (int count = reader.u16(); count > 0 && !reader.failed(); --count) {
        const int tag = reader.u16();
        reader.skip(6);
        const uint32_t value = reader.u32();
        if (tag == 513) start = value;
        if (tag == 514) length = value;
    }
    return start > 0 && start < tiff.size() && length <= tiff.size() - start ? tiff.subspan(start, length)
                                                                             : std::span<const uint8_t>();
}

// Creates a new image for the thumbnail, so that the writer doesn't find Exif data and create another thumbnail.
std::vector<uint8_t> makeExifThumbnail(HIMAGE image) {
    constexpr int boxWidth = 160, boxHeight = 120, enough = 4;
    const int width = KBLWidth(image), height = KBLHeight(image);
    // Skips pixels of large photographs first: the result looks the same, and saving is faster.
    const int step = std::max(width / boxWidth, height / boxHeight) / enough;
    const OwnedImage some(step > 1 ? KBLNewSizeImage(image, width / step, height / step, nullptr) : HIMAGE(0));
    OwnedImage small(KxlNormalizePreviewSize(some ? some.get() : image, boxWidth, boxHeight, 0));
    if (!small) {
        const ReadLock reading(image);
        if (!reading) return {};
        small = createImage(pixelsForWriting(reading));
    }
    MemoryStream file;
    const tagKxlFormatInfo settings{.format = jpegFormat, .quality = 80};
    const KxlError error =
        errorOf([&] { findCodec(jpegFormat)->writer->write(file, small.get(), settings, Transfer(Transfer::save)); });
    return error == KxlError::none ? file.take() : std::vector<uint8_t>();
}
