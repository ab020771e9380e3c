/*
 * Applies the dialog effects to small pictures made in memory and compares single pixels with
 * values worked out beforehand. Pictures of one colour show the arithmetic, a vertical edge shows
 * the direction of reliefs, and half-transparent pictures show what hidden neighbours may
 * contribute. The last test compares a run that reports its progress with a silent one; its
 * callback counts in a global, which has to be reset before a run.
 */
#include "imaging/effects/pixel_effects/bitmap_effect.h"

#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/core/images.h"
#include "imaging/core/masks.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/test_pictures.h"

namespace {
// Copies the three lowest bytes of 0xRRGGBB in memory order, which on a little-endian machine is
// blue, green, red, the order within a pixel. In 32 bits, the fourth byte isn't written here.
OwnedImage plain(uint32_t color, int bpp = 24) {
    Pixels pixels = newPixels(10, 10, bpp);
    for (int y = 0; y < 10; ++y)
        for (int x = 0; x < 10; ++x)
            std::memcpy(pixels->row(y) + bpp / 8 * x, &color, 3);
    return createImage(pixels);
}
int ticks = 0;
void tick() { ++ticks; }
} // namespace

TEST(BitmapEffects, WorkedNumbers) {
    struct Case {
        BitmapEffect effect;
        EffectValues values;
        uint32_t before, wanted; // 0xRRGGBB
    };
    // Some results by hand: contrast 127 nearly doubles the distance from 128, so 0x60 = 96
    // becomes 128 - 63 = 65 = 0x41. Channels are added and clamped: 10 + 10 = 0x14, 10 - 20 gives
    // 0, and 10 + 300 gives 255. Hue 0 still turns 0x64 into 0x65, since the conversion there and
    // back isn't exact. Colours among the values have red in the lowest byte, so an emboss with
    // 0x0000FF is expected as 0xFF0000. The tint 0x102030 adds 0x20 to red, 0x10 to green and
    // nothing to blue.
    const Case cases[] = {
        {BitmapEffect::brightness, {0, 0}, 0x0180FF, 0x0180FF},
        {BitmapEffect::contrast, {16, -127}, 0x0080FF, 0x8F9090},
        {BitmapEffect::brightness, {0, 127}, 0x608040, 0x418001},
        {BitmapEffect::channels, {10, -20, 300}, 0x0A0A0A, 0x1400FF},
        {BitmapEffect::hue, {0, 0, 0}, 0xC86432, 0xC86533},
        {BitmapEffect::hue, {360, 0, 0}, 0xC86432, 0xC86533},
        {BitmapEffect::hue, {120, 0, 0}, 0xC86432, 0x6533C8},
        {BitmapEffect::hue, {-120, 0, 0}, 0xC86432, 0x33C865},
        {BitmapEffect::hue, {60, 0, 0}, 0xC86432, 0x964C7D},
        {BitmapEffect::hue, {77, 0, 0}, 0x646464, 0x646464},
        {BitmapEffect::hue, {0, -127, 5}, 0xC86432, 0x797979},
        {BitmapEffect::negative, {}, 0xC86432, 0x379BCD},
        {BitmapEffect::sharpen, {3}, 0xC86432, 0xC86432},
        {BitmapEffect::blur, {5}, 0xC86432, 0xC86432},
        {BitmapEffect::emboss, {embossDown, 0, 0x808080}, 0xC86432, 0x808080},
        {BitmapEffect::emboss, {embossLeft, 0, 0x0000FF}, 0xC86432, 0xFF0000},
        {BitmapEffect::edges, {0}, 0xC86432, 0},
        {BitmapEffect::edges, {1}, 0xC86432, 0xFFFFFF},
        {BitmapEffect::mosaic, {4}, 0xC86432, 0xC86432},
        {BitmapEffect::colorize, {0, 0, 0}, 0x646464, 0x646464},
        {BitmapEffect::colorize, {0, 0, 0x102030}, 0x646464, 0x847464},
        {BitmapEffect::twoColors, {0, 0x0000FF, 0x00FF00}, 0xF0F0F0, 0x00FF00},
    };
    for (const Case& one : cases)
        for (const int depth : {24, 32}) {
            const OwnedImage after = applyBitmapEffect(plain(one.before, depth).get(), one.effect, one.values, nullptr);
            EXPECT_EQ(colorAt(after.get(), 4, 4), one.wanted) << "case " << &one - cases << ", " << depth;
            // In the corner, the window of an effect like blur reaches outside the picture, which
            // must not change the colour.
            EXPECT_EQ(colorAt(after.get(), 0, 9), one.wanted) << "case " << &one - cases << ", " << depth;
        }
}

TEST(BitmapEffects, ChangePalettesInsteadOfPixels) {
    const OwnedImage image = createImage(noise(20, 20, 8)), bright(KBLBitmapEffect_Bright(image.get(), 9));
    // Rows of 20 bytes need no padding, so 400 bytes are the whole picture.
    EXPECT_EQ(std::memcmp(KBLGetBits(image.get()), KBLGetBits(bright.get()), 400), 0);
    EXPECT_EQ(KBLGetColorFromPalette(bright.get(), 0), RGB(9, 9, 9));
    EXPECT_EQ(KBLBitmapEffect_Bright(0, 9), 0);
    // Packed 16-bit pixels have no palette that could be changed instead, so here the colour
    // itself must rise from black to 9 in each channel.
    const OwnedImage packed(KBLCreateImageFast(9, 9, bits565, 1));
    EXPECT_EQ(colorAt(OwnedImage(KBLBitmapEffect_Bright(packed.get(), 9)).get(), 5, 5), 0x090909u);
}

// An edge from dark on the left to bright on the right is bright if the light comes from the left.
TEST(BitmapEffects, ReliefsFollowTheLight) {
    const Pixels pixels = newPixels(20, 20, 24);
    for (int y = 0; y < 20; ++y)
        std::fill(pixels->row(y) + 30, pixels->row(y) + 60, 100); // the right half is bright, so the edge faces left
    const OwnedImage image = createImage(pixels);
    // Reads the blue level in column 10, the first bright one. The step is 100 and the relief
    // colour 128, so light from the left gives 128 + 100 = 228 and light from the right 128 - 100
    // = 28. Light from straight above or below meets equal rows and leaves 128.
    const auto light = [&](int direction) {
        return int(
            colorAt(applyBitmapEffect(image.get(), BitmapEffect::emboss, {direction, 0, 0x808080}, nullptr).get(), 10,
                    10) &
            255);
    };
    for (const int direction : {embossLeft, embossUpLeft, embossDownLeft})
        EXPECT_EQ(light(direction), 228);
    for (const int direction : {embossRight, embossUpRight, embossDownRight})
        EXPECT_EQ(light(direction), 28);
    for (const int direction : {embossUp, embossDown})
        EXPECT_EQ(light(direction), 128);
}

// The transparent part is black and must not be mixed into the adjacent white part.
TEST(BitmapEffects, KeepTransparencyAndNothingThatItHides) {
    // In 8 bits, the left half consists of index 0, which is declared transparent. In 24 bits, a
    // separate opacity image with the levels 0 and 255 does the same.
    const auto half = [](int bpp) { // the right half is visible
        const Pixels pixels = newPixels(20, 20, bpp), opacity = newPixels(20, 20, 8);
        for (int y = 0; y < 20; ++y) {
            std::fill_n(pixels->row(y) + 10 * bpp / 8, 10 * bpp / 8, uint8_t(255));
            std::fill_n(opacity->row(y) + 10, 10, uint8_t(255));
        }
        OwnedImage image = createImage(pixels);
        if (bpp == 8)
            WriteLock(image.get())->transparency[0] = {.blue = 0, .kind = KblTransparencyEntry::index};
        else
            WriteLock(image.get())->alphaImage = createImage(opacity);
        WriteLock(image.get())->transparencyCount = bpp == 8;
        return image;
    };
    const std::pair<BitmapEffect, EffectValues> effects[] = {
        {BitmapEffect::colorize, {}},
        {BitmapEffect::twoColors, {0, 0, 0xFFFFFF}},
        {BitmapEffect::negative, {}},
        {BitmapEffect::brightness, {-40}},
        {BitmapEffect::sharpen, {2}},
        {BitmapEffect::blur, {5}},
        {BitmapEffect::emboss, {embossLeft, 0, 0x808080}},
        {BitmapEffect::edges, {}},
        {BitmapEffect::mosaic, {4}},
    };
    for (const auto& [effect, values] : effects)
        for (const int bpp : {8, 24}) {
            const OwnedImage after = applyBitmapEffect(half(bpp).get(), effect, values, nullptr);
            const Pixels opacity = opacityOf(*ReadLock(after.get()));
            // Ends the test if there is no opacity, because the next check reads its rows.
            ASSERT_TRUE(opacity) << int(effect) << ", " << bpp;
            EXPECT_TRUE(opacity->row(5)[9] == 0 && opacity->row(5)[10] == 255) << int(effect) << ", " << bpp;
            // Column 10 touches the hidden part and column 19 is far from it. If hidden black were
            // averaged in, the two would differ.
            EXPECT_EQ(colorAt(after.get(), 10, 5), colorAt(after.get(), 19, 5)) << int(effect) << ", " << bpp;
        }
}

TEST(BitmapEffects, TellTheirProgressAndRefuse) {
    const OwnedImage image = createImage(noise(30, 600, 24));
    struct Case {
        BitmapEffect effect;
        int value, ticks;
    };
    // The counts are exact: three passes of sharpening still tell 600 rows and not 1800, while the
    // mosaic calls once more than there are rows.
    for (const Case& one : {Case{BitmapEffect::sharpen, 3, 600},
                            {BitmapEffect::edges, 0, 600},
                            {BitmapEffect::hue, 9, 600},
                            {BitmapEffect::mosaic, 7, 601}}) {
        ticks = 0;
        const OwnedImage told = applyBitmapEffect(image.get(), one.effect, {one.value}, tick);
        EXPECT_EQ(ticks, one.ticks) << int(one.effect);
        const OwnedImage silent = applyBitmapEffect(image.get(), one.effect, {one.value}, nullptr);
        // Reporting must not influence the pixels.
        EXPECT_TRUE(same(ReadLock(told.get()).pixels(), ReadLock(silent.get()).pixels())) << int(one.effect);
    }
    for (const BitmapEffect effect : {BitmapEffect::sharpen, BitmapEffect::blur, BitmapEffect::mosaic})
        EXPECT_FALSE(applyBitmapEffect(image.get(), effect, defaultsOf(effect), nullptr));
    // 3 lies in the gap between negative and brightness: a valid value of the enum's type, but no
    // effect.
    EXPECT_THROW(applyBitmapEffect(image.get(), BitmapEffect(3), {}, nullptr), KxlError);
    EXPECT_THROW(applyBitmapEffect(0, BitmapEffect::negative, {}, nullptr), KxlError);
}
