/*
 * Chooses a text colour by the contrast that black would have with the background.
 */
#include "interface/readable_color.h"

#include <cmath>

#include "platform/windows/theme.h"

namespace {
// The perceived brightness, 0 to 1.
double brightness(COLORREF color) {
    const auto linear = [](int channel) {
        const double part = channel / 255.0;
        return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(GetRValue(color)) + 0.7152 * linear(GetGValue(color)) + 0.0722 * linear(GetBValue(color));
}
} // namespace

COLORREF readableBlack(COLORREF ground) {
    constexpr double leastContrast = 3, offset = 0.05;
    // A contrast of 3 is reached at a brightness of 0.1. Pure blue has 0.0722, which gives 2.4 and
    // the window text colour; pure red has 0.2126, which gives 5.3 and black.
    return (brightness(ground) + offset) / offset < leastContrast ? GetSysColor(COLOR_WINDOWTEXT) : RGB(0, 0, 0);
}
