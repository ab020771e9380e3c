/*
 * Checks colours from the bare conversion functions up to palette entries. The first two tests
 * call the static functions directly, one with exact results and one with a bound on the loss of a
 * round trip. The tests of model changes and of palettes lead one object through a series of
 * steps, so their order matters: later expectations rest on the state that earlier steps left
 * behind.
 */
#include "drawing/services/color.h"

#include <gtest/gtest.h>

#include <cmath>

#include "drawing/services/palette.h"

namespace {
constexpr uint32_t red = RGB(255, 0, 0);

TEST(Colors, ConvertAsStoredDrawingsExpect) {
    const struct {
        uint32_t (*convert)(uint32_t);
        uint32_t from, to;
    } cases[] = {
        {CColor::RGBtoHSB, RGB(0, 0, 0), CColor::HSB(0, 0, 0)},
        {CColor::RGBtoHSB, RGB(255, 255, 255), CColor::HSB(0, 0, 100)},
        {CColor::RGBtoHSB, red, CColor::HSB(0, 100, 100)},
        {CColor::HSBtoRGB, CColor::HSB(0, 0, 50), RGB(127, 127, 127)},
        {CColor::HSBtoRGB, CColor::HSB(120, 100, 100), RGB(0, 255, 0)},
        // Not exactly yellow, because of single precision.
        {CColor::HSBtoRGB, CColor::HSB(60, 100, 100), RGB(254, 255, 0)},
        {CColor::RGBtoHSL, RGB(254, 254, 254), CColor::HSL(0, 0, 99)},
        {CColor::RGBtoHSL, RGB(255, 128, 128), CColor::HSL(0, 100, 75)},
        {CColor::RGBtoHSL, RGB(255, 0, 1), CColor::HSL(360, 100, 50)},
        {CColor::HSLtoRGB, CColor::HSL(0, 0, 100), RGB(255, 255, 255)},
        {CColor::HSLtoRGB, CColor::HSL(360, 70, 40), CColor::HSLtoRGB(CColor::HSL(0, 70, 40))},
        {CColor::RGBtoCMYK, red, CColor::CMYK(0, 100, 100, 0)},
        {CColor::RGBtoCMYK, RGB(0, 0, 0), CColor::CMYK(0, 0, 0, 100)},
        {CColor::CMYKtoRGB, CColor::CMYK(50, 0, 0, 60), RGB(0, 102, 102)},
    };
    // Prints the index of the failing row, as the rows have no names.
    for (const auto& test : cases)
        EXPECT_EQ(test.convert(test.from), test.to) << &test - cases;
}

// Percentages and degrees are integers, so conversions aren't exact, but the difference must not be visible.
TEST(Colors, ComeBackNearlyTheSameFromEveryModel) {
    // The largest difference in one channel. The bytes become int before the subtraction, which
    // would wrap if it were unsigned.
    const auto distance = [](uint32_t a, uint32_t b) {
        int most = 0;
        for (int shift = 0; shift < 24; shift += 8)
            most = std::max(most, std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)));
        return most;
    };
    // The step is 0x030916, which moves all three channels, so 85 colours spread over the whole
    // range stand for the 16 million.
    for (uint32_t rgb = 0; rgb < 0x1000000; rgb += 0x010307 * 3 + 1) {
        ASSERT_LE(distance(CColor::HSBtoRGB(CColor::RGBtoHSB(rgb)), rgb), 8) << std::hex << rgb;
        ASSERT_LE(distance(CColor::HSLtoRGB(CColor::RGBtoHSL(rgb)), rgb), 5) << std::hex << rgb;
        ASSERT_LE(distance(CColor::CMYKtoRGB(CColor::RGBtoCMYK(rgb)), rgb), 6) << std::hex << rgb;
    }
}

TEST(Colors, ChangeTheirModelAndKeepTheirLook) {
    CColor color(red);
    color.SetName("Fire");
    color.ConvertToCMYK();
    EXPECT_EQ(color.GetType(), ColorModel::cmyk);
    EXPECT_EQ(color.GetMagenta(), 100);
    // A plate shows ink as darkness: 100 percent magenta is black, and no cyan is white.
    EXPECT_EQ(color.GetRGB(ColorPlate::magenta), RGB(0, 0, 0));
    EXPECT_EQ(color.GetRGB(ColorPlate::cyan), RGB(255, 255, 255));
    // 0 is neither `all` nor one of the inks, so the result is white.
    EXPECT_EQ(color.GetRGB(0), RGB(255, 255, 255));
    color.SetType(ColorModel::deleted); // ignored: only palette entries can be deleted
    EXPECT_EQ(color.GetType(), ColorModel::cmyk);
    color.ConvertToRGB();
    // Equality includes the name and the exact value, so both must survive the two conversions.
    EXPECT_EQ(color, CColor(ColorModel::rgb, red, "Fire"));

    color.SetRGB(0);
    color.AdjustBright(50);
    EXPECT_EQ(color.GetRGB(), RGB(127, 127, 127));
    color.AdjustBright(-100);
    EXPECT_EQ(color.GetRGB(), 0u);
}

TEST(Colors, AreWrittenAndRead) {
    // Names may contain commas, because splitting stops after the last number. When RGB text is
    // read as CMYK, the tokens are " 0,G", " 0,B" and " 0,Black": the third uses up the name, and
    // the missing fourth number counts as 0. 999999999999 wraps to a number whose lowest byte is
    // 255.
    const struct {
        uint8_t model;
        const char* text;
        const char* again; // null: the same as `text`
    } cases[] = {
        {ColorModel::rgb, "R:255,G:0,B:0,Red", nullptr},
        {ColorModel::cmyk, "C:0,M:100,Y:100,K:0,", nullptr},
        {ColorModel::paper, "C:1,M:2,Y:3,K:4,Paper, light", nullptr},
        {ColorModel::hsb, "H:210,S:50,B:40,Sea", nullptr},
        {ColorModel::hsl, "H:359,S:5,L:99,\u010Derven\u00E1", nullptr},
        {ColorModel::rgb, "R: 0,G: 0,B: 0,Black", "R:0,G:0,B:0,Black"},
        {ColorModel::cmyk, "R: 0,G: 0,B: 0,Black", "C:0,M:0,Y:0,K:0,"},
        {ColorModel::rgb, "R:-1,G:999999999999,B", "R:255,G:255,B:0,"},
        {ColorModel::none, "anything", "R:0,G:0,B:0,"},
        {ColorModel::rgb, "", "R:0,G:0,B:0,"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(CColor(test.text, test.model).GetColorString(), test.again ? test.again : test.text);
    EXPECT_EQ(CColor(red).GetColorStringShort(), "R:255 G:0 B:0");
    EXPECT_EQ(GetColorTypeFromString("HSL"), ColorModel::hsl);
    EXPECT_EQ(GetColorTypeFromString("rgb"), ColorModel::none);
    // 5 lies in the gap between `hsl` and `palette`.
    EXPECT_STREQ(GetColorTypeString(5), "Undefined type");
}

TEST(Colors, FollowTheirPaletteAndOutliveIt) {
    auto palette = Holder<CKWPalette>::take(new CKWPalette);
    const CColor first(ColorModel::rgb, red, "Fire");
    palette->AddColor(&first);
    CColor color;
    // Entry 0 is red at this moment, and the colour's `cache` takes that over.
    color.SetPalette(palette.get(), 0);
    EXPECT_EQ(color.GetRGB(), red);
    EXPECT_EQ(color.GetName(), "Fire");
    color.SetName("Flame");
    EXPECT_EQ(palette->GetColor(0)->GetName(), "Flame");

    const CColor second(RGB(0, 0, 255));
    palette->SetColor(0, &second);
    // The colour wasn't set again, so it has to find the new entry by itself.
    EXPECT_EQ(color.GetBlue(), 255);
    color.SetPalette(7, 5); // there is no such entry; the number of the palette is ignored
    // Entry 0 is blue by now, but the missing entry 5 leaves the `cache` from the first
    // SetPalette, which is red.
    EXPECT_EQ(color.GetRGB(), red);

    palette->GetColor(0)->SetPalette(palette.get(), 0); // the entry refers to itself
    // Refreshes `cache` to blue, which the check after the palette's release relies on.
    color.SetPalette(0);
    // The limited walk ends with the entry's own `cache`, still blue from before it referred to
    // itself.
    EXPECT_EQ(color.GetRGB(), RGB(0, 0, 255));
    tagCOLORDATALITE stored;
    color.GetCDLite(&stored);
    palette.reset();
    EXPECT_EQ(color.GetRGB(), RGB(0, 0, 255));
    // The record holds no RGB, so the new colour has just its initial black to fall back on.
    EXPECT_EQ(CColor(&stored).GetRGB(), 0u); // read after its palette was deleted
}
} // namespace
