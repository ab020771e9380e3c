/*
 * Tests the pixel effects through their public functions. A table of effects with fixed arguments
 * drives the general tests: equal results in place and in another image, limits of the rectangle,
 * and rejected images. The other tests compare single effects with numbers worked out by hand or
 * with slow, direct implementations. Pictures come from noise or plain, and results are read back
 * with pixelsOf, colorAt or sampleAt.
 */
#include "imaging/effects/pixel_effects.h"

#include <climits>
#include <cstring>
#include <limits>

#include "imaging/core/images.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/test_pictures.h"

namespace {
// Neither kernel is symmetric, so exchanged rows or columns would change the results. The weights
// of the small one add up to 6, the divisor in the table below.
constexpr int kernel3[3][3] = {{1, 2, 0}, {3, 4, -1}, {0, -5, 2}};
constexpr int kernel7[7][7] = {{1}, {0, 2}, {0, 0, 0, 0, 0, 0, -3}, {0, 0, 0, 9}, {4}, {0, 5}, {0, 0, 0, 0, 0, 1, 6}};

// One effect with all arguments fixed except the images and the rectangle. The lambdas must not
// capture anything, or they couldn't become function pointers.
struct Effect {
    const char* name;
    void (*apply)(HIMAGE source, HIMAGE target, const RECT& rect);
};
const Effect effects[] = {
    {"brightness and contrast", [](HIMAGE s, HIMAGE t, const RECT& r) { BrightnessContrast(s, t, r, 30, -40); }},
    {"brightness", [](HIMAGE s, HIMAGE t, const RECT& r) { Brightness(s, t, r, -30); }},
    {"grey", [](HIMAGE s, HIMAGE t, const RECT& r) { Desaturate(s, t, r); }},
    {"colours", [](HIMAGE s, HIMAGE t, const RECT& r) { ColorBalance(s, t, r, 10, -20, 30); }},
    {"sepia", [](HIMAGE s, HIMAGE t, const RECT& r) { Sepia(s, t, r, 20); }},
    {"gamma", [](HIMAGE s, HIMAGE t, const RECT& r) { GammaCorrection(s, t, r, 1.7); }},
    {"explosion", [](HIMAGE s, HIMAGE t, const RECT& r) { Explosion(s, t, r, 9); }},
    {"oil", [](HIMAGE s, HIMAGE t, const RECT& r) { OilifyRGB(s, t, r, 7); }},
    {"oil of whole pixels", [](HIMAGE s, HIMAGE t, const RECT& r) { OilifyIntensity(s, t, r, 7); }},
    {"mosaic", [](HIMAGE s, HIMAGE t, const RECT& r) { KblPixelize(s, t, r, 5, 3); }},
    {"edges", [](HIMAGE s, HIMAGE t, const RECT& r) { Edge(s, t, r, 8, 1); }},
    {"3 x 3", [](HIMAGE s, HIMAGE t, const RECT& r) { KblConvolve3x3(s, t, r, kernel3, 1, 2, 3, 6, 0); }},
    {"7 x 7", [](HIMAGE s, HIMAGE t, const RECT& r) { KblConvolve7x7(s, t, r, kernel7, 1, 2, 3, 20, 2); }},
    {"wave", [](HIMAGE s, HIMAGE t, const RECT& r) { Wave(s, t, r, 4, 9, 30, 1, 0); }},
    {"bevel", [](HIMAGE s, HIMAGE t, const RECT&) { Border3DButton(s, t, 9, 6, 60, 0, 0x80C0FF, 4); }},
    {"envelope", [](HIMAGE s, HIMAGE t, const RECT& r) {
         // The shape is made again on each call. Comparing several calls therefore requires that
         // noise returns the same picture for the same arguments.
         const OwnedImage shape = createImage(noise(20, 20, 8));
         Envelope(s, t, shape.get(), r, 0x2040FF, 3, 0);
     }}};

// The right and bottom edges belong to a rectangle, so a width of 37 ends at 36.
constexpr RECT whole(int width, int height) { return {0, 0, width - 1, height - 1}; }

// Copies the pixels first, so that an effect working in place can't change the picture used for
// comparison.
OwnedImage copyOf(const Pixels& picture) { return createImage(copyPixels(*picture)); }
Pixels pixelsOf(const OwnedImage& image) { return sharedPixels(ReadLock(image.get())); }

// The colour is 0xRRGGBB. On a little-endian machine its three lower bytes are blue, green and
// red, the order within a pixel: 0x4080FF is stored as FF 80 40.
OwnedImage plain(int width, int height, uint32_t color) {
    Pixels pixels = newPixels(width, height, 24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::memcpy(pixels->row(y) + 3 * x, &color, 3);
    return createImage(pixels);
}
} // namespace

// Tests separate target images, changes in place, and 32 bits, whose fourth byte isn't a colour.
TEST(PixelEffects, InPlaceAndInAllDepths) {
    for (const auto& [name, apply] : effects)
        for (const RECT& rect : {whole(37, 29), RECT{5, 3, 30, 20}}) {
            const Pixels picture = noise(37, 29, 24);
            const Pixels after = withAnyThreads([&, apply = apply] {
                // The target starts as a copy because pixels outside the rectangle must match
                // those of the in-place run, which keeps its original ones there.
                const OwnedImage target = copyOf(picture);
                // The temporary source image lives until the end of the statement, so it is valid
                // during the whole call.
                apply(createImage(picture).get(), target.get(), rect);
                return pixelsOf(target);
            });
            // An effect that changed nothing would also pass the comparisons that follow.
            EXPECT_FALSE(same(*picture, *after)) << name;
            const OwnedImage image = copyOf(picture);
            apply(image.get(), image.get(), rect);
            EXPECT_TRUE(same(*after, *pixelsOf(image))) << name;

            // The same colours in 32 bits. The fourth byte holds the column, at most 36, so any
            // write to it or shift of pixels can be noticed.
            const Pixels wide = newPixels(37, 29, 32);
            for (int y = 0; y < 29; ++y)
                for (int x = 0; x < 37; ++x) {
                    std::memcpy(wide->row(y) + 4 * x, picture->row(y) + 3 * x, 3);
                    wide->row(y)[4 * x + 3] = uint8_t(x);
                }
            const OwnedImage wideImage = createImage(wide);
            apply(wideImage.get(), wideImage.get(), rect);
            const Pixels wideAfter = pixelsOf(wideImage);
            for (int y = 0; y < 29; ++y)
                for (int x = 0; x < 37; ++x) {
                    // The colours must match the 24-bit result, so the pixel size must not
                    // influence the calculation.
                    ASSERT_EQ(std::memcmp(wideAfter->row(y) + 4 * x, after->row(y) + 3 * x, 3), 0) << name << x;
                    ASSERT_EQ(wideAfter->row(y)[4 * x + 3], x) << name;
                }
        }
}

TEST(PixelEffects, OnlyWithinTheRectangle) {
    const Pixels picture = noise(40, 30, 24);
    for (const auto& [name, apply] : effects) {
        // The bevel's entry ignores its rectangle, and Wave fills the whole image even when given
        // an empty one, as a later test shows.
        if (std::string_view(name) == "wave" || std::string_view(name) == "bevel") continue;
        // The first two end one pixel before they begin, in width or in height. The others lie
        // entirely to the right and to the left of the image, whose columns are 0 to 39.
        for (const RECT& nothing : {RECT{5, 5, 4, 9}, RECT{5, 5, 9, 4}, RECT{40, 0, 90, 20}, RECT{-9, -9, -1, 50}}) {
            if (std::string_view(name) == "envelope") continue;
            const OwnedImage image = copyOf(picture);
            apply(image.get(), image.get(), nothing);
            EXPECT_TRUE(same(*picture, *pixelsOf(image))) << name;
        }
        // Both images begin equal and get the same area, once with exact edges and once with edges
        // far outside.
        const OwnedImage cut = copyOf(picture), large = copyOf(picture);
        apply(cut.get(), cut.get(), {20, 10, 39, 29});
        if (std::string_view(name) == "envelope") continue; // its rectangle may exceed the image
        // Row 9 is just above the rectangle and has 40 * 3 = 120 bytes, all of which must be
        // unchanged.
        EXPECT_EQ(std::memcmp(pixelsOf(cut)->row(9), picture->row(9), 120), 0) << name;
        // Row 15 crosses the rectangle. Its first 60 bytes are the 20 pixels to the left of it.
        EXPECT_EQ(std::memcmp(pixelsOf(cut)->row(15), picture->row(15), 60), 0) << name;
        // As the edges are inclusive, a width is right - left + 1, and adding 1 to INT_MAX doesn't
        // fit an int. The edges have to be limited to the image first.
        apply(large.get(), large.get(), {20, 10, INT_MAX, INT_MAX});
        EXPECT_TRUE(same(*pixelsOf(cut), *pixelsOf(large))) << name;
    }
}

// Has two parts. Calls up to the comparisons must be ignored and leave the image as it was. The
// calls after them are valid in form but use extreme numbers, and there the result doesn't matter.
TEST(PixelEffects, SenselessArguments) {
    const Pixels picture = noise(20, 20, 24);
    constexpr int most = INT_MAX, least = INT_MIN;
    constexpr double infinite = std::numeric_limits<double>::infinity();
    const RECT all = whole(20, 20);
    // These differ from the image in one respect each: other is one row shorter, and packed stores
    // pixels in 16 bits.
    const OwnedImage image = copyOf(picture), other(KBLCreateImage(20, 19, 24)),
                     packed(KBLCreateImageFast(20, 20, bits565, 1)), shape(KBLCreateImage(9, 9, 8));
    const HIMAGE i = image.get();
    // Each of these calls has an argument that makes the effect impossible, such as a cell without
    // width, a divisor of 0 or a missing kernel.
    KblPixelize(i, i, all, 0, 5);
    KblPixelize(i, i, all, 5, -1);
    Edge(i, i, all, 0, 1);
    KblConvolve3x3(i, i, all, kernel3, 0, 0, 0, 0, 1);
    KblConvolve3x3(i, i, all, nullptr, 0, 0, 0, 1, 1);
    KblConvolve3x3Ver2(i, i, kernel3, 5, 0);
    Wave(i, i, all, 5, 0, 0, 1, 0);
    Wave(i, i, all, infinite, 5, 0, 1, 0);
    GammaCorrection(i, i, all, 0);
    Border3DButton(i, i, 0, 5, 50, 0, 0, 0);
    Envelope(i, i, 0, all, 0, 0, 0);
    Envelope(i, i, shape.get(), {5, 5, 5, 9}, 0, 0, 0);
    KblFilterEngine(i, i, all, 1);
    // Each effect gets images of unequal size, an unsupported format and no source at all. Both
    // image and packed must come through every call unchanged, which is checked once after the
    // loop.
    for (const auto& [name, apply] : effects) {
        apply(i, other.get(), all);
        apply(other.get(), i, all);
        apply(packed.get(), i, all);
        apply(packed.get(), packed.get(), all);
        apply(0, i, all);
    }
    EXPECT_TRUE(same(*picture, *pixelsOf(image)));
    EXPECT_TRUE(same(*newPixels(20, 20, bits565), *pixelsOf(packed)));

    // These may change the image in any way, but must not access other memory.
    constexpr int wild[3][3] = {{most, least, most}, {most, most, least}, {least, 1, most}};
    // The largest and smallest int make careless sums and products overflow, while 32767 gives
    // large values that are still finite when multiplied by 1e300 below.
    for (const int number : {most, least, 32767}) {
        BrightnessContrast(i, i, all, number, number);
        Brightness(i, i, all, number);
        ColorBalance(i, i, all, number, number, number);
        Sepia(i, i, all, number);
        Explosion(i, i, all, number);
        OilifyRGB(i, i, all, number);
        OilifyIntensity(i, i, all, number);
        // Halved before abs, because the absolute value of INT_MIN doesn't fit an int. The end of
        // a second cell of this size would be close to or beyond the range of int.
        KblPixelize(i, i, all, std::abs(number / 2), std::abs(number / 2));
        // For the two extreme ints the product exceeds the range of double and becomes infinite.
        // The lowest bit of number switches the next flag on and off.
        Wave(i, i, all, number * 1e300, 1e-300, number, number & 1, 1);
        Border3DButton(i, i, number, std::min(number, 99999), number, 1, 0xFFFFFFFF, number);
        // 655360 / 1e-30 is far too large for an int, so this relies on the limit that Edge
        // applies before converting.
        Edge(i, i, all, 1e-30f, number);
        KblConvolve3x3(i, i, all, wild, number, number, number, 1e-30f, number);
        KblConvolve3x3Ver2(i, i, wild, number, -1);
        // The centre lies outside the image here, and the size is extreme as well.
        RedEyeRemoval(i, i, {number, number}, number);
    }
}

TEST(PixelEffects, WorkedNumbers) {
    // Applied in place to a picture of a single colour, so neighbours are all equal and the result
    // can be worked out for one pixel.
    struct Case {
        void (*apply)(HIMAGE image, const RECT& all);
        uint32_t before, wanted; // 0xRRGGBB
    };
    // Some wanted values can be checked by hand. The grey 0x87 is 135, the middle between the
    // lowest channel 16 and the highest 255, rounded down. Gamma 2 turns 64 into 127, the square
    // root of 64 * 255 without its fraction.
    const Case cases[] = {
        {[](HIMAGE i, const RECT& r) { BrightnessContrast(i, i, r, 0, 0); }, 0x4080FF, 0x4080FF},
        {[](HIMAGE i, const RECT& r) { BrightnessContrast(i, i, r, 0, -127); }, 0x0080FF, 0x808080},
        {[](HIMAGE i, const RECT& r) { BrightnessContrast(i, i, r, 0, 127); }, 0x1070F0, 0x0000FF},
        {[](HIMAGE i, const RECT& r) { BrightnessContrast(i, i, r, 127, 0); }, 0x004080, 0xFFFFFF},
        {[](HIMAGE i, const RECT& r) { Brightness(i, i, r, 0x20); }, 0x0040F0, 0x2060FF},
        {[](HIMAGE i, const RECT& r) { Desaturate(i, i, r); }, 0x10FF41, 0x878787},
        {[](HIMAGE i, const RECT& r) { ColorBalance(i, i, r, 100, 50, -100); }, 0x0000FF, 0x7E3F81},
        {[](HIMAGE i, const RECT& r) { GammaCorrection(i, i, r, 2); }, 0x0040FF, 0x007FFF},
        {[](HIMAGE i, const RECT& r) { GammaCorrection(i, i, r, 1); }, 0x37A5FE, 0x37A5FE},
        {[](HIMAGE i, const RECT&) {
             // Red is clearly dominant and falls from 200 to 70, while green 40 and blue 0 stay.
             RedEyeRemoval(i, i, {1, 1}, 2);
         },
         0xC82800, 0x462800},
        {[](HIMAGE i, const RECT&) {
             // Yellow must stay: red is 255, but green is nearly as strong with 250.
             RedEyeRemoval(i, i, {1, 1}, 2);
         },
         0xFFFA00, 0xFFFA00},
        {[](HIMAGE i, const RECT&) {
             // Here red, 64, is weaker than green, 110, and blue, 140, so nothing may change.
             RedEyeRemoval(i, i, {1, 1}, 2);
         },
         0x406E8C, 0x406E8C},
        {[](HIMAGE i, const RECT& r) { Edge(i, i, r, 10, 0); }, 0x4080FF, 0},
        {[](HIMAGE i, const RECT& r) { OilifyIntensity(i, i, r, 9); }, 0x4080FF, 0x4080FF},
        {[](HIMAGE i, const RECT& r) { Wave(i, i, r, 3, 4, 0, 1, 0); }, 0x4080FF, 0x4080FF},
    };
    for (const Case& one : cases) {
        const OwnedImage image = plain(4, 4, one.before);
        one.apply(image.get(), whole(4, 4));
        // The pixel at 1, 1 is also the centre passed to RedEyeRemoval.
        EXPECT_EQ(colorAt(image.get(), 1, 1), one.wanted) << "case " << &one - cases;
    }
    const OwnedImage aged = plain(4, 4, 0x808080);
    Sepia(aged.get(), aged.get(), whole(4, 4), 0);
    const uint32_t grey = colorAt(aged.get(), 0, 0);
    // Multiplying the lowest byte by 0x010101 repeats it in all three channels, so equality means
    // a pure grey. Only its being darker than before is required, not an exact value.
    EXPECT_EQ(grey, (grey & 255) * 0x010101);
    EXPECT_LT(grey, 0x808080u);
}

// A simple implementation of the oil effect, in the order that decides between equal counts.
TEST(PixelEffects, OilAsThePlainWay) {
    // A small number of colours makes equal counts frequent, which tests the choice between them.
    struct Size {
        int width, height, size, colors;
    };
    // Size 1 has radius 0, so each pixel keeps its value. With size 40 the window is wider than
    // the picture of 23 columns. In the last case a window can hold all 290 * 270 = 78300 pixels,
    // more than a 16-bit counter can express.
    for (const Size& one :
         {Size{30, 20, 5, 4}, {300, 12, 9, 250}, {23, 31, 40, 3}, {17, 9, 1, 256}, {290, 270, 560, 2}}) {
        const Pixels picture = noise(one.width, one.height, 24);
        // Multiplying by 9 spreads the values. As 9 is odd, the values stay distinct even where
        // the product wraps around at 256.
        for (size_t i = 0; i < picture->byteCount(); ++i)
            picture->bits[i] = uint8_t(picture->bits[i] % one.colors * 9);
        const OwnedImage source = createImage(picture), channels(KBLCreateImage(one.width, one.height, 24)),
                         pixels(KBLCreateImage(one.width, one.height, 24));
        OilifyRGB(source.get(), channels.get(), whole(one.width, one.height), one.size);
        OilifyIntensity(source.get(), pixels.get(), whole(one.width, one.height), one.size);
        const Pixels painted = pixelsOf(channels), whole = pixelsOf(pixels);
        // The direct way counts the whole window again for each pixel. In the largest picture only
        // every 97th row and column is checked, which makes 9 pixels.
        const int radius = one.size / 2, step = one.width > 200 && one.height > 200 ? 97 : 1;
        for (int y = 0; y < one.height; y += step)
            for (int x = 0; x < one.width; x += step) {
                // Counters 0 to 2 belong to the channels and 3 to the intensity. In wanted, the
                // first three bytes are the separate winners and the last three a whole pixel.
                int counts[4][256] = {}, best[4] = {};
                uint8_t wanted[6] = {};
                // Rows are visited from the bottom, and only a higher count replaces the best. For
                // the values 5, 7, 7, 5 the winner is 7, which reaches 2 first.
                for (int row = std::min(y + radius, one.height - 1); row >= std::max(y - radius, 0); --row)
                    for (int i = std::max(x - radius, 0); i <= std::min(x + radius, one.width - 1); ++i) {
                        const uint8_t* pixel = picture->row(row) + 3 * i;
                        for (int c = 0; c < 3; ++c)
                            if (++counts[c][pixel[c]] > best[c]) {
                                best[c] = counts[c][pixel[c]];
                                wanted[c] = pixel[c];
                            }
                        const int light = (77 * pixel[2] + 150 * pixel[1] + 29 * pixel[0]) >> 8;
                        // The pixel is copied when its intensity takes or extends the lead, so in
                        // the end it is the last one with the winning intensity.
                        if (++counts[3][light] > best[3]) {
                            best[3] = counts[3][light];
                            std::copy_n(pixel, 3, wanted + 3);
                        }
                    }
                ASSERT_EQ(std::memcmp(painted->row(y) + 3 * x, wanted, 3), 0) << x << "," << y << " of " << one.width;
                ASSERT_EQ(std::memcmp(whole->row(y) + 3 * x, wanted + 3, 3), 0) << x << "," << y << " of " << one.width;
            }
    }
}

// The whole image is recalculated with plain loops. As it is only 19 x 11, the window of 7 x 7
// crosses a border at many pixels.
TEST(PixelEffects, KernelsAtAllEdges) {
    const Pixels picture = noise(19, 11, 24);
    const OwnedImage source = createImage(picture), target(KBLCreateImage(19, 11, 24));
    // Returns a neighbour as the edge mode demands. In mode 0, adding the size first keeps the
    // remainder positive: x = -3 becomes 16. Mode 1 relies on sampleAt to use the nearest pixel
    // outside the image.
    const auto at = [&](int x, int y, int channel, int mode) {
        if (mode == 0) return sampleAt(*picture, (x + 19) % 19, (y + 11) % 11, channel);
        if (mode == 2 && (x < 0 || y < 0 || x >= 19 || y >= 11)) return 0;
        return sampleAt(*picture, x, y, channel);
    };
    const auto check = [&](int mode, int side, auto weightAt, double divisor, const char* what) {
        // Channel 0 is blue, so this is the reverse of the order red 1, green 2, blue 3 in the
        // calls.
        const int offsets[] = {3, 2, 1};
        for (int y = 0; y < 11; ++y)
            for (int x = 0; x < 19; ++x)
                for (int c = 0; c < 3; ++c) {
                    int sum = 0;
                    for (int row = 0; row < side; ++row)
                        for (int i = 0; i < side; ++i)
                            sum += weightAt(row, i) * at(x + i - side / 2, y + row - side / 2, c, mode);
                    // The quotient loses its fraction towards zero before the offset is added.
                    // With divisor 5.5, a sum of -9 gives -1, and with offset 3 the result is 2.
                    ASSERT_EQ(sampleAt(ReadLock(target.get()).pixels(), x, y, c),
                              std::clamp(int(sum / divisor) + offsets[c], 0, 255))
                        << what << mode << " at " << x << "," << y;
                }
    };
    const auto three = [](int row, int i) { return kernel3[row][i]; };
    for (const int mode : {0, 1, 2}) {
        KblConvolve3x3(source.get(), target.get(), whole(19, 11), kernel3, 1, 2, 3, 5.5f, mode);
        check(mode, 3, three, 5.5, "3 x 3");
        KblConvolve7x7(source.get(), target.get(), whole(19, 11), kernel7, 1, 2, 3, 21, mode);
        check(
            mode, 7, [](int row, int i) { return kernel7[row][i]; }, 21, "7 x 7");
    }
    // Without an argument for the edge mode, the result must equal mode 1.
    KblConvolve3x3Ver2(source.get(), target.get(), kernel3, 1, 2, 3, 7);
    check(1, 3, three, 7, "whole");
    // Divisor 10 makes the factor 1, so the level is the length of the gradient itself.
    Edge(source.get(), target.get(), whole(19, 11), 10, 2);
    // All in the last row, where the neighbours below count as 0. Columns 0 and 18 are corners of
    // the image.
    for (const int x : {0, 7, 18}) {
        // For 1, 0 the differences are taken between right and left, and i moves vertically; for
        // 0, 1 between below and above, and i moves horizontally. The middle has weight 2 and its
        // two neighbours 1.
        const auto sobel = [&](int dx, int dy) { // dx and dy select the direction
            int sum = 0;
            for (int i = -1; i <= 1; ++i)
                sum += (2 - std::abs(i)) *
                       (at(x + dx + i * dy, 10 + dy + i * dx, 1, 2) - at(x - dx + i * dy, 10 - dy + i * dx, 1, 2));
            return sum;
        };
        const int wanted = std::min(int(std::hypot(sobel(1, 0), sobel(0, 1))), 255);
        EXPECT_EQ(sampleAt(ReadLock(target.get()).pixels(), x, 10, 1), wanted);
    }
}

TEST(PixelEffects, MosaicAndExplosion) {
    const Pixels picture = noise(10, 10, 24);
    const OwnedImage source = createImage(picture), target(KBLCreateImage(10, 10, 24));
    // Cells are aligned to the image, not to the rectangle, so column 3 forms a cell of its own
    // width, followed by columns 4 to 7 and 8 to 9.
    KblPixelize(source.get(), target.get(), {3, 0, 9, 9}, 4, 4);
    // This cell is cut by the lower border and has 4 * 2 = 8 pixels. Two of its opposite corners
    // must have the same average.
    int sum = 0;
    for (int y = 8; y < 10; ++y)
        for (int x = 4; x < 8; ++x)
            sum += sampleAt(*picture, x, y, 0);
    for (const auto& [x, y] : {std::pair{4, 8}, {7, 9}})
        EXPECT_EQ(sampleAt(*pixelsOf(target), x, y, 0), sum / 8);
    EXPECT_EQ(colorAt(target.get(), 3, 0) >> 16, uint32_t((sampleAt(*picture, 3, 0, 2) + sampleAt(*picture, 3, 1, 2) +
                                                           sampleAt(*picture, 3, 2, 2) + sampleAt(*picture, 3, 3, 2)) /
                                                          4));
    // Column 2 is outside the rectangle, so the target is still black there.
    EXPECT_EQ(colorAt(target.get(), 2, 0), 0u);

    // No pixel moves with amount 0, so the result is a plain copy.
    Explosion(source.get(), target.get(), whole(10, 10), 0);
    EXPECT_TRUE(same(*picture, *pixelsOf(target)));
    Explosion(source.get(), target.get(), whole(10, 10), 6);
    const Pixels once = pixelsOf(target);
    // Each call starts a new generator and first copies the source, so neither earlier numbers nor
    // the target's old content may have an influence.
    Explosion(source.get(), target.get(), whole(10, 10), 6);
    EXPECT_TRUE(same(*once, *pixelsOf(target))) << "the same pattern again";
}

TEST(PixelEffects, WavesStandStillWithoutHeight) {
    const Pixels picture = noise(21, 21, 24);
    const OwnedImage source = createImage(picture), target(KBLCreateImage(21, 21, 24));
    // The empty rectangle doesn't restrict the effect: the target starts black and must become a
    // full copy of the picture.
    for (const int clamped : {0, 1}) {
        Wave(source.get(), target.get(), {}, 0, 5, 0, clamped, 0);
        EXPECT_TRUE(same(*picture, *pixelsOf(target)));
    }
    // With the last argument set, the pixel at 3, 18 must take its colour from 10, 10, the centre
    // of the 21 x 21 picture.
    Wave(source.get(), target.get(), {}, 0, 5, 0, 0, 1);
    EXPECT_EQ(colorAt(target.get(), 3, 18), colorAt(source.get(), 10, 10));
    Wave(source.get(), target.get(), {}, 1000, 1e9, 90, 0, 0); // all source points are far outside the image
    EXPECT_EQ(colorAt(target.get(), 10, 10), 0u);
}

TEST(PixelEffects, BordersAroundPictures) {
    const OwnedImage picture = plain(60, 40, 0x6080A0), target(KBLCreateImage(60, 40, 24));
    const HIMAGE in = picture.get(), out = target.get();
    const OwnedImage shape(KBLCreateImage(10, 10, 8)); // dark, so the picture is visible inside the rectangle
    // RGB puts red into the lowest byte, colorAt into the highest, so the border appears as
    // 0xFF0000. Column 9 is the last one before the rectangle.
    Envelope(in, out, shape.get(), {10, 10, 40, 30}, RGB(255, 0, 0), 0, 0);
    EXPECT_EQ(colorAt(out, 20, 20), 0x6080A0u);
    EXPECT_EQ(colorAt(out, 9, 20), 0xFF0000u);
    // This rectangle extends beyond the image at the left and below. The last argument exchanges
    // the sides: the colour now fills the inside, and the picture remains outside.
    Envelope(in, out, shape.get(), {-30, 10, 40, 60}, RGB(255, 0, 0), 0, 1);
    EXPECT_EQ(colorAt(out, 0, 39), 0xFF0000u);
    EXPECT_EQ(colorAt(out, 50, 20), 0x6080A0u);

    // With a strength of 0 the border is invisible, and the target must be an exact copy.
    Border3DButton(in, out, 10, 10, 0, 1, 0xFFFFFF, 0);
    EXPECT_TRUE(same(*pixelsOf(picture), *pixelsOf(target)));
    struct Light {
        int light;
        bool top, left, bottom, right;
    };
    // Only 0 to 3 stand for different corners. The value 4 acts like 3, while 7 and -1 act like 0.
    for (const Light& one : {Light{0, 1, 1, 0, 0},
                             {1, 1, 0, 0, 1},
                             {2, 0, 0, 1, 1},
                             {3, 0, 1, 1, 0},
                             {4, 0, 1, 1, 0},
                             {7, 1, 1, 0, 0},
                             {-1, 1, 1, 0, 0}}) {
        Border3DButton(in, out, 10, 10, 100, 1, 0xFFFFFF, one.light);
        // Tests the blue byte. The picture itself has 160 there, so a side counts as unlit only if
        // it has really been darkened.
        const auto isLit = [&](int x, int y) { return (colorAt(out, x, y) & 255) > 150; };
        // The four points lie within the border, which is 10 pixels wide, far from the corners
        // where two sides meet.
        EXPECT_EQ(isLit(30, 5), one.top) << one.light;
        EXPECT_EQ(isLit(5, 20), one.left) << one.light;
        EXPECT_EQ(isLit(30, 34), one.bottom) << one.light;
        EXPECT_EQ(isLit(54, 20), one.right) << one.light;
        // The area inside the border must keep the picture's colour for each direction of light.
        EXPECT_EQ(colorAt(out, 30, 20), 0x6080A0u);
    }
}
