/*
 * Checks conversion between colour models, separation into inks, lightness, palette entries, the
 * standard palette and gradients. The tests share no colours or palettes; each builds its own.
 * Some expected channels depend on fractions being cut, such as 127 for half of 255. The expected
 * colour names are English, so they need engine texts in that language.
 */
#include "v3_engine/base/color.h"

#include <gtest/gtest.h>

#include "v3_engine/base/archive.h"
#include "v3_engine/base/color_ramp.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/palette.h"

namespace {
CV3Color of(CV3Color::Model model, uint32_t value) { return CV3Color(CV3ColorValue{.model = model, .value = value}); }

struct Triple {
    double hue, saturation, last;
};
// The packed parts are whole numbers, hence the tolerance of 1: for a hue of 144.9 both 144 and
// 145 pass.
void expectNear(const Triple& expected, uint32_t packed) {
    EXPECT_NEAR(expected.hue, packed >> 16, 1);
    EXPECT_NEAR(expected.saturation, packed >> 8 & 0xFF, 1);
    EXPECT_NEAR(expected.last, packed & 0xFF, 1);
}
} // namespace

// The expected values are from another library.
TEST(Color, models) {
    struct {
        COLORREF rgb;
        Triple hls, hsb;
    } const cases[] = {
        {RGB(0, 255, 0), {120, 100, 50}, {120, 100, 100}},          {RGB(128, 64, 0), {30, 100, 25.1}, {30, 100, 50.2}},
        {RGB(12, 200, 90), {144.9, 88.7, 41.6}, {144.9, 94, 78.4}}, {RGB(3, 2, 1), {30, 50, 0.8}, {30, 66.7, 1.2}},
        {RGB(90, 30, 200), {261.2, 73.9, 45.1}, {261.2, 85, 78.4}},
    };
    for (const auto& [rgb, hls, hsb] : cases) {
        CV3Color color(rgb);
        expectNear(hls, color.GetHLS());
        // HSB in whole percents can't hold every RGB value exactly. The last check of the loop
        // demands equality, so the conversion must keep the RGB value and not compute it anew.
        color.ConvertToModel(CV3Color::hsb);
        expectNear(hsb, color.value);
        EXPECT_EQ(rgb, color.GetRGB());
    }
    EXPECT_EQ(RGB(0, 255, 255), of(CV3Color::cmyk, 100u << 24).GetRGB());
    // Only the lowest byte is set: hue and saturation are 0, the lightness is 50 percent. Half of
    // 255 is 127.5, cut to 127.
    EXPECT_EQ(RGB(127, 127, 127), of(CV3Color::hls, 50).GetRGB());
    EXPECT_EQ(0u, of(CV3Color::noColor, 7).value);
}

TEST(Color, inks) {
    const CV3Color color = of(CV3Color::cmyk, 50u << 24 | 100u << 16);
    EXPECT_EQ(RGB(127, 127, 127), color.GetComponent(CV3Color::cyan));
    EXPECT_EQ(RGB(0, 0, 0), color.GetComponent(CV3Color::magenta));
    EXPECT_EQ(RGB(255, 255, 255), color.GetComponent(CV3Color::black));
    EXPECT_EQ(RGB(255, 255, 255), color.GetComponent(CV3Color::Component(7)));
    EXPECT_EQ(color.rgb, color.GetComponent(CV3Color::composite));
}

TEST(Color, lightness) {
    CV3Color grey(RGB(102, 102, 102));
    grey.AdjustLightness(50);
    // 175 is 69 percent of 255, cut from 175.95; the exact middle between 102 and 255 would be
    // 178.5.
    EXPECT_EQ(RGB(175, 175, 175), grey.rgb);

    CV3Color red = of(CV3Color::cmyk, 100u << 16 | 100u << 8);
    const uint32_t before = red.GetHLS();
    red.AdjustLightness(-50);
    EXPECT_EQ(CV3Color::cmyk, red.model);
    // The shift drops the lightness byte, so hue and saturation must be exactly the same while the
    // lightness falls from 50 to about 25.
    EXPECT_EQ(before >> 8, red.GetHLS() >> 8);
    EXPECT_NEAR(25, red.GetHLS() & 0xFF, 1);
}

TEST(Color, entriesFollowTheirPalette) {
    auto palette = std::make_shared<CV3Palette>("Own", CV3Color::rgbModel, true);
    palette->AddColor(of(CV3Color::cmyk, 100u << 24));
    ASSERT_EQ(CV3Color::rgbModel, palette->GetColor(0)->model);

    CV3Color entry({.model = CV3Color::paletteEntry, .value = 0, .palette = palette});
    EXPECT_EQ(RGB(0, 255, 255), entry.GetRGB());
    entry.SetName("sky");
    EXPECT_EQ("sky", palette->GetColor(0)->name);
    EXPECT_EQ(palette, entry.GetInfo().palette);

    // Files contain no reference to the palette, so a colour that was read keeps its RGB value.
    CV3Archive to;
    to.Record(entry);
    const std::vector<uint8_t> bytes = to.TakeBytes();
    CV3Archive from(bytes);
    CV3Color read;
    from.Record(read);
    EXPECT_EQ(RGB(0, 255, 255), read.GetRGB());
    EXPECT_EQ(nullptr, read.GetInfo().palette);

    // Converts a copy, so that `entry` is still a palette entry when the palette goes away below.
    CV3Color converted = entry;
    converted.ConvertToModel(CV3Color::cmyk);
    EXPECT_EQ("sky", converted.name);
    EXPECT_EQ(100u << 24, converted.value);
    // This was the last shared reference, since colours hold only weak ones. The entry then falls
    // back to the RGB value stored in itself.
    palette.reset();
    EXPECT_EQ(RGB(0, 255, 255), entry.GetRGB());
    EXPECT_EQ(CV3Color::paletteEntry, entry.model);
}

TEST(Color, palettes) {
    const auto standard = CV3Palette::CreateStandard();
    // Six hues in 5 dark and 5 light steps are 60; black, 4 greys and white make 66.
    ASSERT_EQ(66u, standard->GetCount());
    // The indexes follow from the order of creation: light colours start at 36 and cyan is the
    // fourth hue, so its first light step is 36 + 3 * 5 = 51.
    const std::tuple<size_t, COLORREF, std::string> cases[] = {
        {0, RGB(51, 0, 0), "20% red"},
        {19, RGB(0, 255, 255), "100% cyan"},
        {30, 0, "black"},
        {34, RGB(204, 204, 204), "80% grey"},
        {35, RGB(255, 255, 255), "white"},
        {40, RGB(255, 204, 204), "100% light red"},
        {51, RGB(17, 255, 255), "20% light cyan"},
        {65, RGB(255, 255, 204), "100% light yellow"},
    };
    for (const auto& [index, rgb, name] : cases) {
        EXPECT_EQ(rgb, standard->GetColor(index)->rgb) << index;
        EXPECT_EQ(name, standard->GetColor(index)->name);
    }
    EXPECT_EQ(nullptr, standard->GetColor(66));

    CV3Palette locked("Locked", CV3Color::rgbModel, false);
    EXPECT_FALSE(locked.AddColor(CV3Color()));
    EXPECT_FALSE(locked.SetName("Other"));
    EXPECT_EQ(0u, locked.GetCount());
    EXPECT_EQ("Locked", locked.GetName());
}

TEST(Color, ramps) {
    const COLORREF white = RGB(255, 255, 255);
    std::vector<CV3ColorStop> stops;
    insertStop(stops, CV3Color(white), 50, SamePosition::keepBoth);
    insertStop(stops, CV3Color(), 20, SamePosition::keepBoth);
    insertStop(stops, CV3Color(RGB(255, 0, 0)), 100, SamePosition::keepBoth);
    insertStop(stops, CV3Color(), 50, SamePosition::keepOld);
    ASSERT_EQ(3u, stops.size());
    // Positions 0 and 10 precede the first stop at 20 and take its black. Position 75 is halfway
    // from white at 50 to red at 100: red stays 255, green and blue fall to 127.5, cut to 127.
    const std::pair<int, COLORREF> cases[] = {{0, 0},
                                              {10, 0},
                                              {20, 0},
                                              {35, RGB(127, 127, 127)},
                                              {50, white},
                                              {75, RGB(255, 127, 127)},
                                              {100, RGB(255, 0, 0)}};
    for (const auto& [position, color] : cases)
        EXPECT_EQ(color, colorAt(stops, position)) << position;
    EXPECT_EQ(0u, colorAt({}, 50));

    insertStop(stops, CV3Color(7), 50, SamePosition::keepBoth);
    EXPECT_EQ(7u, stops[1].color.rgb);

    CV3ColorSteps steps;
    steps.steps = {{CV3Color(1), 0}, {CV3Color(2), 30}, {CV3Color(3), 100}};
    steps.Reverse();
    EXPECT_EQ(3u, steps.steps[0].color.rgb);
    EXPECT_EQ(70, steps.steps[1].position);
    EXPECT_EQ(100, steps.steps[2].position);
}
