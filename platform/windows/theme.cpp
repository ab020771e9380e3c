/*
 * Supplies the dark and the light standard theme, completes the theme of a skin, and finds colours
 * by name or by system number. The tables of look_tokens.h are indexed by Color, so their order
 * has to follow the enum. mixMissingColors() first copies what is missing from the standard theme
 * that resembles the skin, then replaces the derived colours by mixtures of the skin's own.
 * GetSysColor() turns a number into a Color and reads the current theme, so it follows each
 * setTheme().
 */
#include "platform/windows/theme.h"

#include <algorithm>
#include <iterator>

#include "look_tokens.h"

// Only the counts are compared. A colour that changes its place in the enum has to move in the
// tokens too, or names and values shift without an error.
static_assert(std::size(look::colorNames) == size_t(Color::Count), "enum Color and tokens.ini name the same colours");

namespace {
// The parameter is a reference to an array of exactly this length, so a table with too few or too
// many colours doesn't compile.
Theme themeFrom(const uint32_t (&colors)[size_t(Color::Count)]) {
    Theme result;
    std::copy(std::begin(colors), std::end(colors), result.colors.begin());
    return result;
}

// A derived colour is mixed from two given ones, in the proportion that it has in the standard theme.
struct Derived {
    Color color, from, to;
};
// No `from` or `to` is itself a derived colour, so the order of the rows doesn't matter; a new row
// should keep to that. Missing colours without a row, such as Folder and Error, stay as in the
// standard theme.
constexpr Derived derivedColors[] = {
    {Color::Gutter, Color::Face, Color::ButtonText},
    {Color::Caption, Color::Face, Color::ButtonText},
    {Color::CaptionHot, Color::Face, Color::ButtonText},
    {Color::CaptionPressed, Color::Face, Color::ButtonText},
    {Color::Icon, Color::Face, Color::ButtonText},
    {Color::IconQuiet, Color::Face, Color::ButtonText},
    {Color::IconDisabled, Color::Face, Color::ButtonText},
    {Color::TextQuiet, Color::Face, Color::ButtonText},
    {Color::TextDisabled, Color::Face, Color::ButtonText},
    {Color::Field, Color::Window, Color::WindowText},
    {Color::FieldBorder, Color::Window, Color::WindowText},
    {Color::CheckBorder, Color::Face, Color::ButtonText},
    {Color::Button, Color::Face, Color::ButtonText},
    {Color::ButtonHot, Color::Face, Color::ButtonText},
    {Color::ButtonPressed, Color::Face, Color::ButtonText},
    {Color::ButtonBorder, Color::Face, Color::ButtonText},
    {Color::ButtonDisabled, Color::Face, Color::ButtonText},
    {Color::MenuLine, Color::Menu, Color::MenuText},
    {Color::WindowBorder, Color::Face, Color::ButtonText},
    {Color::ScrollThumb, Color::Window, Color::WindowText},
    {Color::ScrollThumbHot, Color::Window, Color::WindowText},
    {Color::SliderTrack, Color::Face, Color::ButtonText},
    {Color::SliderThumb, Color::Face, Color::ButtonText},
    {Color::Guide, Color::Window, Color::WindowText},
    {Color::AccentHot, Color::Highlight, Color::HighlightText},
    {Color::SelectionQuiet, Color::Window, Color::WindowText},
    {Color::ProgressGround, Color::Face, Color::ButtonText},
};

// A way of 0 gives `from` and 1 gives `to`; from 20 to 200, a way of 0.1 gives 38. The way may lie
// outside of 0 to 1, when a colour isn't between its two sources, so the result is clamped.
COLORREF along(COLORREF from, COLORREF to, double way) {
    auto channel = [&](int a, int b) { return std::clamp(int(a + (b - a) * way + 0.5), 0, 255); };
    return RGB(channel(GetRValue(from), GetRValue(to)), channel(GetGValue(from), GetGValue(to)),
               channel(GetBValue(from), GetBValue(to)));
}

constexpr std::pair<int, Color> systemColors[] = {
    {COLOR_SCROLLBAR, Color::Window},
    {COLOR_BACKGROUND, Color::Gutter},
    {COLOR_ACTIVECAPTION, Color::Caption},
    {COLOR_INACTIVECAPTION, Color::Caption},
    {COLOR_MENU, Color::Menu},
    {COLOR_WINDOW, Color::Window},
    {COLOR_WINDOWFRAME, Color::WindowBorder},
    {COLOR_MENUTEXT, Color::MenuText},
    {COLOR_WINDOWTEXT, Color::WindowText},
    {COLOR_CAPTIONTEXT, Color::CaptionText},
    {COLOR_HIGHLIGHT, Color::Highlight},
    {COLOR_HIGHLIGHTTEXT, Color::HighlightText},
    {COLOR_3DFACE, Color::Face},
    {COLOR_BTNSHADOW, Color::ButtonShadow},
    {COLOR_GRAYTEXT, Color::TextDisabled},
    {COLOR_BTNTEXT, Color::ButtonText},
    {COLOR_INACTIVECAPTIONTEXT, Color::InactiveCaptionText},
    {COLOR_BTNHILIGHT, Color::ButtonHighlight},
    {COLOR_3DDKSHADOW, Color::Gutter},
    {COLOR_3DLIGHT, Color::Face},
    {COLOR_INFOTEXT, Color::InfoText},
    {COLOR_INFOBK, Color::InfoBackground},
};

// Numbers that aren't in the table, such as 10, get the Face colour.
Color colorOfIndex(int index) {
    for (auto [number, color] : systemColors)
        if (number == index) return color;
    return Color::Face;
}
} // namespace

Theme darkTheme() { return themeFrom(look::darkColors); }
Theme lightTheme() { return themeFrom(look::lightColors); }

void mixMissingColors(Theme& theme, const std::array<bool, size_t(Color::Count)>& given) {
    // Green stands for the brightness, since it contributes most to it. A value of 127 still
    // counts as dark, 128 as light.
    bool dark = GetGValue(theme[Color::Window]) < 128;
    const Theme model = dark ? darkTheme() : lightTheme();
    // This has to come first, because the mixing below reads `from` and `to` from the theme, and
    // the skin may have left those out as well.
    for (size_t i = 0; i < theme.colors.size(); ++i)
        if (!given[i]) theme.colors[i] = model.colors[i];
    for (const Derived& derived : derivedColors) {
        if (given[size_t(derived.color)]) continue;
        double from = GetGValue(model[derived.from]), to = GetGValue(model[derived.to]);
        // The proportion is measured in green alone and used for all three channels, so the tint
        // comes from the skin. If the model has 40 and 240 for the sources and 60 for the derived
        // colour, the way is 0.1. The two sources must differ in green in both standard themes, or
        // this divides by zero.
        double way = (GetGValue(model[derived.color]) - from) / (to - from);
        theme.colors[size_t(derived.color)] = along(theme[derived.from], theme[derived.to], way);
    }
}

std::optional<Color> colorByName(std::string_view tokenName) {
    auto found = std::find(std::begin(look::colorNames), std::end(look::colorNames), tokenName);
    if (found == std::end(look::colorNames)) return std::nullopt;
    // The position in the table is the value of the enum.
    return Color(found - std::begin(look::colorNames));
}

COLORREF GetSysColor(int index) { return themeColor(colorOfIndex(index)); }
HBRUSH GetSysColorBrush(int index) { return themeBrush(colorOfIndex(index)); }
