// Effects that process single pixels; nearly all use tables.
#include <cmath>

#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/point_filters.h"
#include "platform/base/numbers.h"

namespace {
using Table = std::array<uint8_t, 256>;

template <typename Curve>
Table tableOf(Curve curve) {
    // The curve's result is stored as a byte without a check, so each curve must keep to 0 to 255
    // itself.
    Table table;
    for (int i = 0; i < 256; ++i)
        table[size_t(i)] = curve(i);
    return table;
}

Table raised(int amount) {
    // Limiting the amount first prevents an overflow of the sum; 255 already turns every level
    // white and -255 black.
    return tableOf([=](int level) { return saturated(level + std::clamp(amount, -255, 255)); });
}

// Converts -100 to 100 percent to levels.
Table shifted(int percent) { return raised(cut(percent * double(1.27f))); }

// A curve around middle grey: contrast bends it, brightness moves it. Levels range from 0 to 1.
double bend(float level, double brightness, double contrast) {
    // Moves by a share of the way to white or black, so nothing is cut off: 0.5 becomes 0.75 with
    // brightness 0.5, and 0.25 with -0.5.
    const auto moved = float(brightness >= 0 ? level + brightness * (1 - level) : level * (1 + brightness));
    // The bright half is mirrored to the dark one, so that one power serves both. A base below 0
    // could make pow return NaN.
    const float folded = std::max(moved > 0.5f ? 1 - moved : moved, 0.f);
    // Contrast 0 gives exponent 1 and changes nothing, 0.5 gives 2 (0.25 becomes 0.125), and -1
    // gives 0, which is plain grey. Contrast 1 would divide by 0 and takes 127, as 126 / 127 does.
    const double exponent = contrast < 0 ? 1 + contrast : contrast == 1 ? 127 : 1 / (1 - contrast);
    const double half = std::pow(2.0 * folded, exponent) * 0.5;
    return moved > 0.5f ? 1 - half : half;
}

Table brightnessContrast(int brightness, int contrast) {
    const double b = std::clamp(brightness, -127, 127) / 127.0, c = std::clamp(contrast, -127, 127) / 127.0;
    return tableOf(
        [=](int level) { return uint8_t(std::clamp(bend(float(level * (1 / 255.0)), b, c) * 255 + 0.5, 0.0, 255.0)); });
}

void mapArea(HIMAGE source, HIMAGE target, const RECT& rect, const Tables& tables, Levels levels = Levels::colors) {
    changeArea(source, target, rect, levels, [&](const EffectArea& area) { applyTables(area.in, area.out, tables); });
}

// Halfway between the weakest and the strongest channel, so 10, 200 and 60 give 105.
int middleOf(const uint8_t* pixel) {
    const auto [least, most] = std::minmax({pixel[0], pixel[1], pixel[2]});
    return (least + most) / 2;
}
} // namespace

void BrightnessContrast(HIMAGE source, HIMAGE target, RECT rect, int brightness, int contrast) {
    const Table table = brightnessContrast(brightness, contrast);
    mapArea(source, target, rect, {table, table, table}, Levels::any);
}

void Brightness(HIMAGE source, HIMAGE target, RECT rect, int amount) {
    const Table table = raised(amount);
    mapArea(source, target, rect, {table, table, table});
}

void ColorBalance(HIMAGE source, HIMAGE target, RECT rect, int red, int green, int blue) {
    // The tables follow the byte order blue, green, red, the reverse of the parameters.
    mapArea(source, target, rect, {shifted(blue), shifted(green), shifted(red)});
}

void GammaCorrection(HIMAGE source, HIMAGE target, RECT rect, double gamma) {
    // Written as a negation so that NaN is refused too.
    if (!(gamma > 0)) return;
    const Table table = tableOf([=](int level) {
        // Gamma 2 turns level 64 into 127 (127.75 without its fraction). An infinite gamma makes
        // the exponent 0, and pow(0, 0) is 1, so level 0 is handled apart.
        const double exact = 255 * std::pow(level / 255.0, 1 / gamma);
        // Compensates rounding errors, which would reduce a whole number by 1.
        return level == 0 ? uint8_t(0) : uint8_t(exact + 1e-9);
    });
    mapArea(source, target, rect, {table, table, table});
}

void Desaturate(HIMAGE source, HIMAGE target, RECT rect) {
    changeArea(source, target, rect, Levels::colors, [](const EffectArea& area) {
        mapPixels(area.in, area.out,
                  [](const uint8_t* in, uint8_t* out) { out[0] = out[1] = out[2] = uint8_t(middleOf(in)); });
    });
}

// Converts to grey, reduces brightness and contrast, and adds the colour of old paper.
void Sepia(HIMAGE source, HIMAGE target, RECT rect, int amount) {
    // Negated as a double, since the lowest int has no positive counterpart.
    const Table faded = brightnessContrast(-20, -40), more = shifted(amount), less = shifted(cut(-double(amount)));
    changeArea(source, target, rect, Levels::colors, [&](const EffectArea& area) {
        mapPixels(area.in, area.out, [&](const uint8_t* in, uint8_t* out) {
            // The tint is applied after fading and shifts red and blue in opposite directions,
            // while green keeps the faded grey.
            const uint8_t grey = faded[size_t(middleOf(in))];
            out[0] = less[grey];
            out[1] = grey;
            out[2] = more[grey];
        });
    });
}
