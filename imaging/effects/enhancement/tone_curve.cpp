/*
 * Corrects the tones of a picture with one lookup table that is shared by the three channels.
 * ApplyToneCurve() asks curveAt() for each level from 1 to 255, which mixes the basic curves of
 * Curves according to the tone and then blends the mixture with a plain curve by the weight of
 * that level. The analysis supplies the range, median, histogram and scores on which the curves
 * depend. Its range must not be empty, so this is checked before any curve is computed.
 */
#include <cmath>

#include "imaging/effects/enhancement/analysis.h"

namespace {
// The basic curves, which are combined for each tone. Levels start at 1.
class Curves {
public:
    // Keeps a reference, so the analysis has to outlive this object. High must be above low: a
    // range of 50 to 200 gives a slope of 255 / 150 = 1.7.
    Curves(const Analysis& analysis)
        : analysis(analysis)
        , slope(255.0 / (analysis.high - analysis.low)) {}

    // Levels above the high end exceed 255 here; the limit is applied later.
    double straight(int level) const { return std::max(0.0, slope * (level - analysis.low)); }
    double bent(int level, double gamma) const {
        // Equals straight() if gamma is 1; a larger gamma darkens. The lower limit keeps the base
        // positive, since a negative one has no real power for a fractional gamma.
        return 255 * slope * std::pow(std::max((level - analysis.low) / 255.0, 1e-13), gamma);
    }
    // Maps 1 to 0 and 255 to itself, and lifts the dark levels between: 16 becomes about 128.
    // Level 0 would give minus infinity.
    static double logarithmic(int level) { return 255 * std::log(level) / std::log(255); }

    // Equalises the histogram, but only where the levels don't change much.
    double even(int level) const {
        const double wanted = 255 * analysis.cumulative[size_t(level)];
        // The share of the equalised level is 1 if nothing changes, 0.61 for a change by 64 and
        // 0.14 for one by 128. Thus 100 with a wanted 164 becomes about 139.
        const double part = std::exp(-0.5 * std::pow((wanted - level) / 64, 2));
        return level * (1 - part) + wanted * part;
    }

    static double steep(double level, double power) { return steep(level, power, power); }
    // Bends the two halves around 128 separately. Powers above 1 raise the contrast: with a power
    // of 2, 64 becomes 32 and 191 becomes 223. Powers below 1 move levels towards the middle.
    static double steep(double level, double darkPower, double lightPower) {
        if (level <= 0) return 0;
        if (level < 128) return 128 * std::pow(level / 128, darkPower);
        return 255 - 128 * std::pow(std::max((255 - level) / 128, 1e-13), lightPower);
    }

private:
    const Analysis& analysis;
    const double slope;
};

double within(double value) { return std::clamp(value, 0.0, 255.0); }

// The gamma that moves the median of the pixels to the middle of the range.
double gammaOf(const Analysis& analysis) {
    // For a range whose middle is 128 and a median of 64, the ratio is 7 / 6 and gamma 0.857,
    // which brightens. A median of 1 or less can't be used, as the logarithm is the divisor, so
    // the limit of 2.3 takes its place.
    const double ratio = std::log((analysis.high + analysis.low) / 2) / std::log(analysis.median);
    return 1 / (analysis.median > 1 ? std::min(ratio, 2.3) : 2.3);
}

double curveAt(int level, double weight, Tone tone, double gamma, const Analysis& analysis) {
    const Curves curves(analysis);
    const double straight = curves.straight(level);
    double wanted = 0;
    switch (tone) {
    case Tone::bright:
        gamma = std::clamp(gamma, 1.1, 1.5);
        wanted = 0.1 * curves.even(level) + 0.7 * curves.bent(level, gamma) + 0.2 * straight;
        // Unlike the other tones, this one blends with the stretched level, so the range is
        // stretched even where the weight is 0.
        return (1 - weight) * straight + weight * wanted;
    case Tone::dark: {
        gamma = std::clamp(gamma, 0.6, 0.9);
        // The logarithmic share grows as gamma falls, at the expense of the straight one, so that
        // all shares still add up to 1. A gamma of 0.6 gives 0.04 and 0.16.
        const double part = 0.1 * (1 - gamma);
        wanted = within(part * Curves::logarithmic(level) + (0.2 - part) * straight + 0.15 * curves.even(level) +
                        0.65 * Curves::steep(curves.bent(level, gamma), 1.2));
        break;
    }
    case Tone::harsh: {
        gamma = std::clamp(gamma, 0.85, 1.15);
        const double scores = std::abs(analysis.shadowScore) + std::abs(analysis.highlightScore);
        // Scores that add up to 16 give a power of 0.75 for the dark half and, with a quarter of
        // the effect, 0.9375 for the light half.
        const double power = std::clamp(1 - scores / 64, 0.5, 0.9);
        const double steep = Curves::steep(straight, power, 1 - (1 - power) / 4);
        wanted = toLevel(255 * std::pow(std::max(steep / 255, 1e-13), gamma));
        break;
    }
    case Tone::flat:
        gamma = std::clamp(std::pow(std::max(gamma, 0.75), 1.2), 0.55, 1.15);
        wanted = 0.93 * within(Curves::steep(curves.bent(level, gamma), 1.25)) + 0.07 * Curves::logarithmic(level);
        break;
    }
    return (1 - weight) * level + weight * wanted;
}
} // namespace

bool ApplyToneCurve(const AipImage& picture, const Analysis& analysis, Tone tone, int strength, bool highlights,
                    bool shadows) {
    if (!highlights && !shadows) return false;
    if (analysis.high <= analysis.low) return true; // a single tone can't be corrected
    const LevelTable weights = BuildToneWeights(strength, highlights, shadows);
    const double gamma = gammaOf(analysis);
    // Entry 0 is left at 0, so black stays black; the loop starts at 1 because of the logarithm.
    Tables tables{};
    for (size_t i = 1; i < 256; ++i)
        tables[0][i] = toLevel(curveAt(int(i), weights[i], tone, gamma, analysis));
    tables[1] = tables[2] = tables[0];
    applyTables(picture.view(), tables);
    return true;
}
