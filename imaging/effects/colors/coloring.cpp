/*
 * Changes the colours of images with three channels, pixel by pixel. The two balance functions
 * convert each pixel to hue, lightness or value, and saturation, let Balance shift these and
 * convert it back. The gamma and contrast functions first compute a table of 256 levels per
 * channel and then apply it, so their formulas run once per level and not per pixel. Others
 * extract a printing plate, count levels or convert to grey. Results are 1 for success and 0 for
 * unsuitable images; some functions return -1 for null.
 */
#include <algorithm>
#include <cmath>

#include "imaging/core/errors.h"
#include "imaging/effects/hues.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/processing.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// The user's settings, as offsets and factors for hue, lightness and saturation.
class Balance {
public:
    // Hues are given in degrees and kept on a circle of 256 steps: -90 becomes 270 and then 190.5.
    Balance(int hue, int light, int saturation)
        : shift(around(float(hue < 0 ? hue + 360 : hue) / 180 * 127))
        , light(float(std::clamp(light, -100, 100)) * 0.01f)
        , saturating(saturation != 0)
        , factor(factorOf(std::clamp(saturation, -100, 100))) {
        kept.fill(1);
        // The table has an entry for each half level. For a positive `light` it falls from about 1
        // just below the middle to 0 at level 0; for a negative one the upper half is affected.
        // The strength of `light` plays no part, just its sign.
        for (size_t i = 0; i < kept.size() && light != 0; ++i) {
            const float level = float(i) / 2;
            if (light > 0 ? level < 127 : level > 127) kept[i] = 1 - std::pow(std::abs(level - 127) / 127, 0.55f);
        }
    }

    bool changesNothing() const { return shift == 0 && light == 0 && !saturating; }

    // `level` is an integer or ends in .5.
    void apply(float& hue, float& level, float& saturation) const {
        hue += shift;
        if (hue >= 256) hue -= 256;
        // This has to use the level before it changes in the next step. The clamping also catches
        // the factor for level 255, which is slightly below 0.
        saturation = std::clamp(saturation * kept[size_t(level * 2)], 0.f, 255.f);
        // Moves the level by a share of its distance to the limit, so it can't pass it: with 0.5,
        // level 100 becomes 177, with -0.5 it becomes 50.
        if (light != 0) level = std::floor(level + light * (light > 0 ? 255 - level : level));
        if (saturating) saturation = std::clamp(saturation * factor, 0.f, 255.f);
    }

private:
    static float around(float hue) { return hue - 256 * std::floor(hue / 256); }
    static float factorOf(int saturation) {
        // 100 would divide by zero below. Otherwise -50 gives a factor of 0.5, 0 gives 1 and 50
        // gives 2.
        if (saturation == 100) return 100;
        return saturation < 0 ? float(100 + saturation) / 100 : 100 / float(100 - saturation);
    }

    const float shift, light;
    const bool saturating;
    const float factor;
    // Reduces the saturation of strong colours that become brighter or darker, as they would look too intense.
    std::array<float, 511> kept;
};

template <typename Change>
int balanced(HIMAGE source, HIMAGE target, RECT rect, const Balance& balance, Change change) {
    return kxlExported([&] {
        TargetImage to(target, Rows::fromTop);
        const SourceImage from(source, Rows::fromTop);
        const ImageView &in = from.view(), out = to.view();
        if (in.w != out.w || in.h != out.h || in.channels != 3 || out.channels != 3) return 0;
        // The whole image is copied first, so the target equals the source outside the rectangle,
        // and also if the rectangle is empty or the settings change nothing.
        if (source != target) mapSamples(in, out, [](uint8_t sample) { return sample; });
        rect = inOrder(rect);
        // The right and bottom edges belong to the rectangle, hence the limits of width - 1 and
        // height - 1.
        rect = {std::max(rect.left, 0), std::max(rect.top, 0), std::min(rect.right, in.w - 1),
                std::min(rect.bottom, in.h - 1)};
        if (rect.left > rect.right || rect.top > rect.bottom || balance.changesNothing()) return 1;
        const ImageView part = partOf(out, rect);
        // Source and target are the same pixels here, so `change` must read a pixel completely
        // before writing it.
        mapPixels(part, part, change);
        return 1;
    });
}

// Separates a pixel into inks, where black replaces the part that cyan, magenta and yellow have in
// common. More ink gives a darker result. Blue 50, green 100 and red 200 need 55 black and 150
// yellow, so plate 4 returns 105. Numbers other than 2 to 4 return the black plate.
uint8_t plateOf(int plate, const uint8_t* pixel) {
    const int cyan = 255 - pixel[2], magenta = 255 - pixel[1], yellow = 255 - pixel[0];
    const int black = std::min({cyan, magenta, yellow});
    const int amount = plate == 2 ? cyan - black : plate == 3 ? magenta - black : plate == 4 ? yellow - black : black;
    return uint8_t(255 - amount);
}

int tablesApplied(HIMAGE image, const Tables& tables) {
    if (!image) return -1;
    return kxlExported([&] {
        const TargetImage to(image);
        if (to.view().channels != 3) return 0;
        applyTables(to.view(), tables);
        return 1;
    });
}

// How much a level is affected if only highlights or shadows are to change.
double weightOf(int level, bool highlights, bool shadows) {
    // Otherwise the weight grows with the square of the distance from the middle: for highlights,
    // 128 has 0, 192 has 0.25 and 255 has 0.98. If neither is chosen, the shadows would be
    // affected, so the caller excludes this case.
    if (highlights && shadows) return 1;
    const double distance = level - 128;
    return (highlights ? level >= 128 : level < 128) ? distance * distance / 16384 : 0;
}

uint8_t level(double value) { return uint8_t(std::clamp(cut(value), 0, 255)); }
uint8_t roundedLevel(double part) { return level(std::floor(part * 255 + 0.5)); }
} // namespace

int IPLHLSColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int lightness, int saturation) {
    const Balance balance(hue, lightness, saturation);
    return balanced(source, target, rect, balance, [&](const uint8_t* in, uint8_t* out) {
        Hls color = toHls(in);
        balance.apply(color.hue, color.lightness, color.saturation);
        fromHls(color, out);
    });
}

int IPLHSVColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int saturation, int value) {
    // Balance expects the lightness before the saturation, so `value` moves to the second place.
    const Balance balance(hue, value, saturation);
    return balanced(source, target, rect, balance, [&](const uint8_t* in, uint8_t* out) {
        Hsv color = toHsv(in);
        balance.apply(color.hue, color.value, color.saturation);
        fromHsv(color, out);
    });
}

int IPLTransformColor(HIMAGE image, float amount, int invert, int plate) {
    return kxlExported([&] {
        // std::clamp would let NaN pass, and converting that to int is undefined.
        if (!image || !std::isfinite(amount)) return 0;
        const TargetImage to(image);
        if (to.view().channels != 3) return 0;
        amount = std::clamp(amount, -1.f, 1.f);
        // Positive amounts mix the levels with white, negative ones with black: 0.5 keeps 127 of
        // 255 parts and adds 127, -0.5 keeps 127 and adds nothing.
        const int kept = int((1 - std::abs(amount)) * 255), added = amount > 0 ? int(amount * 255) : 0;
        Tables tables;
        for (int i = 0; i < 256; ++i) {
            const uint8_t level = amount == 0 ? uint8_t(i) : saturated(by255(i * kept) + added);
            tables[0][size_t(i)] = invert ? uint8_t(255 - level) : level;
        }
        tables[1] = tables[2] = tables[0];
        if (amount != 0 || invert) applyTables(to.view(), tables);
        // The plate is taken from the pixels after brightening and inversion. 1 leaves the colours
        // as they are.
        if (plate != 1)
            mapPixels(to.view(), to.view(),
                      [=](const uint8_t* in, uint8_t* out) { out[0] = out[1] = out[2] = plateOf(plate, in); });
        return 1;
    });
}

int IPLGamma(HIMAGE image, double gamma) {
    Tables tables{};
    // Level 0 is left out and stays 0, whatever the exponent. With a gamma of 2, level 128 becomes
    // 64.
    for (size_t i = 1; i < 256; ++i)
        tables[0][i] = roundedLevel(std::pow(double(i) / 256, gamma));
    tables[1] = tables[2] = tables[0];
    return tablesApplied(image, tables);
}

int IPLColorsGammaContrast(HIMAGE image, double red, double green, double blue, double gamma, int black, double scale,
                           int highlights, int shadows) {
    if (!highlights && !shadows) return 0;
    Tables tables;
    const double gains[] = {blue, green, red};
    for (int i = 0; i < 256; ++i) {
        // Levels up to `black` become 0, which also keeps negative bases away from std::pow. With
        // black 55, scale 0.005 and gamma 1, level 155 becomes 128.
        const double curve = i > black ? roundedLevel(std::pow((i - black) * scale, gamma)) : 0;
        const double weight = weightOf(i, highlights, shadows), mixed = curve * weight + i * (1 - weight);
        // The gains multiply the mixed level, so they also act on levels with a weight of 0.
        for (size_t channel = 0; channel < 3; ++channel)
            tables[channel][size_t(i)] = level(mixed * gains[channel]);
    }
    return tablesApplied(image, tables);
}

int IPLComputeHistogramRGB(HIMAGE image, int* first, int* second, int* third) {
    if (!image || !first) return -1;
    // If `second` or `third` is null, that channel shares the first array. All arrays are
    // therefore cleared before the counting starts, and they are cleared even if the image is
    // unsuitable.
    int* const arrays[] = {first, second ? second : first, third ? third : first};
    for (int* array : arrays)
        std::fill_n(array, 256, 0);
    return kxlExported([&] {
        const SourceImage from(image);
        if (from.view().channels != 3) return 0;
        using Counts = std::span<int, 256>;
        countLevels(from.view(), {Counts(arrays[0], 256), Counts(arrays[1], 256), Counts(arrays[2], 256)});
        return 1;
    });
}

int IPLTempFunction(HIMAGE source, HIMAGE target) {
    return kxlExported([&] {
        const TargetImage to(target);
        const SourceImage from(source);
        const ImageView &in = from.view(), out = to.view();
        if (in.w != out.w || in.h != out.h || in.channels != 3 || out.channels != 3) return 0;
        // The weighted sum is cut off, not rounded: blue 50, green 100 and red 200 give 124.2 and
        // thus 124. It is complete before the first byte is written.
        mapPixels(in, out, [](const uint8_t* pixel, uint8_t* grey) {
            grey[0] = grey[1] = grey[2] = uint8_t(0.299 * pixel[2] + 0.587 * pixel[1] + 0.114 * pixel[0]);
        });
        return 1;
    });
}
