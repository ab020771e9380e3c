/*
 * Guards what passes between codecs and pixel memory: row indices, picture sizes against the
 * length of the file, and the depths that writers accept. Readers fill the memory from pixelsFor()
 * through a RowSink, while writers take the result of pixelsForWriting() or opaquePixels() through
 * a RowSource.
 */
#include "imaging/core/codec.h"

#include "imaging/core/formats.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/masks.h"
#include "imaging/core/true_color.h"

void RowSink::put(const void* row, int index) {
    std::memcpy(this->row(index), row, pixels.rowBytes);
    tell(index);
}

uint8_t* RowSink::row(int index) {
    // Readers derive the index from file data, so a bad one counts as damage; in RowSource it is
    // the calling writer's mistake.
    if (index < 0 || index >= pixels.height) throw KxlError::damaged;
    return pixels.row(index);
}

const uint8_t* RowSource::row(int index) const {
    if (index < 0 || index >= pixels.height) throw KxlError::badArgument;
    transfer.report(index, pixels.height);
    return pixels.row(index);
}

void RowCodec::readRows(ByteStream&, KblCodecHeader&, RowSink&) const { throw KxlError::unsupported; }
void RowCodec::writeRows(ByteStream&, const KblCodecHeader&, const RowSource&) const { throw KxlError::unsupported; }

const FormatCodec* findCodec(int format) {
    if (format == 33) format = tiffFormat; // settings of older versions contain these ids
    if (format == 91) format = jpegFormat;
    const auto& table = formatTable();
    const auto found = std::find_if(table.begin(), table.end(), [&](const auto& codec) { return codec.id == format; });
    return found == table.end() ? nullptr : &*found;
}

Pixels pixelsFor(ByteStream& file, int64_t width, int64_t height, int bpp) {
    constexpr uint64_t always = 64 << 20, mostPerByte = 1500;
    // Sides that are zero, negative or too long skip this test and are left to newPixels(). A file
    // of 100 bytes may ask for up to 67,108,864 + 150,000 bytes.
    if (width > 0 && height > 0 && width <= maxSide && height <= maxSide &&
        rowBytesFor(int(width), normalDepth(bpp)) * uint64_t(height) > always + mostPerByte * file.size())
        throw KxlError::damaged;
    return newPixels(width, height, bpp);
}

Pixels pixelsForWriting(const ReadLock& image) {
    Pixels pixels = sharedPixels(image);
    const bool plain = pixels->bitsPerPixel <= 8 || pixels->bitsPerPixel == 24;
    return plain ? pixels : trueColor(*pixels);
}

Pixels opaquePixels(const ReadLock& image) {
    if (!image->alphaImage && image->transparencyCount == 0) return pixelsForWriting(image);
    if (image.pixels().bitsPerPixel <= 8) return flattenedIndices(*image);
    // Without an alpha image, only the transparency entries led here, and flattened() gets null.
    const ReadLock alpha(image->alphaImage.get());
    return flattened(*image, alpha ? &alpha.pixels() : nullptr, {255, 255, 255, 0});
}
