/*
 * Tests the exported enhancements on small painted or noisy pictures. Some results are compared
 * with worked numbers or with a formula computed in the test, others with properties such as a
 * kept luminance, a kept order of tones or a smaller colour cast. Most tests paint a picture, let
 * changed() apply a function to a copy and compare the two. The table of enhancements is shared by
 * the tests for pictures of few tones, for numbers of threads and for refusals, so a new entry is
 * covered by these at once.
 */
#include "imaging/effects/enhancement.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "imaging/core/images.h"
#include "imaging/effects/enhancement/analysis.h"
#include "imaging/effects/enhancement/black_body.h"
#include "imaging/effects/enhancement/luminance.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/test_pictures.h"

namespace {
// The name appears in messages of failed tests, but it also selects the functions in
// PicturesOfFewTones, so renaming an entry can exclude it there. The function pointer accepts only
// lambdas that capture nothing.
struct Enhancement {
    const char* name;
    int (*apply)(HIMAGE image);
};
// Each function with arguments that change the picture.
const Enhancement enhancements[] = {
    {"colours", [](HIMAGE i) { return KblAIPFixColors(i, 1.3, 0.9, 1, -1); }},
    {"automatic levels", [](HIMAGE i) { return KblAIPFixLuminosityAndContrast(i, 1, 1); }},
    {"gamma of shadows", [](HIMAGE i) { return KblAIPFixLuminosityAndContrastEx(i, 0.6, 1, 0, 1, 0.1); }},
    {"balance", [](HIMAGE i) { return KblAIPBalanceImage(i, 1.2, 1, 0.9, 1.5, 1, 1, 1, -1, 1); }},
    {"quick balance", [](HIMAGE i) { return KblAIPBalanceImage(i, 1.2, 1, 0.9, 1.5, 1, 1, 1, -1, 0); }},
    {"more contrast", [](HIMAGE i) { return KblAIPIncreaseContrast(i, 1, 1, 50); }},
    {"less contrast", [](HIMAGE i) { return KblAIPDecreaseContrast(i, 1, 1, 50); }},
    {"equalized", [](HIMAGE i) { return KblAIPEqualizeHistogram(i, 1, 1, 100); }},
    {"equalized channels", [](HIMAGE i) { return KblAIPEqualizeHistogramRGB(i, 100); }},
    {"exposure, equalized", [](HIMAGE i) { return KblAIPEnhanceExposure(i, 1, 1, 100, 0, 1); }},
    {"exposure, stretched", [](HIMAGE i) { return KblAIPEnhanceExposure(i, 1, 1, 100, 0, 5); }},
    {"exposure, automatic", [](HIMAGE i) { return KblAIPEnhanceExposure(i, 1, 1, 100, 0, 6); }},
    {"exposure of channels", [](HIMAGE i) { return KblAIPEnhanceExposureRGB(i, 1, 1, 100, 0, 1); }},
    {"automatic", [](HIMAGE i) { return KblAIPAutoEnhance(i, 1); }},
    {"automatic colours", [](HIMAGE i) { return KblAIPEnhanceColors(i, 0, 0, 100); }},
    {"automatic exposure", [](HIMAGE i) { return KblAIPEnhanceExposureEx(i, 1, 1, 1, 100, 0); }},
    {"temperature", [](HIMAGE i) { return KblAIPConvertTemperature(i, 6500, 3000, 100); }},
    {"vignetting", [](HIMAGE i) { return KblAIPAntiVignetting(i, 60); }},
    {"sharp", [](HIMAGE i) { return KblAIPSharpen(i, 2, 1, -1); }},
    {"sharp luminance", [](HIMAGE i) { return KblAIPSharpen(i, 2, 0, -1); }},
    {"soft", [](HIMAGE i) { return KblAIPBlur(i, 1, 1, -1); }},
    {"sharp by surroundings", [](HIMAGE i) { return KblAIPExtrapolateSharpen(i, 9); }},
};

// Works on a copy, so that the caller can compare the result with the picture. It also expects the
// function to return 1; a call that should refuse needs its result inverted.
Pixels changed(const Pixels& picture, int (*apply)(HIMAGE)) {
    const OwnedImage image = createImage(copyPixels(*picture));
    EXPECT_EQ(apply(image.get()), 1);
    return sharedPixels(ReadLock(image.get()));
}

Pixels painted(int width, int height, const std::function<uint32_t(int x, int y)>& color) {
    Pixels pixels = newPixels(width, height, 24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const uint32_t value = color(x, y);
            // Copies the three low bytes: on a little-endian machine, 0xRRGGBB is stored as blue,
            // green and red, the order in a picture of 24 bits.
            std::memcpy(pixels->row(y) + 3 * x, &value, 3);
        }
    return pixels;
}

// All greys, one per column.
Pixels greys() {
    // The multiplication repeats the level in each channel: column 64 gets 0x404040. Each level
    // has the same number of pixels, so the histogram is even.
    return painted(256, 32, [](int x, int) { return uint32_t(x * 0x010101); });
}
// All rows are the same, and the column is the level before the change. Reading blue is enough, as
// long as greys stay grey.
int greyAfter(int level, int (*apply)(HIMAGE)) { return changed(greys(), apply)->row(3)[3 * level]; }
} // namespace

TEST(Enhancement, WorkedNumbers) {
    struct Case {
        int (*apply)(HIMAGE);
        int level, wanted;
    };
    constexpr auto increase = [](HIMAGE i) { return KblAIPIncreaseContrast(i, 1, 1, 100); };
    constexpr auto decrease = [](HIMAGE i) { return KblAIPDecreaseContrast(i, 1, 1, 100); };
    constexpr auto root = [](HIMAGE i) { return KblAIPEnhanceExposure(i, 1, 1, 100, 0, 3); };
    constexpr auto rootOfShadows = [](HIMAGE i) { return KblAIPEnhanceExposure(i, 0, 1, 100, 0, 3); };
    constexpr auto brighter = [](HIMAGE i) { return KblAIPBalanceImage(i, 1, 1, 1, 2, 0, 1, 1, 0, 1); };
    constexpr auto gamma = [](HIMAGE i) { return KblAIPFixLuminosityAndContrast(i, 2, 0); };
    constexpr auto gammaOfLights = [](HIMAGE i) { return KblAIPFixLuminosityAndContrastEx(i, 2, 0, 1, 0, 0); };
    // The root maps 64 to 16 * 8 = 128, and if only shadows may change, 64 moves a quarter of that
    // way, to 80. Gamma 2 maps 128 to 128 * 128 / 255 = 64.25, stored as 64. Level 15 is below the
    // default dark threshold of 0.06 * 256 = 15.36 and stays.
    const Case cases[] = {
        {increase, 64, 8}, {increase, 192, 247},      {decrease, 64, 111},       {decrease, 192, 182}, {root, 64, 128},
        {root, 0, 0},      {rootOfShadows, 64, 80},   {rootOfShadows, 200, 200}, {brighter, 64, 128},  {gamma, 128, 64},
        {gamma, 15, 15},   {gammaOfLights, 127, 127}, {gammaOfLights, 192, 180}};
    for (const Case& one : cases)
        EXPECT_EQ(greyAfter(one.level, one.apply), one.wanted) << one.level << ", case " << &one - cases;
}

TEST(Enhancement, OverflowKeepsLuminance) {
    uint8_t pixel[3];
    // The colour is given as blue, green and red. Red is limited to 255, and the distances between
    // the channels shrink in the same proportion: 50 and 200 become 36 and 144. This keeps the
    // hue, while the luminance stays about 150.
    ClipToLuminance(150, 50, 100, 300, pixel);
    EXPECT_EQ(pixel[2], 255);
    EXPECT_EQ(pixel[1], 111);
    EXPECT_EQ(pixel[0], 75);
    ClipToLuminance(300, 300, 300, 300, pixel); // a grey has no hue to be preserved
    EXPECT_EQ(luminanceOf(pixel), 255);

    // With a gain of 1.5, the red of the left half grows from 224 to 336 and overflows. That of
    // the right half grows from 16 to 24, which is 0x18.
    const Pixels red = painted(30, 30, [](int x, int) { return x < 15 ? 0xE06050u : 0x100808u; });
    const Pixels after = changed(red, [](HIMAGE i) { return KblAIPFixColors(i, 1.5, 1, 1, -1); });
    EXPECT_NEAR(luminanceOf(after->row(0)), luminanceOf(red->row(0)), 1);
    EXPECT_GT(after->row(0)[2], 0xF0);
    EXPECT_EQ(after->row(0)[3 * 20 + 2], 0x18); // below the threshold: only the gain is applied
}

// Each combination of highlights, shadows and strength uses the tables in another way.
TEST(Enhancement, ExposureOfChannelsFollowsItsFormula) {
    const Pixels picture = noise(301, 40, 24);
    for (const auto& [highlights, shadows, strength] : {std::array{1, 1, 70}, {1, 1, 160}, {0, 1, 100}, {1, 0, 300}}) {
        const OwnedImage image = createImage(copyPixels(*picture));
        ASSERT_TRUE(KblAIPEnhanceExposureRGB(image.get(), highlights, shadows, strength, 0.2, 3));
        const LevelTable weights = BuildToneWeights(strength, highlights, shadows);
        // Starts as a copy, because pixels up to the threshold of 0.2 * 256 = 51.2 are skipped
        // below and must keep their colour.
        const Pixels wanted = copyPixels(*picture);
        mapPixels(viewOf(*picture), viewOf(*wanted), [&](const uint8_t* in, uint8_t* out) {
            const double luminance = luminanceOf(in), weight = weights[size_t(luminance)];
            // The weight blends the curve with the old level: 100 is mapped to 160, and a weight
            // of 0.5 gives 130.
            const auto mixed = [&](int i) { return weight * (16 * std::sqrt(in[i])) + (1 - weight) * in[i]; };
            if (luminance > 0.2 * 256) storeColor(luminance, mixed(0), mixed(1), mixed(2), out);
        });
        EXPECT_TRUE(same(*wanted, ReadLock(image.get()).pixels())) << strength;
    }
}

// Channels below the black point have no light that could be moved to the others.
TEST(Enhancement, StretchedShadowsGetTheirLightAndNoMore) {
    // The columns up to 200 combine red from 0 to 60, green from 20 to 51 and blue from 0 to 36,
    // so many channels are below the black point while others aren't. The greys on the right, 20
    // and 250, have enough pixels to widen the range of levels.
    const Pixels shadows = painted(256, 64, [](int x, int y) {
        if (x > 200) return uint32_t(y < 32 ? 0x141414 : 0xFAFAFA);
        return uint32_t(x % 16 * 4) << 16 | uint32_t(20 + y % 32) << 8 | uint32_t(x / 16 * 3);
    });
    // The image is created from the pixels themselves, not from a copy, so the old colours have to
    // be saved first.
    const Pixels before = copyPixels(*shadows);
    const OwnedImage image = createImage(shadows);
    ASSERT_EQ(KblAIPBalanceImage(image.get(), 1, 1, 1, 1, 1, 1, 1, 0, 1), 1);
    const ReadLock after(image.get());
    // The range must come from the old pixels, as the enhancement determined it before changing
    // them. release() keeps the temporary owner from freeing the image at the end of this
    // statement, while `picture` still needs it.
    const AipImage picture(createImage(copyPixels(*before)).release());
    const LevelRange range = FindClipLevels(picture.BuildLumaHistogram(), picture.pixelCount());
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 200; ++x) {
            const double light = luminanceOf(before->row(y) + 3 * x);
            // With a range from 20 to 250, a luminance of 43 becomes 23 * 255 / 230 = 25.5.
            // Luminances below the range become 0.
            const double wanted = std::max(light - range.low, 0.0) * 255 / (range.high - range.low);
            ASSERT_NEAR(luminanceOf(after.pixels().row(y) + 3 * x), wanted, 2) << x << ", " << y;
        }
}

TEST(Enhancement, SoftlyEvenedTonesKeepTheirOrder) {
    const OwnedImage image = createImage(painted(256, 64, [](int x, int y) { // bright clouds over a dark landscape
        // The first row contains each level once and thus shows the whole curve. The other 63 rows
        // have only levels from 0 to 23, which makes the histogram very uneven.
        return uint32_t(y == 0 ? x : x % 24) * 0x010101;
    }));
    ASSERT_EQ(KblAIPEnhanceExposure(image.get(), 1, 1, 100, 0, 2), 1);
    const ReadLock after(image.get());
    for (int x = 1; x < 256; ++x)
        ASSERT_GE(after.pixels().row(0)[3 * x], after.pixels().row(0)[3 * x - 3]) << x;
}

TEST(Enhancement, PicturesOfFewTones) {
    for (const auto& [name, apply] : enhancements) {
        const std::string_view called = name;
        // Only functions that derive their curve from the picture are tested here; those with
        // fixed arguments may well change a plain picture.
        if (called != "automatic levels" && !called.starts_with("exposure") && !called.starts_with("automatic") &&
            called != "equalized channels")
            continue;
        for (const uint32_t tone : {0x000000u, 0x808080u, 0xFFFFFFu}) {
            // A side of 120 is enough for Analyze(), which throws below 24. The functions must
            // therefore succeed here and still leave a single tone exactly as it is.
            const Pixels plain = painted(120, 120, [&](int, int) { return tone; });
            EXPECT_TRUE(same(*plain, *changed(plain, apply))) << name << tone;
        }
        // Two extreme tones have nothing between them that could be spread: black must stay black,
        // and white may lose only a little.
        const Pixels halves = painted(120, 120, [](int x, int) { return x < 60 ? 0u : 0xFFFFFFu; });
        const Pixels after = changed(halves, apply);
        EXPECT_EQ(after->row(0)[0], 0) << name;
        EXPECT_GE(after->row(0)[3 * 90], 240) << name;
    }
    // Ten levels from 100 to 109, each 12 columns wide. Automatic levels stretch them to the full
    // range, but equalising returns 0: their distance of 9 is below the 16 that isTooNarrow()
    // demands.
    const Pixels narrow = painted(120, 120, [](int x, int) { return uint32_t((100 + x / 12) * 0x010101); });
    const Pixels stretched = changed(narrow, [](HIMAGE i) { return KblAIPFixLuminosityAndContrast(i, 1, 1); });
    EXPECT_EQ(stretched->row(0)[0], 0);
    EXPECT_EQ(stretched->row(0)[3 * 119], 255);
    const OwnedImage image = createImage(narrow);
    EXPECT_EQ(KblAIPEqualizeHistogram(image.get(), 1, 1, 100), 0);
}

TEST(Enhancement, SameForAnyNumberOfThreads) {
    const Pixels picture = gradient(131, 97), grain = noise(131, 97, 24);
    // Seven parts of the gradient and one part of noise: 200 and 40 give 1440 / 8 = 180. The
    // picture has smooth tones, but also enough detail for the filters to have an effect.
    for (size_t i = 0; i < picture->byteCount(); ++i)
        picture->bits[i] = uint8_t((picture->bits[i] * 7 + grain->bits[i]) / 8);
    for (const auto& [name, apply] : enhancements) {
        // The capture makes an ordinary variable of the structured binding, which not every
        // compiler lets a lambda capture by itself.
        const Pixels after = withAnyThreads([&, apply = apply] { return changed(picture, apply); });
        // A function that does nothing would give the same result with any number of threads, so
        // each must also change the picture.
        EXPECT_FALSE(same(*picture, *after)) << name;
    }
}

TEST(Enhancement, Refusals) {
    for (const int depth : {1, 8, 16, 32})
        for (const auto& [name, apply] : enhancements) {
            // Depth 16 needs its own format constant. The picture is otherwise large enough for
            // Analyze(), so the depth is what makes the functions refuse.
            const OwnedImage image(KBLCreateImageFast(30, 30, depth == 16 ? bits565 : depth, 1));
            EXPECT_EQ(apply(image.get()), 0) << name << depth;
            EXPECT_EQ(apply(0), 0);
        }
    // With 23 rows, the picture is one row too small for Analyze(), so the automatic functions
    // must refuse it in spite of valid arguments.
    const Pixels picture = noise(30, 23, 24);
    const OwnedImage image = createImage(copyPixels(*picture));
    const HIMAGE i = image.get();
    // The other calls mostly have arguments without any effect, such as gains of 1 or neither
    // highlights nor shadows, or arguments outside of the accepted range, such as a gain of 0.4 or
    // a temperature of 2499.
    const int results[] = {KblAIPFixColors(i, 1, 1, 1, 0),
                           KblAIPFixColors(i, 0.4, 1, 1, 0),
                           KblAIPFixColors(i, 1, 1.6, 1, 0),
                           KblAIPFixLuminosityAndContrast(i, 1, 0),
                           KblAIPFixLuminosityAndContrast(i, 2.1, 0),
                           KblAIPFixLuminosityAndContrastEx(i, 2, 0, 0, 0, 0),
                           KblAIPBalanceImage(i, 1, 1, 1, 0, 0, 1, 1, 0, 1),
                           KblAIPBalanceImage(i, 1, 1, 1, 5, 0, 1, 1, 0, 0),
                           KblAIPEqualizeHistogram(i, 0, 0, 100),
                           KblAIPEnhanceExposure(i, 0, 0, 100, 0, 1),
                           KblAIPEnhanceExposureRGB(i, 0, 0, 100, 0, 1),
                           KblAIPAutoEnhance(i, 1),
                           KblAIPEnhanceColors(i, 0, 0, 100),
                           KblAIPEnhanceExposureEx(i, 1, 1, 0, 100, 0),
                           KblAIPConvertTemperature(i, 0, 2499, 100),
                           KblAIPConvertTemperature(i, 100, 5000, 100),
                           KblAIPSharpen(i, 0, 1, 0),
                           KblAIPBlur(i, 0, 0, 0),
                           KblAIPExtrapolateSharpen(i, 0),
                           KblAIPExtrapolateSharpen(i, -5),
                           KblAIPAntiVignetting(i, 50)};
    for (const int result : results)
        EXPECT_EQ(result, 0) << "call " << &result - results;
    // The calls share one image, so a single comparison at the end shows that none of them changed
    // it.
    EXPECT_TRUE(same(*picture, ReadLock(i).pixels()));
}

TEST(Enhancement, SharpensAroundTheSameCentreAsTheBlur) {
    const Pixels picture = noise(20, 15, 24);
    // An even size has no middle pixel, so the blur must choose a side. Size 4 shows whether
    // sharpening chooses the same one; size 5 is the symmetrical case.
    const struct {
        int size;
        int (*apply)(HIMAGE);
    } cases[] = {{4, [](HIMAGE i) { return KblAIPExtrapolateSharpen(i, 4); }},
                 {5, [](HIMAGE i) { return KblAIPExtrapolateSharpen(i, 5); }}};
    for (const auto& [size, apply] : cases) {
        const OwnedImage blurred = createImage(copyPixels(*picture));
        ASSERT_TRUE(IPLBlurCenter(blurred.get(), blurred.get(), size));
        const Pixels sharp = changed(picture, apply);
        const ReadLock soft(blurred.get());
        for (int y = 0; y < 15; ++y)
            for (int i = 0; i < 60; ++i) {
                const int own = picture->row(y)[i];
                // The difference from the blurred picture is added in proportion to the size: 100
                // over a blurred 80 at size 5 becomes 100 + 20 * 0.05 = 101. The tolerance is half
                // a level for rounding and a little for inexact arithmetic.
                ASSERT_NEAR(sharp->row(y)[i],
                            std::clamp(own + (own - soft.pixels().row(y)[i]) * size / 100.0, 0.0, 255.0), 0.51)
                    << size << ", row " << y;
            }
    }
}

TEST(Enhancement, SharpensAndSoftens) {
    const Pixels picture = noise(20, 15, 24);
    // Four corners and four edges take away 4 * 0.0249 + 4 * 0.1079 = 0.5312 of the amount, which
    // the centre adds. The weights therefore add up to 1, and plain areas keep their level.
    const double amount = 1.7, corner = -0.0249 * amount, edge = -0.1079 * amount, centre = 1 + 0.5312 * amount;
    const Pixels sharp = changed(picture, [](HIMAGE i) { return KblAIPSharpen(i, 1.7, 1, 0); });
    for (int y = 0; y < 15; ++y)
        for (int x = 0; x < 20; ++x)
            for (int c = 0; c < 3; ++c) {
                double sum = 0;
                for (int dy = -1; dy <= 1; ++dy)
                    for (int dx = -1; dx <= 1; ++dx)
                        sum += sampleAt(*picture, x + dx, y + dy, c) * (dx && dy ? corner : dx || dy ? edge : centre);
                ASSERT_EQ(sampleAt(*sharp, x, y, c), toLevel(sum)) << x << "," << y;
            }
    // If only the luminance is sharpened, colours keep their hue, and pixels below the threshold don't change.
    const Pixels edges = painted(30, 30, [](int x, int) { return x < 15 ? 0x0A0A0Au : 0xF04020u; });
    // Columns 14 and 15 are the two sides of the edge. The dark side has level 10, below the
    // default threshold of 15.36. On the other side, red starts at 0xF0 and overflows, so its
    // luminance must be restored.
    const Pixels light = changed(edges, [](HIMAGE i) { return KblAIPSharpen(i, 4, 0, -1); });
    EXPECT_EQ(light->row(9)[3 * 14], 0x0A);
    EXPECT_EQ(light->row(9)[3 * 15 + 2], 255);
    EXPECT_NEAR(luminanceOf(light->row(9) + 3 * 15), luminanceOf(edges->row(9) + 3 * 15), 1);
    EXPECT_TRUE(same(*picture, *changed(picture, [](HIMAGE i) {
        // The function must return 0 here, but changed() expects 1, hence the inversion.
        return int(!KblAIPAntiVignetting(i, 0)); // the picture is too small
    })));
}

TEST(Enhancement, WhitesOfBlackBodies) {
    struct White {
        int kelvin;
        double x, y;
    };
    for (const White& white : {White{2500, 0.4770, 0.4137},
                               {2856, 0.4476, 0.4074}, // CIE illuminant A
                               {4000, 0.3805, 0.3768},
                               {5000, 0.3451, 0.3516},
                               {6500, 0.3135, 0.3237},
                               {9300, 0.2849, 0.2932}}) {
        const auto [x, y, z] = BlackBodyXyz(white.kelvin);
        // Dividing by the sum cancels the scale of BlackBodyXyz(), so only the colour is compared,
        // not the brightness.
        EXPECT_NEAR(x / (x + y + z), white.x, 0.0002) << white.kelvin;
        EXPECT_NEAR(y / (x + y + z), white.y, 0.0002) << white.kelvin;
        const Primaries parts = SolvePrimaries({x, y, z});
        // Checks the solution by inserting it: the amounts, weighted for each primary, must add up
        // to the Y of the colour again.
        EXPECT_NEAR(parts.red * 0.33 + parts.green * 0.6 + parts.blue * 0.06, y, 1e-9);
    }
    const Pixels grey = painted(30, 30, [](int, int) { return 0x909090u; });
    const Pixels warm = changed(grey, [](HIMAGE i) { return KblAIPConvertTemperature(i, 6500, 3000, 100); });
    // Going from 6500 to 3000 kelvin must turn a grey clearly towards red, by more than 50 levels
    // over blue, without changing its luminance of 144 by more than 1.
    EXPECT_GT(warm->row(0)[2], warm->row(0)[0] + 50);
    EXPECT_NEAR(luminanceOf(warm->row(0)), 0x90, 1);
    // A negative strength and equal temperatures both succeed without a change. The plus signs
    // convert the lambdas to function pointers; the list needs a common type, and each lambda has
    // its own.
    for (const auto nothing : {+[](HIMAGE i) { return KblAIPConvertTemperature(i, 6500, 3000, -9); },
                               +[](HIMAGE i) { return KblAIPConvertTemperature(i, 4000, 4000, 100); }})
        EXPECT_TRUE(same(*grey, *changed(grey, nothing)));
}

// A scene with soft colours around a grey, photographed through a colour filter.
TEST(Enhancement, TakesAwayCasts) {
    const Pixels grain = noise(60, 60, 24);
    const auto scene = [&](double red, double green, double blue) {
        return painted(60, 60, [&, red, green, blue](int x, int y) {
            const uint8_t* grey = grain->row(y) + 3 * x;
            // The light rises from 40 at the left to 187.5 at the right. The grain adds at most
            // 255 / 8 = 31, so with parts up to 1 no channel reaches the limit of 255.
            const double light = 40 + 2.5 * x;
            const auto level = [&](double part, int n) {
                return uint32_t(std::min(light * part + grey[n] / 8, 255.0));
            };
            return level(red, 2) << 16 | level(green, 1) << 8 | level(blue, 0);
        });
    };
    const auto spread = [](const Pixels& pixels) {
        double sums[3] = {};
        for (int y = 0; y < 60; ++y)
            for (int i = 0; i < 180; ++i)
                sums[i % 3] += pixels->row(y)[i] / 3600.0;
        return std::max({sums[0], sums[1], sums[2]}) - std::min({sums[0], sums[1], sums[2]});
    };
    struct Case {
        double red, green, blue;
        Cast cast;
    };
    for (const Case& one : {Case{1, 0.8, 0.5, Cast::warm}, {0.7, 1, 0.6, Cast::green}, {0.8, 0.9, 1, Cast::pale}}) {
        const Pixels before = scene(one.red, one.green, one.blue);
        // The temporary owner lives until the end of the whole expression, so the image stays
        // valid during the analysis and needs no release().
        EXPECT_EQ(Analyze(AipImage(createImage(copyPixels(*before)).get())).cast, one.cast) << one.red;
        const Pixels after = changed(before, [](HIMAGE i) { return KblAIPEnhanceColors(i, 0, 0, 100); });
        // Only a smaller difference is required, since the correction applies just a part of each
        // gain.
        EXPECT_LT(spread(after), spread(before)) << one.red;
    }
}

TEST(Enhancement, LightensCorners) {
    const Pixels dark = painted(90, 60, [](int x, int y) {
        // The distance from the centre is about 1 in the corners, so the level falls from 200 in
        // the middle to 99 there. That is a ratio of 2.02, above the 1.9 expected below.
        const double far = std::hypot(x - 45, y - 30) / 54;
        return uint32_t(200 * (1 - 0.5 * far * far)) * 0x010101;
    });
    const Pixels after = changed(dark, [](HIMAGE i) { return KblAIPAntiVignetting(i, 100); });
    // Divides the level in the centre by that in the top left corner; 1 would mean no fall at all.
    const auto fall = [](const Pixels& pixels) { return pixels->row(30)[3 * 45] / double(pixels->row(0)[0]); };
    EXPECT_GT(fall(dark), 1.9);
    EXPECT_LT(fall(after), 1.5);
    // A strength of 0 counts as a success on a picture of this size, since changed() expects 1,
    // but no pixel may differ.
    EXPECT_TRUE(same(*dark, *changed(dark, [](HIMAGE i) { return KblAIPAntiVignetting(i, 0); })));
}
