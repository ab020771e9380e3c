// Corrects levels, gamma, channel gains and contrast according to the user's settings.
#include <cmath>

#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/color_scaling.h"
#include "imaging/effects/processing.h"

namespace {
constexpr double unchanged = Scaling::unchanged().factor;

// The luminances that become black and white, and the gain for each level between them.
struct Stretch {
    LevelRange range;
    // Belongs to a range that is 255 levels wide. The constructor replaces range and scale
    // together, so they always match.
    double scale = 1 / 255.0;

    Stretch(const AipImage& picture, bool autoLevels) {
        if (!autoLevels) return;
        const LevelRange found = FindClipLevels(picture.BuildLumaHistogram(), picture.pixelCount());
        if (found.high <= found.low) return; // a picture with a single tone can't be stretched
        range = found;
        // With black at 30 and white at 230 the scale is 0.005, which puts level 130 at 0.5.
        scale = 1.0 / (range.high - range.low);
    }

    // Applies a part of each level's gain, given by its weight.
    LevelTable gains(double exponent, const LevelTable& weights) const {
        LevelTable gains;
        for (int i = 0; i < 256; ++i) {
            // With the range 30 to 230 and an exponent of 0.5, level 80 lies at 0.25, should
            // become 255 * 0.5 = 127.5 and gets a gain of about 1.59. The limit to 0 matters
            // because a negative base with a fractional exponent gives NaN. Level 0 can't be a
            // divisor.
            const double full = i == 0 ? 0 : 255 * std::pow(std::max(i - range.low, 0) * scale, exponent) / i;
            // At weight 0 the gain is 1, so the level stays as it is.
            gains[size_t(i)] = 1 - weights[size_t(i)] + weights[size_t(i)] * full;
        }
        return gains;
    }

    // Returns black or white for luminances beyond the range. Uses conditional expressions instead of branches, so that
    // the code is vectorised.
    Scaling within(double luminance, double factor, double wanted) const {
        // Replaces the given factor at both ends of the range, including the end points. This also
        // holds for dark pixels whose callers pass the unchanged factor.
        factor = luminance >= range.high ? Scaling::white().factor : factor;
        factor = luminance <= range.low ? Scaling::black().factor : factor;
        return {factor, luminance >= range.high ? Scaling::white().luminance : wanted};
    }
};

struct Gains {
    double red, green, blue;
    // An exact comparison is enough, since it only looks for settings that were left at 1.
    bool changeNothing() const { return red == 1 && green == 1 && blue == 1; }
    bool valid() const {
        // The condition is negated as a whole so that NaN is rejected too.
        for (const double gain : {red, green, blue})
            if (!(gain >= 0.5 && gain <= 1.5)) return false;
        return true;
    }
};

int changeLuminance(const AipImage& picture, double gamma, bool autoLevels, bool highlights, bool shadows) {
    // Returns 0 before anything is changed. NaN fails the comparison as well.
    if (!(gamma >= 0.5 && gamma <= 2)) return 0;
    const Stretch stretch(picture, autoLevels);
    // Gamma itself is the exponent here, so values below 1 brighten: 0.5 turns 64 into about 128.
    // `balance` is given the reciprocal instead.
    const LevelTable gains = stretch.gains(gamma, BuildToneWeights(100, highlights, shadows));
    // Limits of the luminances that may change. Shadows alone cover everything up to 127,
    // highlights alone everything from 128. With both, -1 and 256 lie outside the possible
    // luminances and exclude nothing.
    const double least = shadows ? -1 : 128, most = highlights ? 256 : 127;
    scaleColors(
        picture, {},
        [stretch, least, most, dark = picture.darkThreshold](double luminance, double, double gain) -> Scaling {
            Scaling scaling = stretch.within(luminance, luminance <= dark ? unchanged : gain, luminance * gain);
            // These two limits must follow `within`, otherwise the half that wasn't selected could
            // still turn black or white at the ends of the range.
            scaling.factor = luminance < least ? unchanged : scaling.factor;
            scaling.factor = luminance > most ? unchanged : scaling.factor;
            return scaling;
        },
        &gains);
    return 1;
}

int balance(const AipImage& picture, const Gains& gains, double exponent, const Stretch& stretch, bool highlights,
            bool shadows) {
    const LevelTable curve = stretch.gains(exponent, BuildToneWeights(100, highlights, shadows));
    // Converts the scale to output levels: 0.005 gives 1.275.
    const double slope = stretch.scale * 255;
    // Slopes and offsets in the order blue, green, red. They move the black point to 0 and apply
    // the channel's gain: with a gain of 1.2, a low end of 30 and a slope of 1.275, level 130
    // becomes 1.53 * 130 - 45.9 = 153.
    const ChannelLines lines{{gains.blue * slope, gains.green * slope, gains.red * slope},
                             {-stretch.range.low * gains.blue * slope, -stretch.range.low * gains.green * slope,
                              -stretch.range.low * gains.red * slope}};
    scaleColors(
        picture, lines,
        [stretch, dark = picture.darkThreshold](double luminance, double restoring, double gain) -> Scaling {
            // The tone gain is multiplied onto `restoring`, matching the wanted luminance in the
            // next line, which is the old one times the same gain.
            const double factor = luminance <= dark ? unchanged : restoring * gain;
            return stretch.within(luminance, factor, luminance * gain);
        },
        &curve);
    return 1;
}

// At white the base is 0 and is replaced by a tiny positive number. The effect is negligible: with
// an exponent of 0.8 the result is about 4e-11.
double power(double base, double exponent) { return std::pow(std::max(base, 1e-13), exponent); }

// Bends the levels below 128 towards or away from black and the others towards or away from white.
// Powers above 1 increase the contrast, powers below 1 decrease it. The weights are looked up by
// channel value, not by the luminance of the pixel.
int changeContrast(HIMAGE image, bool highlights, bool shadows, int strength, double darkPower, double lightPower,
                   bool rounded) {
    return enhanced(image, [&](const AipImage& picture) {
        const LevelTable weights = BuildToneWeights(strength, highlights, shadows);
        Tables tables{};
        for (int i = 1; i < 256; ++i) {
            // With a power of 4, level 64 becomes 128 / 16 = 8 and level 191 becomes 255 - 8 =
            // 247.
            double curve =
                i < 128 ? 128 * power(i / 128.0, darkPower) : 255 - 128 * power((255 - i) / 128.0, lightPower);
            // Rounding here happens before the weight is applied, so it can change the final
            // level.
            curve = rounded ? toLevel(curve) : std::clamp(curve, 0.0, 255.0);
            const double weight = weights[size_t(i)];
            tables[0][size_t(i)] = toLevel((1 - weight) * i + weight * curve);
        }
        // The channels share one table, so greys stay grey.
        tables[1] = tables[2] = tables[0];
        applyTables(picture.view(), tables);
        return 1;
    });
}
} // namespace

int KblAIPFixColors(HIMAGE image, double red, double green, double blue, double threshold) {
    const Gains gains{red, green, blue};
    // Returns 0 if there is nothing to do or if a gain lies outside 0.5 to 1.5.
    if (gains.changeNothing() || !gains.valid()) return 0;
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(threshold);
        // The gains are passed in the byte order of the pixels, blue first.
        scaleColors(picture, {{blue, green, red}},
                    [dark = picture.darkThreshold](double luminance, double restoring, double) -> Scaling {
                        // The factor is paired with the luminance from before the gains. Pixels up
                        // to the threshold get a factor of 1.
                        return luminance > dark ? Scaling{restoring, luminance} : Scaling{1, -1};
                    });
        return 1;
    });
}

// Changes highlights and shadows alike and leaves the picture's dark threshold as it is.
int KblAIPFixLuminosityAndContrast(HIMAGE image, double gamma, int autoLevels) {
    if (gamma == 1 && !autoLevels) return 0;
    return enhanced(image,
                    [&](const AipImage& picture) { return changeLuminance(picture, gamma, autoLevels, true, true); });
}

int KblAIPFixLuminosityAndContrastEx(HIMAGE image, double gamma, int autoLevels, int highlights, int shadows,
                                     double threshold) {
    if ((gamma == 1 && !autoLevels) || (!highlights && !shadows)) return 0;
    return enhanced(image, [&](AipImage& picture) {
        // Must precede changeLuminance, which copies the threshold into its calculation.
        picture.SetDarkThreshold(threshold);
        return changeLuminance(picture, gamma, autoLevels, highlights, shadows);
    });
}

int KblAIPBalanceImage(HIMAGE image, double red, double green, double blue, double gamma, int autoLevels,
                       int highlights, int shadows, double threshold, int ownPass) {
    const Gains gains{red, green, blue};
    if ((gamma == 1 && !autoLevels && gains.changeNothing()) || (!highlights && !shadows)) return 0;
    // This range also keeps the reciprocal of gamma finite.
    if (!gains.valid() || !(gamma >= 0.25 && gamma <= 4)) return 0;
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(threshold);
        const Stretch stretch(picture, autoLevels);
        // Both ways use the same range, scale and exponent, but only `balance` takes the dark
        // threshold into account.
        if (ownPass) return balance(picture, gains, 1 / gamma, stretch, highlights, shadows);
        IPLColorsGammaContrast(image, red, green, blue, 1 / gamma, stretch.range.low, stretch.scale, highlights,
                               shadows);
        return 1;
    });
}

int KblAIPIncreaseContrast(HIMAGE image, int highlights, int shadows, int strength) {
    return changeContrast(image, highlights, shadows, strength, 4, 4, false);
}

// The shadows are lifted far more than the highlights are lowered: level 64 rises to about 111,
// while 191 only falls to about 182.
int KblAIPDecreaseContrast(HIMAGE image, int highlights, int shadows, int strength) {
    return changeContrast(image, highlights, shadows, strength, 0.2, 0.8, true);
}
