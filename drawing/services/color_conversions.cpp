// Conversions between the colour models. Stored colours depend on the exact results, including the rounding to single
// precision by (float).
#include <algorithm>
#include <cmath>

#include "drawing/services/color.h"
#include "platform/base/numbers.h"

namespace {
// Single-precision values widened to double, so they are slightly off: 60 * ofSector is a little
// more than 1. For HSB 60,100,100 this gives sector 1, f of about 5e-8 and q as the float just
// below 1, so red is cut to 254 instead of 255.
constexpr double percent = 0.01f, ofByte = 1 / 255.0f, ofSector = 1 / 60.0f;

int toByte(double part) { return std::clamp(cut(part * 255), 0, 255); }
uint32_t gray(double part) { return RGB(toByte(part), toByte(part), toByte(part)); }

// `most` and `least` are initialised from r, g and b, so they must stay declared after them.
struct Parts {
    explicit Parts(uint32_t rgb)
        : r(float(GetRValue(rgb) * ofByte))
        , g(float(GetGValue(rgb) * ofByte))
        , b(float(GetBValue(rgb) * ofByte))
        , most(std::max({r, g, b}))
        , least(std::min({r, g, b})) {}
    // The parameters are the distances of the components from the highest one, relative to the whole range.
    double hue(double rc, double gc, double bc) const {
        // Red, green and blue lie at sectors 0, 2 and 4, and the other two components shift the
        // hue from there. Pure green has the distances 1, 0, 1, thus 2 + 1 - 1 = 2, or 120
        // degrees.
        const double sector = r == most ? bc - gc : g == most ? 2 + rc - bc : 4 + gc - rc;
        const double degrees = sector * 60;
        return degrees < 0 ? degrees + 360 : degrees;
    }
    float r, g, b, most, least;
};
} // namespace

uint32_t CColor::RGBtoHSB(uint32_t rgb) {
    const Parts parts(rgb);
    // Black would divide by zero below.
    if (parts.most == 0) return 0;
    const double most = parts.most, delta = float(most - parts.least);
    const double saturation = delta / most;
    double hue = 0;
    // Grey keeps hue 0, since its `delta` is 0 and can't be a divisor. The third quotient stays in
    // double precision, unlike the other two; rounding it as well could change results.
    if (saturation != 0)
        hue = parts.hue(float((most - parts.r) / delta), float((most - parts.g) / delta), (most - parts.b) / delta);
    return HSB(uint32_t(cut(hue)), uint32_t(cut(saturation * 100)), uint32_t(cut(most * 100)));
}

uint32_t CColor::HSBtoRGB(uint32_t hsb) {
    const double s = float((hsb >> 8 & 0xFF) * percent), v = float((hsb & 0xFF) * percent);
    if (s == 0) return gray(v);
    // The remainder keeps `sector` within 0 to 5, the rows of the table below.
    const double h = (hsb >> 16) % 360 * ofSector;
    const int sector = cut(h);
    const double f = h - sector;
    const double p = float(v * (1 - s)), q = float(v * (1 - s * f)), t = float(v * (1 - s * (1 - f)));
    const double sectors[6][3] = {{v, t, p}, {q, v, p}, {p, v, t}, {p, q, v}, {t, p, v}, {v, p, q}};
    const auto& [r, g, b] = sectors[sector];
    return RGB(toByte(r), toByte(g), toByte(b));
}

uint32_t CColor::RGBtoHSL(uint32_t rgb) {
    const Parts parts(rgb);
    const double most = parts.most, least = parts.least, lightness = float((most + least) * 0.5);
    if (most == least) return HSL(0, 0, uint32_t(cut(lightness * 100)));
    const double delta = float(most - least);
    const double saturation = delta / (lightness <= 0.5 ? most + least : 2 - most - least);
    auto below = [&](double part) { return float((most - part) * (1 / delta)); };
    const double hue = parts.hue(below(parts.r), below(parts.g), below(parts.b));
    // Rounded, whereas the grey case above cuts. A hue just below 360 can thus become 360: for RGB
    // 255,0,1 it is about 359.8.
    return HSL(uint32_t(cutHalf(hue)), uint32_t(cutHalf(saturation * 100)), uint32_t(cutHalf(lightness * 100)));
}

uint32_t CColor::HSLtoRGB(uint32_t hsl) {
    const float hue = float(hsl >> 16);
    const double s = (hsl >> 8 & 0xFF) * percent, l = float((hsl & 0xFF) * percent);
    if (s == 0) return gray(l);
    const double m2 = float(l <= 0.5 ? (1 + s) * l : l + s - l * s), m1 = float(2 * l - m2);
    // Over the hue circle a component rises from m1, the lowest value, to m2, the highest, at 60
    // degrees, stays there up to 180 and is back at m1 from 240. Red, green and blue read this
    // curve 120 degrees apart. Hue 360 gives the same as 0.
    auto component = [&](float x) {
        if (x > 360) x -= 360;
        if (x < 0) x += 360;
        if (x < 60) return toByte(m1 + (m2 - m1) * x * ofSector);
        if (x < 180) return toByte(m2);
        if (x < 240) return toByte(m1 + (m2 - m1) * (240 - x) * ofSector);
        return toByte(m1);
    };
    return RGB(component(hue + 120), component(hue), component(hue - 120));
}

uint32_t CColor::RGBtoCMYK(uint32_t rgb) {
    const int c = 255 - GetRValue(rgb), m = 255 - GetGValue(rgb), y = 255 - GetBValue(rgb);
    // The share common to all three inks moves to black. The rest isn't rescaled, which fits
    // CMYKtoRGB, where black is simply added to each ink.
    const int k = std::min({c, m, y});
    auto percentOf = [](int part) { return uint8_t(part * 100 / 255); };
    return CMYK(percentOf(c - k), percentOf(m - k), percentOf(y - k), percentOf(k));
}

uint32_t CColor::CMYKtoRGB(uint32_t value) {
    auto part = [&](int byte) -> double { return float((value >> 8 * byte & 0xFF) * percent); };
    // Ink and black together count as 1 at most: cyan 50 with black 60 leaves no red, while black
    // alone leaves 0.4 * 255 = 102 of green and blue.
    auto component = [&](int ink) { return toByte(1 - std::min(1.0, part(ink) + part(0))); };
    return RGB(component(3), component(2), component(1));
}

void CColor::AdjustBright(int by) {
    // The model stays too: without a change nothing is converted to RGB.
    if (by == 0) return;
    const double change = float(by * percent);
    // At 50 percent black becomes 127 * 0 / 255 + 127 = 127; at -100 percent both terms are 0.
    const int kept = cut((1 - std::abs(change)) * 255), added = change > 0 ? cut(change * 255) : 0;
    auto adjusted = [&](int component) { return uint8_t(std::clamp(kept * component / 255 + added, 0, 255)); };
    SetRGB(adjusted(GetRed()), adjusted(GetGreen()), adjusted(GetBlue()));
}
