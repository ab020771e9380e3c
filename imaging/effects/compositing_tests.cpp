/*
 * Checks compositing against its formula and the conversions between colour spaces against their
 * inverses. The first test covers an opaque target with a selection, the second a target with an
 * alpha, using cases worked out by hand. The last one sends colours to HLS and HSV and back.
 */
#include "imaging/effects/compositing.h"
#include "imaging/effects/hues.h"
#include "imaging/effects/test_pictures.h"

// The picture contains all alphas from left to right and all levels from top to bottom.
TEST(Compositing, FollowsTheFormulaForAllAlphas) {
    const Pixels source = newPixels(256, 256, 24), alpha = newPixels(256, 256, 8), under = noise(256, 256, 24);
    for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x) {
            std::fill_n(source->row(y) + x * 3, 3, uint8_t(y));
            alpha->row(y)[x] = uint8_t(x);
        }
    const ImageView alphaView = viewOf(*alpha);
    for (const Operator operation : {Operator::over, Operator::plus}) {
        const Pixels result = withAnyThreads([&] {
            // composite changes its target, so each run starts from a fresh copy of the same
            // noise.
            Pixels target = copyPixels(*under);
            composite({.source = viewOf(*source),
                       .target = viewOf(*target),
                       .sourceAlpha = &alphaView,
                       .selection = [](int y, uint8_t* out) { std::fill_n(out, 256, uint8_t(y != 7)); }},
                      operation);
            return target;
        });
        for (int y = 0; y < 256; ++y)
            for (int x = 0; x < 256; ++x) {
                const int below = sampleAt(*under, x, y, 2);
                const double rest = operation == Operator::over ? below * (255 - x) / 255.0 : below;
                const double wanted = y == 7 ? below : std::min(255.0, y * x / 255.0 + rest);
                // Over has to round to the nearest level, so it may be off by a half plus a little
                // for floating point. Plus may be off by one.
                ASSERT_NEAR(sampleAt(*result, x, y, 2), wanted, operation == Operator::over ? 0.5001 : 1)
                    << x << " " << y;
            }
    }
}

TEST(Compositing, OverAnAlphaOfItsOwn) {
    const Pixels source = newPixels(1, 1, 24), target = newPixels(1, 1, 24), above = newPixels(1, 1, 8),
                 below = newPixels(1, 1, 8);
    struct Case {
        int source, a, target, b, color, alpha;
    };
    // In the third case the target is empty, so the colour stays 200 and only the alpha becomes
    // 128. In the fourth it is opaque: (200 * 128 + 100 * 127) / 255 gives 150.
    for (const Case& one : {Case{200, 255, 10, 0, 200, 255},
                            {200, 0, 10, 90, 10, 90},
                            {200, 128, 10, 0, 200, 128},
                            {200, 128, 100, 255, 150, 255},
                            {200, 128, 100, 128, 167, 192}}) {
        // composite overwrites the target and its alpha, so they must be set again for each case.
        source->bits[0] = uint8_t(one.source);
        target->bits[0] = uint8_t(one.target);
        above->bits[0] = uint8_t(one.a);
        below->bits[0] = uint8_t(one.b);
        const ImageView alpha = viewOf(*above);
        ImageView targetAlpha = viewOf(*below);
        composite(
            {.source = viewOf(*source), .target = viewOf(*target), .sourceAlpha = &alpha, .targetAlpha = &targetAlpha},
            Operator::over);
        EXPECT_EQ(target->bits[0], one.color) << one.a;
        EXPECT_EQ(below->bits[0], one.alpha) << one.a;
    }
}

TEST(Hues, ColorsSurviveTheWayThereAndBack) {
    // The step is odd, so the lowest byte takes all its values, while only about 67,000 of the
    // 16.7 million colours are tried.
    for (int i = 0; i < 256 * 256 * 256; i += 251) {
        const uint8_t pixel[] = {uint8_t(i), uint8_t(i >> 8), uint8_t(i >> 16)};
        uint8_t hls[3], hsv[3];
        fromHls(toHls(pixel), hls);
        fromHsv(toHsv(pixel), hsv);
        ASSERT_TRUE(std::equal(pixel, pixel + 3, hls) && std::equal(pixel, pixel + 3, hsv)) << i;
    }
    // Bytes are in the order blue, green, red. A full circle of hues is 256, which puts green at a
    // third, and lightness is the unrounded mean of the highest and lowest channel.
    const uint8_t green[] = {0, 255, 0};
    EXPECT_NEAR(toHls(green).hue, 256 / 3.0, 0.01);
    EXPECT_EQ(toHls(green).lightness, 127.5);
}
