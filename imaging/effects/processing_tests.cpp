/*
 * Checks the pixel operations with small pictures whose results can be worked out by hand: flat
 * ones, single dots and noise. A helper fills the raw bytes of an image, an operation runs, and
 * single samples are read back. The raw bits begin with the bottom row, but samples are read with
 * y from the top, so in a picture 30 pixels high row 5 from the bottom is y = 24. Several tests
 * rely on new images being zero, and some reuse a target of an earlier step, so the order of calls
 * within a test matters.
 */
#include "imaging/effects/processing.h"

#include <cstring>

#include "imaging/core/images.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/stopping.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/transparency.h"

namespace {
// Sets whole bytes, including the fourth one of 32 bit pixels, so level is a grey level only from
// 8 bits on. With 1 bit it is a pattern for eight pixels: 0xFF sets all of them.
OwnedImage plain(int width, int height, int bpp, int level) {
    OwnedImage image(KBLCreateImage(width, height, bpp));
    std::memset(KBLGetBits(image.get()), level, KBLSizeImage(image.get()));
    return image;
}
// The lock is a temporary that lasts until the sample has been read, so no lock is left when the
// next operation starts.
int levelAt(HIMAGE image, int x, int y, int channel = 0) { return sampleAt(ReadLock(image).pixels(), x, y, channel); }
uint32_t grey(int level) { return uint32_t(level * 0x010101); }
} // namespace

TEST(Processing, SamplesOfAllDepths) {
    using Change = int (*)(HIMAGE, HIMAGE);
    // The wanted values are for pixels of 200: 200 * 200 / 255 = 156.9 becomes 157, while 200 +
    // 100 and 200 * 2 are limited to 255. Thresholds of 200 and 201 show that a value equal to the
    // threshold counts as reached.
    const std::pair<Change, int> changes[] = {
        {[](HIMAGE a, HIMAGE b) { return IPLAddS(a, b, 100); }, 255},
        {[](HIMAGE a, HIMAGE b) { return IPLAddS(a, b, -100); }, 100},
        {[](HIMAGE a, HIMAGE b) { return IPLSubtractS(a, b, 20, 0); }, 180},
        {[](HIMAGE a, HIMAGE b) { return IPLSubtractS(a, b, 220, 1); }, 20},
        {[](HIMAGE a, HIMAGE b) { return IPLMultiplyS(a, b, 2); }, 255},
        {[](HIMAGE a, HIMAGE b) { return IPLThreshold(a, b, 200); }, 255},
        {[](HIMAGE a, HIMAGE b) { return IPLThreshold(a, b, 201); }, 0},
        {[](HIMAGE a, HIMAGE b) { return IPLNot(a, b); }, 55},
        {[](HIMAGE a, HIMAGE b) { return IPLAdd(a, a, b); }, 255},
        {[](HIMAGE a, HIMAGE b) { return IPLSubtract(a, a, b); }, 0},
        {[](HIMAGE a, HIMAGE b) { return IPLMultiply(a, a, b); }, 157},
        {[](HIMAGE a, HIMAGE b) { return IPLAnd(a, a, b); }, 200},
        {[](HIMAGE a, HIMAGE b) { return IPLXor(a, a, b); }, 0},
        {[](HIMAGE a, HIMAGE b) { return IPLBlurCenter(a, b, 5); }, 200},
        {[](HIMAGE a, HIMAGE b) { return IPLMirror(a, b, -1); }, 200},
    };
    for (const int depth : {8, 24, 32})
        for (const auto& [change, wanted] : changes) {
            // The sample is read in the last of 9 columns, where an operation that takes pixels in
            // groups of 4 or 8 has its remainder.
            const OwnedImage source = plain(9, 9, depth, 200), target(KBLCreateImage(9, 9, depth));
            EXPECT_TRUE(change(source.get(), target.get()));
            EXPECT_EQ(levelAt(target.get(), 8, 4), wanted) << depth;
            // A target that is one row lower and a source of 4 bits must both be refused.
            EXPECT_FALSE(change(source.get(), OwnedImage(KBLCreateImage(9, 8, depth)).get()));
            EXPECT_FALSE(change(OwnedImage(KBLCreateImage(9, 9, 4)).get(), target.get()));
        }
    // 11 pixels don't fill whole bytes, so mirroring has to move bits across the byte border: the
    // reversed row starts with 01110000. Source and target are the same image here.
    const OwnedImage bits = plain(11, 3, 1, 0xC1);
    EXPECT_TRUE(IPLMirror(bits.get(), bits.get(), 1));
    EXPECT_EQ(KBLGetBits(bits.get())[0], 0x70); // 11000001 110 in reverse order
    EXPECT_TRUE(IPLNot(bits.get(), bits.get()));
    EXPECT_EQ(KBLGetBits(bits.get())[0], 0x8F);
}

TEST(Processing, NewImagesOfFilters) {
    const OwnedImage small = plain(20, 20, 4, 0), bits(KBLCreateImage(20, 20, 1));
    EXPECT_EQ(KBLbpp(OwnedImage(IPLMedianFilter(small.get(), 3, 3, 1, 1)).get()), 24);
    // Rows of 20 pixels take 4 bytes with 1 bit, so byte 40 starts row 10, and 0x08 is the pixel
    // at x = 4. That is far enough from the borders for two steps of growth.
    KBLGetBits(bits.get())[40] = 0x08; // one pixel, in row 10 from the bottom
    // Two iterations reach two pixels in each direction, which makes 5 x 5 = 25 pixels of one.
    // Eroding as often must lead back to the single pixel.
    const OwnedImage grown(IPLDilate(bits.get(), 2)), shrunk(IPLErode(grown.get(), 2));
    int counts[256];
    KBLNumColorUsed(grown.get(), counts);
    EXPECT_EQ(counts[1], 25);
    EXPECT_TRUE(KBLCompareImages(shrunk.get(), bits.get()));
    // In a window of 3 columns the anchor can be 0 to 2, so 3 has to fail.
    EXPECT_EQ(IPLMaxFilter(bits.get(), 3, 3, 3, 1), 0);
    // The weights of these filters add up to 1, so a flat picture must come back unchanged.
    const OwnedImage flat = plain(9, 9, 24, 90);
    for (const KBLIplFilter keeping : {KBLIplGauss3, KBLIplGauss5, KBLIplSharpen})
        EXPECT_TRUE(KBLCompareImages(flat.get(), OwnedImage(IPLFixedFilter(flat.get(), keeping)).get())) << keeping;
}

// Applies each filter to a black picture with one pixel of 100: its neighbours then show the weights.
TEST(Processing, FixedFiltersAreKnownByTheirNumbers) {
    const OwnedImage dot(KBLCreateImage(9, 9, 24));
    KBLFillImageByRGBColor2(dot.get(), RGB(100, 100, 100), 4, 4, 4, 4);
    // With Gauss3 the dot of 100 gives 2/16 = 12.5, 1/16 = 6.25 and 4/16 = 25, stored without
    // fractions. The left neighbour has the dot on its right, hence 100 for KBLIplPrewittUpright
    // and 200 for KBLIplSobelUpright, whose middle row counts twice.
    const struct {
        int left, above, corner, middle;
    } wanted[] = {{100, 0, 100, 0}, {0, 100, 100, 0},   {200, 0, 100, 0}, {0, 200, 100, 0},
                  {0, 0, 0, 255},   {255, 255, 0, 255}, {12, 12, 6, 25},  {9, 9, 5, 22},
                  {0, 0, 0, 255},   {0, 0, 0, 255},     {0, 0, 0, 200}};
    // The index is used as the filter, so the rows must keep the order of the enum; a filter
    // inserted there shifts the numbers that callers may use.
    for (int i = 0; i < int(std::size(wanted)); ++i) {
        const OwnedImage made(IPLFixedFilter(dot.get(), KBLIplFilter(i)));
        EXPECT_EQ(levelAt(made.get(), 3, 4), wanted[i].left) << i;
        EXPECT_EQ(levelAt(made.get(), 4, 3), wanted[i].above) << i;
        EXPECT_EQ(levelAt(made.get(), 3, 3), wanted[i].corner) << i;
        EXPECT_EQ(levelAt(made.get(), 4, 4), wanted[i].middle) << i;
    }
    EXPECT_EQ(IPLFixedFilter(dot.get(), KBLIplFilter(11)), 0);
}

TEST(Processing, SizesAndTurnsCountFromTheBottom) {
    const OwnedImage source = plain(10, 10, 24, 200), target(KBLCreateImage(30, 30, 24));
    // Twice the width and the same height give 20 x 10 pixels in the bottom left corner, which is
    // x 0 to 19 and y 20 to 29 when read from the top. Pixels just outside must still be 0.
    EXPECT_TRUE(IPLResize(source.get(), target.get(), 2, 1, 1, 1, 1));
    EXPECT_EQ(levelAt(target.get(), 19, 20), 200);
    EXPECT_EQ(levelAt(target.get(), 20, 29), 0);
    EXPECT_EQ(levelAt(target.get(), 0, 19), 0);
    // 19 is interpolation 3 together with the 16 for smooth edges.
    for (const int interpolation : {0, 1, 2, 3, 19}) {
        EXPECT_TRUE(IPLResize(source.get(), target.get(), 30, 30, interpolation));
        EXPECT_EQ(levelAt(target.get(), 15, 0), 200);
    }
    EXPECT_TRUE(IPLDecimateBlur(target.get(), source.get(), 10, 10, 3));
    EXPECT_FALSE(IPLResizeAlpha(source.get(), target.get(), 30, 30, 1));

    const OwnedImage canvas(KBLCreateImage(30, 30, 24)), corner(KBLCreateImage(30, 30, 24));
    KBLGetBits(corner.get())[3 * 20] = 99; // 20 pixels to the right of the origin
    // IPLGetRotateShift() adds to these values, so they must be set before. The dot at (20, 0)
    // turns to (0, -20), and the shift of 25 moves it to row 5 from the bottom, which is read as y
    // = 24.
    double x = 0, y = 25;
    IPLGetRotateShift(0, 0, 90, &x, &y);
    EXPECT_TRUE(IPLRotate(corner.get(), canvas.get(), 90, x, y, 0));
    EXPECT_EQ(levelAt(canvas.get(), 0, 24), 99); // clockwise: 20 pixels below the shifted origin
    // Half a turn around (15, 10) takes (20, 0) to (2 * 15 - 20, 2 * 10 - 0) = (10, 20), which is
    // y = 9 from the top.
    EXPECT_TRUE(IPLRotateCenter(corner.get(), canvas.get(), 180, 15, 10, 0));
    EXPECT_EQ(levelAt(canvas.get(), 10, 9), 99);
}

TEST(Processing, PartsOfAResizedPictureMeet) {
    const OwnedImage source = createImage(noise(101, 77, 24));
    // The first size reduces the 101 x 77 pixels, the second one enlarges them, so both orders of
    // weighting are used.
    for (const SIZE size : {SIZE{40, 29}, {260, 155}})
        for (const int interpolation : {0, 1, 2, 3}) {
            const OwnedImage whole(KBLCreateImage(size.cx, size.cy, 24)), part(KBLCreateImage(13, 7, 24));
            ASSERT_TRUE(IPLResize(source.get(), whole.get(), size.cx, size.cy, interpolation));
            // Source pixels per target pixel. With a width of 40 this is 2.525, so a part at x =
            // 11 begins at 27.775, between two pixels.
            const double across = 101.0 / size.cx, down = 77.0 / size.cy;
            for (const POINT at : {POINT{0, 0}, {11, 17}, {size.cx - 13, size.cy - 7}}) {
                ASSERT_TRUE(IPLResizePart(source.get(), part.get(), at.x * across, at.y * down, (at.x + 13) * across,
                                          (at.y + 7) * down, interpolation));
                // Positions computed from the borders of the part may differ slightly in rounding,
                // so a difference of one level is accepted.
                for (int i = 0; i < 13 * 7; ++i)
                    EXPECT_NEAR(levelAt(part.get(), i % 13, i / 13), levelAt(whole.get(), at.x + i % 13, at.y + i / 13),
                                1);
            }
        }
    // Refused are a part that begins left of the source, one that ends beyond its 101 columns and
    // one without width.
    EXPECT_FALSE(IPLResizePart(source.get(), source.get(), -1, 0, 10, 10, 1));
    EXPECT_FALSE(IPLResizePart(source.get(), source.get(), 0, 0, 102, 10, 1));
    EXPECT_FALSE(IPLResizePart(source.get(), source.get(), 10, 0, 10, 10, 1));
}

TEST(Processing, PicturesOverOthers) {
    const OwnedImage source = createImage(noise(20, 20, 24)), target(KBLCreateImage(40, 30, 24)),
                     mask = plain(40, 30, 1, 0xFF);
    // The rectangle includes its right and bottom, so it is 20 x 20 like the source. The 10
    // columns and rows outside the target are cut off, and source pixel (10, 10) lands at (0, 0).
    EXPECT_TRUE(IPLTransparentBlt(source.get(), target.get(), 0, 0, 0, {-10, -10, 9, 9}, 0));
    EXPECT_EQ(levelAt(target.get(), 0, 0), levelAt(source.get(), 10, 10));
    EXPECT_EQ(levelAt(target.get(), 9, 9), levelAt(source.get(), 19, 19));
    EXPECT_EQ(levelAt(target.get(), 10, 9), 0);
    // Completely outside the target.
    EXPECT_TRUE(IPLTransparentBlt(source.get(), target.get(), 0, 0, 0, {100, 0, 119, 19}, 0));
    // Column 20 is already outside a source of 20 columns, and 6 columns wouldn't match the 10 of
    // the target.
    EXPECT_FALSE(IPLTransparentBlt2(source.get(), target.get(), 0, 0, 0, {0, 0, 9, 9}, {15, 0, 20, 9}, 0));

    {
        // The block ends the lock before the mask is used below.
        const WriteLock writing(mask.get());
        writing.pixels().row(12)[2] = 0; // protects pixels 16 to 23
    }
    EXPECT_TRUE(IPLTransparentBlt(source.get(), target.get(), 0, 0, mask.get(), {10, 10, 29, 29}, 0));
    EXPECT_EQ(levelAt(target.get(), 15, 12), levelAt(source.get(), 5, 2));
    EXPECT_EQ(levelAt(target.get(), 16, 12), 0);

    const OwnedImage shape = plain(10, 10, 8, 128), paper = plain(20, 20, 24, 255);
    // Black with an alpha of 128 leaves 255 - 128 = 127 of white paper.
    EXPECT_TRUE(IPLSoftShadow(RGB(0, 0, 0), paper.get(), shape.get(), 0, 0, {5, 5, 14, 14}));
    EXPECT_EQ(colorAt(paper.get(), 5, 5), grey(127));
    EXPECT_EQ(colorAt(paper.get(), 15, 5), grey(255));
    // (200 * 128 + 100 * 127) / 255 = 150.2. Position (8, 4) is beyond the 5 columns of the first
    // image and the 3 rows of the second, so this also shows that both are brought to a common
    // size.
    EXPECT_EQ(
        levelAt(
            OwnedImage(IPLAlphaCompositeC(plain(5, 5, 24, 200).get(), plain(9, 3, 24, 100).get(), 128, 127, 0)).get(),
            8, 4),
        150);
}

TEST(Processing, PerspectiveWithMasksAndAlphas) {
    // The second quad swaps two corners so that its sides cross, the third has three corners on
    // one line. Neither can be the image of a rectangle, so both must fail.
    const POINT quad[] = {{10, 5}, {50, 10}, {45, 50}, {5, 40}}, crossed[] = {{10, 5}, {45, 50}, {50, 10}, {5, 40}},
                straight[] = {{0, 0}, {10, 0}, {20, 0}, {5, 40}};
    const OwnedImage source = plain(30, 30, 24, 200);
    // Works on a fresh target of 50 for each call and returns an empty image after a failure. A
    // local variable within a conditional expression isn't moved by itself, hence std::move.
    const auto warped = [&](HIMAGE mask, const POINT* to, int interpolation) {
        OwnedImage target = plain(60, 60, 24, 50);
        return IPLWarpPerspectiveQ(source.get(), target.get(), mask, to, interpolation) ? std::move(target)
                                                                                        : OwnedImage();
    };
    const OwnedImage direct = warped(0, quad, 18), mask = plain(60, 60, 1, 0xFF);
    EXPECT_FALSE(warped(0, crossed, 2));
    EXPECT_FALSE(warped(0, straight, 2));
    // A mask with all pixels set may give slightly different rounding, so the pictures are
    // compared by psnr and not for equality.
    const OwnedImage masked = warped(mask.get(), quad, 18);
    EXPECT_GT(psnr(ReadLock(direct.get()).pixels(), ReadLock(masked.get()).pixels()), 50);
    std::memset(KBLGetBits(mask.get()), 0, KBLSizeImage(mask.get()) / 2); // only the upper half is changed
    const OwnedImage half = warped(mask.get(), quad, 18);
    EXPECT_EQ(levelAt(half.get(), 25, 29), 200);
    EXPECT_EQ(levelAt(half.get(), 25, 30), 50);

    // The warp has no parameter for an alpha; the one attached to the source has to be respected.
    // Its upper half stays 0, so the upper part of the quad keeps the 50 of the target.
    const HIMAGE alpha = KBLCreateImage(30, 30, 8);
    std::memset(KBLGetBits(alpha), 255, KBLSizeImage(alpha) / 2); // the lower half is opaque
    KBLSetImageTransparentEx(source.get(), alpha);
    const OwnedImage faded = warped(0, quad, 18);
    EXPECT_EQ(levelAt(faded.get(), 25, 12), 50);
    EXPECT_EQ(levelAt(faded.get(), 25, 40), 200);
    EXPECT_EQ(levelAt(faded.get(), 6, 6), 50); // the corners of the bounding box stay unchanged
}

TEST(Processing, ColorsAndCurves) {
    // Sets only the bottom left pixel, which is (0, 1) from the top in a picture of 2 rows. The
    // colour is given as blue, green, red.
    const auto balanced = [](int hue, int light, int saturation, RGBQUAD color) {
        const OwnedImage image(KBLCreateImage(2, 2, 24));
        std::memcpy(KBLGetBits(image.get()), &color, 3);
        EXPECT_TRUE(IPLHLSColorBalance(image.get(), image.get(), {0, 0, 1, 1}, hue, light, saturation));
        return colorAt(image.get(), 0, 1);
    };
    // Without saturation the lightness remains: (50 + 200) / 2 = 125. In the next line half of the
    // way from 100 to 255 is 177.5, stored as 177.
    EXPECT_EQ(balanced(0, 0, -100, {50, 100, 200, 0}), grey(125));
    EXPECT_EQ(balanced(0, 50, 0, {100, 100, 100, 0}), grey(177));
    EXPECT_EQ(balanced(0, -100, 0, {50, 100, 200, 0}), 0u);
    const uint32_t turned = balanced(120, 0, 0, {0, 0, 255, 0});
    EXPECT_GT(turned >> 8 & 255, 250u);
    EXPECT_LT(turned >> 16, 6u);

    struct Case {
        float amount;
        int invert, plate;
        uint32_t wanted;
    };
    // The colour is red 200, green 100, blue 50. Black takes 255 - 200 = 55 from each ink: cyan
    // has 0 left and magenta 155 - 55 = 100. Plates show ink as dark, so they become 255, 155 and,
    // for black, 200.
    for (const Case& one : {Case{0, 0, 1, 0xC86432},
                            {1, 0, 1, 0xFFFFFF},
                            {-1, 0, 1, 0},
                            {0, 1, 1, 0x379BCD},
                            {0, 0, 2, grey(255)},
                            {0, 0, 3, grey(155)},
                            {0, 0, 5, grey(200)}}) {
        const OwnedImage image(KBLCreateImage(1, 1, 24));
        const uint8_t color[] = {0x32, 0x64, 0xC8};
        std::memcpy(KBLGetBits(image.get()), color, 3);
        EXPECT_TRUE(IPLTransformColor(image.get(), one.amount, one.invert, one.plate));
        EXPECT_EQ(colorAt(image.get(), 0, 0), one.wanted) << one.amount << one.plate;
    }
    const auto curved = [](int level, auto curve) {
        const OwnedImage image = plain(3, 3, 24, level);
        EXPECT_EQ(curve(image.get()), 1);
        return levelAt(image.get(), 1, 1);
    };
    // A gamma of 1 isn't quite neutral in IPLGamma(): white becomes 254. IPLColorsGammaContrast()
    // below must keep both ends exactly.
    const auto gamma = [](HIMAGE image) { return IPLGamma(image, 1); };
    EXPECT_EQ(curved(128, gamma), 128);
    EXPECT_EQ(curved(255, gamma), 254);
    for (const int level : {0, 128, 255})
        EXPECT_EQ(
            curved(level, [](HIMAGE image) { return IPLColorsGammaContrast(image, 1, 1, 1, 1, 0, 1 / 255.0, 1, 1); }),
            level);
    // With 0 for shadows, a gamma of 0.5 must leave this darker level alone.
    EXPECT_EQ(curved(100, [](HIMAGE image) { return IPLColorsGammaContrast(image, 1, 1, 1, 0.5, 0, 1 / 255.0, 1, 0); }),
              100);
    EXPECT_EQ(IPLColorsGammaContrast(0, 1, 1, 1, 1, 0, 1, 1, 1), -1);

    // Without the other arrays the three channels of the 9 pixels are counted together: 27.
    int counts[256];
    EXPECT_EQ(IPLComputeHistogramRGB(plain(3, 3, 24, 9).get(), counts, nullptr, nullptr), 1);
    EXPECT_EQ(counts[9], 27);
}

TEST(Processing, GreyKernels) {
    const OwnedImage image = plain(7, 5, 8, 200);
    const int same[9] = {0, 0, 0, 0, 1, 0, 0, 0, 0};
    const float twice[9] = {0, 0, 0, 0, 2, 0, 0, 0, 0};
    EXPECT_EQ(IPLFilterGrey3x3(image.get(), same, 0), 1);
    EXPECT_EQ(levelAt(image.get(), 3, 3), 200);
    // Floats aren't limited to 255, so doubling twice gives 400 and 800. Element 34 is the last of
    // 7 x 5, a corner, so pixels at the border must be filtered too.
    float* plane = IPLFilterGreyFP3x3f(image.get(), twice);
    float* again = IPLFilterGreyFP3x3f(plane, 7, 5, twice);
    EXPECT_EQ(plane[34], 400);
    EXPECT_EQ(again[34], 800);
    std::free(plane);
    std::free(again);
    // The result is the image itself and not a new one, so it must not be released a second time.
    // Here 400 is limited to 255.
    EXPECT_EQ(IPLFilterGreyFP3x3(image.get(), twice), image.get());
    EXPECT_EQ(levelAt(image.get(), 3, 3), 255);
    EXPECT_EQ(IPLFilterGrey3x3(0, same, 0), -1);
    EXPECT_TRUE(IPLImageFillByColor(image.get(), 0, 7));
    EXPECT_EQ(levelAt(image.get(), 6, 4), 7);
}

TEST(Processing, EndsEarlyWhenNobodyWaits) {
    const OwnedImage image = plain(64, 64, 24, 100);
    std::stop_source source;
    {
        const StoppableEffects stoppable(source.get_token());
        EXPECT_EQ(IPLBlurCenter(image.get(), image.get(), 3), 1);
        // A stop request can't be withdrawn, so the success after the block shows that the token
        // only counts while StoppableEffects exists.
        source.request_stop();
        EXPECT_EQ(IPLBlurCenter(image.get(), image.get(), 3), 0);
    }
    EXPECT_EQ(IPLBlurCenter(image.get(), image.get(), 3), 1);
}
