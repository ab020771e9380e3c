/*
 * Checks that colours missing from a skin are mixed close to the standard themes, and that names
 * and numbers lead to the right colours.
 */
#include "platform/windows/theme.h"

#include <gtest/gtest.h>

namespace {
std::array<bool, size_t(Color::Count)> firstFourteen() {
    std::array<bool, size_t(Color::Count)> given{};
    std::fill_n(given.begin(), 14, true);
    return given;
}

int distance(COLORREF a, COLORREF b) {
    return std::max({std::abs(GetRValue(a) - GetRValue(b)), std::abs(GetGValue(a) - GetGValue(b)),
                     std::abs(GetBValue(a) - GetBValue(b))});
}
} // namespace

TEST(Theme, SkinWithFourteenColorsGetsTheRestMixed) {
    for (const Theme& own : {darkTheme(), lightTheme()}) {
        Theme mixed = own;
        // A glaring colour, so that an entry which isn't filled in is noticed.
        std::fill(mixed.colors.begin() + 14, mixed.colors.end(), 0xFF00FF);
        mixMissingColors(mixed, firstFourteen());
        for (size_t i = 0; i < own.colors.size(); ++i)
            EXPECT_LE(distance(mixed.colors[i], own.colors[i]), 8) << i;
    }
    // Derived colours keep the tint of the skin.
    Theme green = darkTheme();
    green.colors[size_t(Color::Face)] = RGB(20, 60, 20);
    green.colors[size_t(Color::ButtonText)] = RGB(200, 255, 200);
    mixMissingColors(green, firstFourteen());
    // Green exceeds red by 40 in Face and by 55 in ButtonText, so a mixture of both stays above
    // 30.
    EXPECT_GT(GetGValue(green[Color::Button]), GetRValue(green[Color::Button]) + 30);
}

TEST(Theme, NamesAndNumbersFindTheirColors) {
    EXPECT_EQ(colorByName("COLOR_HIGHLIGHT"), Color::Highlight);
    EXPECT_EQ(colorByName("success"), Color::Success);
    EXPECT_FALSE(colorByName("pink"));
    // This is the Face colour of the dark theme, so it must be the current one when the test runs.
    EXPECT_EQ(GetSysColor(COLOR_3DFACE), RGB(43, 43, 43));
    EXPECT_EQ(GetSysColor(COLOR_3DDKSHADOW), themeColor(Color::Gutter));
}
