/*
 * Checks the BMP reader against files assembled byte by byte in memory, so that each oddity of the
 * format is visible in the test itself. BmpBuilder turns a few fields into a file, readBack loads
 * it, and colorAt delivers single pixels as 0xRRGGBB. One test covers layouts that must load, one
 * covers transparency with and without requestAll, and the last checks which error a bad header or
 * missing data lead to.
 */
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"

#include <cstring>

namespace {
// Builds a file from its parts; unset members are 0.
struct BmpBuilder {
    uint32_t headerSize = 40;
    int32_t width = 2, height = 1;
    uint16_t bits = 24;
    uint32_t compression = 0, used = 0;
    std::vector<uint32_t> masks; // stored after a short header or inside a long one
    std::vector<RGBQUAD> colors;
    size_t gap = 0;
    std::vector<uint8_t> data;

    std::vector<uint8_t> build() const {
        MemoryStream file;
        const auto put = [&](auto value) { file.write(&value, sizeof value); };
        // A 40-byte header has no room for masks, so they follow it and move the pixels back by 4
        // bytes each. In a longer header they are the bytes from 40 on, which headerSize already
        // counts.
        const size_t maskBytes = headerSize == 40 ? masks.size() * 4 : 0;
        file.write("BM", 2);
        // The file size and the reserved fields stay 0, so these tests also show that pictures
        // load without a correct size.
        put(uint64_t(0));
        put(uint32_t(14 + headerSize + maskBytes + colors.size() * 4 + gap));
        const BITMAPINFOHEADER info{.biSize = headerSize,
                                    .biWidth = width,
                                    .biHeight = height,
                                    .biBitCount = bits,
                                    .biCompression = compression,
                                    .biClrUsed = used};
        put(info);
        for (uint32_t mask : masks)
            put(mask);
        // Fills the rest of a long header: with 108 bytes and three masks, zeros go from position
        // 66 up to 122. A headerSize below 40 adds nothing here, since all 40 bytes of info are
        // already written.
        while (file.position() < 14 + headerSize + maskBytes)
            file.putByte(0);
        for (const RGBQUAD& color : colors)
            put(color);
        // The filler isn't 0, so that a reader that ignores the offset in the file header gets
        // wrong colours.
        for (size_t i = 0; i < gap; ++i)
            file.putByte(0xEE);
        file.write(data.data(), data.size());
        return file.take();
    }
};

const std::vector<RGBQUAD> threeColors = {{0, 0, 0, 0}, {0, 0, 255, 0}, {255, 0, 0, 0}}; // black, red, blue

TEST(Bmp, ReadsWhatOtherProgramsWrite) {
    struct Case {
        const char* what;
        BmpBuilder file;
        std::vector<uint32_t> colors; // of the pixels, starting at the top left
    };
    // Pixel values are little-endian: FF 7F is 0x7FFF, white in 5-5-5. Rows are padded to 4 bytes,
    // and a positive height starts with the bottom row. In the first run-length case, 3, 1 means
    // three red pixels, 0, 0 ends the bottom row, 0, 3 announces three plain pixels with a padding
    // byte after them, and 0, 1 ends the picture. Pixels that are not reached get colour 0.
    const Case cases[] = {
        {"5-5-5", {.bits = 16, .data = {0xFF, 0x7F, 0x1F, 0}}, {0xFFFFFF, 0x0000FF}},
        {"5-6-5",
         {.bits = 16, .compression = 3, .masks = {0xF800, 0x7E0, 0x1F}, .data = {0, 0xF8, 0xE0, 7}},
         {0xFF0000, 0x00FF00}},
        {"masks inside a long header, then a gap",
         {.headerSize = 108,
          .bits = 32,
          .compression = 3,
          .masks = {0xFF, 0xFF00, 0xFF0000},
          .gap = 12,
          .data = {1, 2, 3, 0, 4, 5, 6, 0}},
         {0x010203, 0x040506}},
        {"a mask without bits",
         {.bits = 32, .compression = 3, .masks = {0xFF0000, 0, 0xFF}, .data = {1, 2, 3, 4, 5, 6, 7, 8}},
         {0x030001, 0x070005}},
        {"10 bits for a channel",
         {.width = 1,
          .bits = 32,
          .compression = 3,
          .masks = {0x3FF00000, 0xFFC00, 0x3FF},
          .data = {0xFF, 3, 0xF0, 0x3F}},
         {0xFF00FF}},
        {"top down", {.width = 1, .height = -2, .data = {1, 2, 3, 0, 4, 5, 6, 0}}, {0x030201, 0x060504}},
        {"bottom up", {.width = 1, .height = 2, .data = {1, 2, 3, 0, 4, 5, 6, 0}}, {0x060504, 0x030201}},
        {"three colours of 256",
         {.headerSize = 124, .bits = 8, .used = 3, .colors = threeColors, .data = {2, 1, 0, 0}},
         {0x0000FF, 0xFF0000}},
        {"two own colours",
         {.bits = 1, .colors = {{1, 2, 3, 0}, {4, 5, 6, 0}}, .data = {0x40, 0, 0, 0}},
         {0x030201, 0x060504}},
        {"run lengths: a run, plain pixels, a jump",
         {.width = 4,
          .height = 2,
          .bits = 8,
          .compression = 1,
          .used = 3,
          .colors = threeColors,
          .data = {3, 1, 0, 0, 0, 3, 2, 1, 2, 0, 0, 1}},
         {0x0000FF, 0xFF0000, 0x0000FF, 0, 0xFF0000, 0xFF0000, 0xFF0000, 0}},
        {"run lengths from the top",
         {.width = 4,
          .height = -2,
          .bits = 8,
          .compression = 1,
          .used = 3,
          .colors = threeColors,
          .data = {4, 1, 0, 0, 4, 2, 0, 1}},
         {0xFF0000, 0xFF0000, 0xFF0000, 0xFF0000, 0x0000FF, 0x0000FF, 0x0000FF, 0x0000FF}},
        {"4-bit run lengths over the edge, cut off",
         {.width = 3, .height = 1, .bits = 4, .compression = 2, .used = 3, .colors = threeColors, .data = {9, 0x12, 0}},
         {0xFF0000, 0x0000FF, 0xFF0000}},
    };
    for (const auto& [what, file, colors] : cases) {
        SCOPED_TRACE(what);
        const KblLoadRequest read = readBack(bmpFormat, file.build());
        for (size_t i = 0; i < colors.size(); ++i)
            EXPECT_EQ(colorAt(read.image.get(), int(i) % read.width, int(i) / read.width), colors[i]) << i;
    }
}

TEST(Bmp, ShowsNothingWhereItIsTransparent) {
    BmpBuilder file{.headerSize = 56,
                    .bits = 32,
                    .compression = 3,
                    .masks = {0xFF0000, 0xFF00, 0xFF, 0xFF000000},
                    .data = {1, 2, 3, 255, 4, 5, 6, 0}};
    // With requestAll the transparent second pixel turns white. Without it the stored colour
    // stays, and the alpha values go into a separate image.
    EXPECT_EQ(colorAt(readBack(40, file.build(), requestAll).image.get(), 1, 0), 0xFFFFFFu);
    const KblLoadRequest kept = readBack(40, file.build());
    const ReadLock image(kept.image.get()), alpha(image->alphaImage.get());
    EXPECT_EQ(colorAt(kept.image.get(), 1, 0), 0x060504u);
    EXPECT_EQ(alpha.pixels().row(0)[0], 255);
    file.data[3] = 0; // all alpha values are 0
    // Now the whole picture would be invisible, so the alpha values are expected to be ignored.
    EXPECT_EQ(colorAt(readBack(40, file.build(), requestAll).image.get(), 1, 0), 0x060504u);
}

TEST(Bmp, RefusesWhatItCannotRead) {
    const auto refused = [](const BmpBuilder& file) { return errorOf([&] { readBack(bmpFormat, file.build()); }); };
    // The header promises 1.8 GB of pixels, but 3 bytes follow: the expected error is the one for
    // missing data, not the one for bad sizes.
    EXPECT_EQ(refused({.width = 30000, .height = 20000, .data = {1, 2, 3}}), KxlError::read);
    EXPECT_EQ(refused({.width = 40000, .height = 1}), KxlError::damaged);
    // This height can't be negated in 32 bits, so it can't be taken for a top-down picture.
    EXPECT_EQ(refused({.height = INT32_MIN}), KxlError::damaged);
    EXPECT_EQ(refused({.bits = 7}), KxlError::damaged);
    EXPECT_EQ(refused({.compression = 4}), KxlError::unsupported);
    EXPECT_EQ(refused({.headerSize = 16}), KxlError::read);
}
} // namespace
