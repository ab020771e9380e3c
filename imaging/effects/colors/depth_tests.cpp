/*
 * Tests the conversions between depths through the exported functions, mostly by comparing pixels
 * and palettes with values worked out by hand. The helpers build small pictures, convert a copy
 * and hand back plain pixels, so that a test doesn't have to deal with handles or locks. Dithering
 * can't be compared pixel by pixel, so it is judged by the share of white pixels and by its
 * similarity to the original after blurring.
 */
#include <cstring>

#include "imaging/core/images.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/window_filters.h"

namespace {
// Takes over the image and deletes it at the end. The lock is declared after the owner, so it is
// released before the image goes. A failed conversion gives null.
Pixels pixelsOf(HIMAGE image) {
    const OwnedImage owned(image);
    const ReadLock reading(image);
    return reading ? copyPixels(reading.pixels()) : nullptr;
}

// Converts a copy, so the caller can still compare the result with its own pixels.
Pixels converted(const Pixels& source, int depth, int dither = 0, int mode = 0, int grey = 0,
                 const PALETTEENTRY* palette = nullptr) {
    return withAnyThreads([&] {
        const OwnedImage image = createImage(copyPixels(*source));
        return pixelsOf(KBLColorConvert(image.get(), depth, dither, mode, grey, palette, nullptr));
    });
}

std::vector<uint8_t> rowOf(const PixelMemory& pixels, int y) {
    std::vector<uint8_t> row(size_t(pixels.width));
    unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
    return row;
}

// The first three bytes of the colour are blue, green and red, as in a pixel, so {16, 32, 64, 0}
// has a red of 64.
Pixels plain(int width, int height, RGBQUAD color) {
    Pixels pixels = newPixels(width, height, 24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::memcpy(pixels->row(y) + 3 * x, &color, 3);
    return pixels;
}

// The mean of the indices, which for 1 bit is the part of pixels that use entry 1. Padding bits
// don't count, since rowOf() stops at the width.
double share(const PixelMemory& bits) {
    double set = 0;
    for (int y = 0; y < bits.height; ++y)
        for (const uint8_t bit : rowOf(bits, y))
            set += bit;
    return set / (double(bits.width) * bits.height);
}
} // namespace

TEST(Depths, EveryDepthKeepsTheColorsThatTheOtherHas) {
    for (const int from : {1, 4, 8, 24}) {
        const Pixels source = newPixels(19, 7, from); // an odd width, so that rows end inside a byte
        Random random(3);
        std::vector<uint8_t> row(19);
        for (int y = 0; y < 7; ++y) {
            for (uint8_t& index : row)
                // Black and white exist in all palettes.
                index = uint8_t(random.next() & 1 ? 0 : from == 24 ? 255 : (1 << from) - 1);
            // Below 24 bits the random values are indices. Otherwise each one is repeated for the
            // three bytes of a pixel, 57 for 19 pixels.
            if (from < 24)
                packIndices(row.data(), from, 19, source->row(y));
            else
                for (int i = 0; i < 57; ++i)
                    source->row(y)[i] = row[size_t(i / 3)];
        }
        for (const int to : {1, 4, 8, 24}) {
            const Pixels result = converted(source, to);
            EXPECT_EQ(result->bitsPerPixel, to);
            EXPECT_TRUE(same(*trueColor(*source), *trueColor(*result))) << from << " to " << to;
            // With 4 bits, 19 pixels fill nine and a half bytes. The unused low half of the tenth
            // has to be 0.
            EXPECT_TRUE(to != 4 || (result->row(2)[9] & 15) == 0);
        }
    }
}

TEST(Depths, GreyAndReservedEntry) {
    const Pixels source = noise(40, 30, 24);
    source->row(0)[0] = source->row(0)[1] = source->row(0)[2] = 255;
    for (const int mode : {0, 128}) {
        // Asks for 1 bit and Burkes dithering, both of which grey has to override.
        const Pixels grey = converted(source, 1, 3, mode, 1);
        EXPECT_EQ(grey->bitsPerPixel, 8);
        // The reserved entry shortens the ramp to 0 to 254, so white is cut to 254.
        EXPECT_EQ(grey->row(0)[0], mode ? 254 : 255);
        for (int x = 1; x < 40; ++x) {
            const uint8_t* pixel = source->row(9) + 3 * x;
            EXPECT_EQ(grey->row(9)[x], (30 * pixel[2] + 59 * pixel[1] + 11 * pixel[0]) / 100);
        }
        EXPECT_EQ(grey->colors[77], (RGBQUAD{77, 77, 77, 0}));
    }
}

TEST(Depths, FittedPalettes) {
    Pixels source = plain(30, 10, {16, 32, 64, 0});
    // Of the 300 pixels, 240 keep the first colour, 51 become 200 and 9 become 104. The palette is
    // expected in this order of frequency.
    for (int x = 0; x < 30; ++x) {
        std::fill_n(source->row(0) + 3 * x, 3, uint8_t(200));
        std::fill_n(source->row(1) + 3 * x, 3, uint8_t(x < 9 ? 104 : 200));
    }
    const Pixels result = converted(source, 8, 0, 1);
    EXPECT_EQ(result->colors[0], (RGBQUAD{16, 32, 64, 0}));
    EXPECT_EQ(result->colors[1], (RGBQUAD{200, 200, 200, 0}));
    EXPECT_EQ(result->colors[2], (RGBQUAD{104, 104, 104, 0}));
    EXPECT_EQ(result->colors[4], (RGBQUAD{8, 0, 0, 0})); // unused cells follow in their order
    EXPECT_EQ(result->colors[255], (RGBQUAD{255, 255, 255, 0}));
    // All three colours have exact entries, so the way back to 24 bits loses nothing.
    EXPECT_TRUE(same(*source, *trueColor(*result)));

    EXPECT_EQ(converted(source, 4, 2, 1 + 128)->colors[8], (RGBQUAD{0, 0, 0, 0}));
    EXPECT_EQ(converted(plain(9, 9, {90, 90, 90, 0}), 1, 0, 1)->colors[1], (RGBQUAD{255, 255, 255, 0}));
    // 90 is expected as 88, the next lower multiple of 8, while 200 is such a multiple and stays.
    EXPECT_EQ(converted(plain(9, 9, {90, 200, 90, 0}), 1, 0, 1)->colors[1], (RGBQUAD{88, 200, 88, 0}));
}

TEST(Depths, DitheringKeepsColorsFromAfar) {
    const Pixels grey = plain(256, 256, {128, 128, 128, 0});
    for (const int dither : {1, 2, 3}) // greys become slightly lighter: 150 instead of 128
        EXPECT_NEAR(share(*converted(grey, 1, dither)), 150 / 255.0, 0.02) << dither;

    // Blurred, a dithered picture is nearer to its original colours than one without dithering.
    const Pixels colors = gradient(256, 256);
    // Blurs both pictures in place, so that the detail lost by blurring itself doesn't count. A
    // higher result means more similar pictures.
    const auto fromAfar = [&](int depth, int dither) {
        const Pixels seen = trueColor(*converted(colors, depth, dither)), wanted = copyPixels(*colors);
        for (const Pixels& one : {seen, wanted})
            boxBlur(viewOf(*one), viewOf(*one), Window::around(9, 9));
        return psnr(*seen, *wanted);
    };
    for (const int depth : {4, 8})
        for (const int dither : {1, 2, 3})
            EXPECT_GT(fromAfar(depth, dither), fromAfar(depth, 0) + 0.5) << depth << " " << dither;
}

TEST(Depths, OneCallForEachRowWhateverThePasses) {
    // Static, because a lambda that captures something can't be converted to the plain function
    // pointer for the progress.
    static int calls;
    const OwnedImage image = createImage(noise(20, 1000, 24));
    // Covers one and two passes, each with and without dithering.
    for (const auto& [dither, mode] : {std::pair(0, 0), {2, 0}, {0, 1}, {3, 1}}) {
        calls = 0;
        EXPECT_TRUE(OwnedImage(KBLColorConvert(image.get(), 8, dither, mode, 0, nullptr, [] { ++calls; })));
        EXPECT_EQ(calls, 1000) << dither << mode;
    }
}

TEST(Depths, QuickConversions) {
    const Pixels source = plain(5, 3, {100, 150, 200, 0});
    std::fill_n(source->row(1), 3, uint8_t(255));
    std::fill_n(source->row(1) + 3, 3, uint8_t(247));
    const OwnedImage image = createImage(source);
    const Pixels small = pixelsOf(KBLCreateImage8from24(image.get()));
    // Each channel goes to the nearest multiple of 16: 100 to 96, 150 to 144, and 200, halfway, up
    // to 208.
    EXPECT_EQ(small->colors[0], (RGBQUAD{96, 144, 208, 0}));
    EXPECT_EQ(small->colors[2], small->colors[191]);
    EXPECT_EQ(small->row(1)[0], 255);
    EXPECT_EQ(small->row(0)[3], 0);
    const Pixels words = pixelsOf(KBLCreateImage16from24(image.get()));
    EXPECT_EQ(words->bitsPerPixel, 16);
    EXPECT_EQ(words->row(1)[0] | words->row(1)[1] << 8, 0xFFFF);
    EXPECT_EQ(words->row(1)[2] | words->row(1)[3] << 8, 0xFFFF);
    // Halves are rounded up here too: 200 / 8 is 25, 150 / 4 is 37.5 and becomes 38, 100 / 8 is
    // 12.5 and becomes 13.
    EXPECT_EQ(words->row(0)[0] | words->row(0)[1] << 8, 25 << 11 | 38 << 5 | 13);
    // Five pixels of 16 bits take bytes 0 to 9, so this is the first padding byte.
    EXPECT_EQ(words->row(0)[10], 0xFF);

    EXPECT_EQ(KBLCreateImage8from24(OwnedImage(KBLCreateImage(4, 4, 8)).get()), 0);
    const OwnedImage blank = createImage(plain(5, 5, {9, 9, 9, 0}));
    EXPECT_TRUE(KBLIsImageBlank(blank.get(), 9));
    EXPECT_FALSE(KBLIsImageBlank(image.get(), 9));
    EXPECT_FALSE(KBLIsPrintedColorWhite(CreateCompatibleDC(nullptr)));
}
