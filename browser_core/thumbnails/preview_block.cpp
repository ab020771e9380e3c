/*
 * Packs a preview into a block of bytes and unpacks it again. plainBlock() stores the dimensions,
 * palette and raw pixels, while jpegBlock() saves a JPEG into a MemoryFile and puts a head before
 * it. imageOfBlock() tells them apart by the first four bytes and passes its reader to
 * imageOfJpeg() or imageOfPixels(), which check the data before they create an image.
 */
#include "browser_core/thumbnails/preview_block.h"

#include <cstring>

#include "browser_core/thumbnails/memory_file.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "platform/base/reader.h"

namespace {
constexpr uint32_t jpegMagic = 0x50525635;
// Magic, length and format, four bytes each.
constexpr size_t jpegHead = 12;

void put(std::vector<uint8_t>& block, uint32_t value, int bytes) {
    // The lowest byte goes first: 300 in two bytes becomes 44, 1. Higher bytes that don't fit are
    // dropped.
    for (int i = 0; i < bytes; ++i)
        block.push_back(uint8_t(value >> 8 * i));
}

// In colours, not bytes: 256 for 8 bits, 2 for 1 bit, and none above 8 bits, where pixels hold
// their colour themselves.
size_t paletteSize(int bitsPerPixel) { return bitsPerPixel <= 8 ? size_t(1) << bitsPerPixel : 0; }

HIMAGE imageOfJpeg(ByteReader& reader) {
    const uint32_t length = reader.u32(), format = reader.u32();
    const auto data = reader.bytes(length);
    if (reader.failed() || format != jpegFormat) return 0;
    MemoryFile file(data);
    return KblLoadImageFromStream(&file, int(format), 0, nullptr, nullptr, nullptr);
}

HIMAGE imageOfPixels(ByteReader& reader) {
    const int width = reader.u16(), height = reader.u16();
    const uint32_t size = reader.u32();
    const int depth = reader.u8();
    // The depth must be checked before it determines the length of the palette.
    if (reader.failed() || width == 0 || height == 0 ||
        (depth != 1 && depth != 4 && depth != 8 && depth != 24 && depth != 32))
        return 0;
    const auto palette = reader.bytes(paletteSize(depth) * 3);
    const auto pixels = reader.bytes(size);
    // The copy below relies on this: the stored size must be exactly what the new image holds. The
    // product is taken in 64 bits so that it can't wrap.
    if (reader.failed() || size != uint64_t(KBLCalcScanBytes(width, depth)) * uint64_t(height)) return 0;
    const HIMAGE image = KBLCreateImageFast(width, height, depth, 0);
    if (!image) return 0;
    BITMAPINFO* info = KBLGetBitmapInfoHeader(image);
    // The block stores red, green, blue, but RGBQUAD begins with blue, hence the reversed indexes.
    for (size_t i = 0; i < palette.size() / 3; ++i)
        info->bmiColors[i] = {palette[i * 3 + 2], palette[i * 3 + 1], palette[i * 3], 0};
    std::memcpy(KBLGetBits(image), pixels.data(), pixels.size());
    return image;
}
} // namespace

std::vector<uint8_t> plainBlock(HIMAGE image) {
    const uint8_t* bits = KBLGetBits(image);
    if (!bits) return {};
    const int depth = KBLbpp(image);
    const uint32_t size = KBLSizeImage(image);
    std::vector<uint8_t> block;
    // 9 is the head: 2 bytes each for width and height, 4 for the size and 1 for the depth. An
    // 8-bit image adds 768 bytes of palette.
    block.reserve(9 + paletteSize(depth) * 3 + size);
    put(block, uint32_t(KBLWidth(image)), 2);
    put(block, uint32_t(KBLHeight(image)), 2);
    put(block, size, 4);
    put(block, uint32_t(depth), 1);
    const BITMAPINFO* info = KBLGetBitmapInfoHeader(image);
    for (size_t i = 0; i < paletteSize(depth); ++i) {
        const RGBQUAD& color = info->bmiColors[i];
        block.insert(block.end(), {color.rgbRed, color.rgbGreen, color.rgbBlue});
    }
    block.insert(block.end(), bits, bits + size);
    return block;
}

std::vector<uint8_t> jpegBlock(HIMAGE image, int quality) {
    MemoryFile file;
    const tagKxlFormatInfo format{.format = jpegFormat,
                                  .options = tagKxlFormatInfo::jpeg,
                                  .quality = double(quality),
                                  .colorMode = tagKxlFormatInfo::rgb};
    if (!KblSaveImageToStream(&file, image, &format, nullptr, nullptr, nullptr)) return {};
    std::vector<uint8_t> block;
    block.reserve(jpegHead + file.bytes().size());
    put(block, jpegMagic, 4);
    put(block, uint32_t(file.bytes().size()), 4);
    put(block, jpegFormat, 4);
    block.insert(block.end(), file.bytes().begin(), file.bytes().end());
    return block;
}

HIMAGE imageOfBlock(std::span<const uint8_t> block) {
    ByteReader reader(block);
    // A plain block has its width and height in these bytes, so only one exact pair of large
    // dimensions could be mistaken for the magic.
    if (reader.u32() == jpegMagic) return imageOfJpeg(reader);
    // The test has consumed four bytes that belong to the dimensions, so reading starts again.
    reader = ByteReader(block);
    return imageOfPixels(reader);
}
