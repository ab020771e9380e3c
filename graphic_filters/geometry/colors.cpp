/*
 * Reduces each kind of colour to an RGB pixel and applies the user's translation to it. The
 * translated() for a ColorValue uses rgbOf() and then the translated() for pixels, so both follow
 * the same rules.
 */
#include "graphic_filters/geometry/colors.h"

#include <algorithm>
#include <cstdlib>

COLORREF rgbOf(const ColorValue& color, std::span<const ColorValue> table) {
    const auto& p = color.parts;
    // Black is added to each ink and the sum is limited: ink 200 with black 100 leaves 0, ink 0
    // with black 100 leaves 155.
    const auto without = [&](int ink) { return 255 - std::min(ink + p[3], 255); };
    switch (color.kind) {
    case ColorValue::Rgb: return RGB(p[0], p[1], p[2]);
    case ColorValue::Cmyk: return RGB(without(p[0]), without(p[1]), without(p[2]));
    case ColorValue::Gray: return RGB(p[0], p[0], p[0]);
    case ColorValue::Index: break;
    }
    // An entry that is itself an index gives black, so the call goes only one level deep.
    return p[0] < table.size() && table[p[0]].kind != ColorValue::Index ? rgbOf(table[p[0]], {}) : 0;
}

COLORREF translated(COLORREF color, ColorTranslation translation) {
    const int red = int(color & 0xFF), green = int(color >> 8 & 0xFF), blue = int(color >> 16 & 0xFF);
    // The weights add up to 10, so white stays 255. Pure red gives 765 / 10 = 76.
    const int gray = (3 * red + 6 * green + blue) / 10;
    constexpr int alike = 10;
    // All three pairs must be compared: in (100, 110, 120) the neighbours are alike, but red and
    // blue differ by 20.
    const bool isGray =
        std::abs(red - green) <= alike && std::abs(green - blue) <= alike && std::abs(red - blue) <= alike;
    switch (translation) {
    case ColorTranslation::Normal: break;
    case ColorTranslation::InverseGraysOnly:
        if (!isGray) break;
        [[fallthrough]];
    case ColorTranslation::Inverse: return RGB(255 - red, 255 - green, 255 - blue);
    case ColorTranslation::GrayScale: return RGB(gray, gray, gray);
    case ColorTranslation::InverseGrayScale: return RGB(255 - gray, 255 - gray, 255 - gray);
    }
    return color;
}

ColorValue translated(const ColorValue& color, ColorTranslation translation, std::span<const ColorValue> table) {
    // Leaves the kind as it is, such as CMYK or an index. The other translations return RGB.
    if (translation == ColorTranslation::Normal) return color;
    return ColorValue::rgb(translated(rgbOf(color, table), translation));
}
