// Exposure: the levels of a picture moved by curves, most of them made from its own histogram.
#include <cmath>

#include "imaging/core/enhancement.h"
#include "imaging/effects/enhancement/analysis.h"
#include "imaging/effects/enhancement/color_scaling.h"

namespace {
enum Method { equalized = 1, squareRoot = 3, square = 4, stretched = 5, automatic = 6, logarithm = 7 };
constexpr double softness = 80;

double rooted(int level) { return 16 * std::sqrt(level); }
double squared(int level) { return level * level / 256.0; }

struct Levels {
    LevelTable histogram;
    LevelRange range;
    double pixelCount;
    explicit Levels(const AipImage& picture)
        : histogram(picture.BuildLumaHistogram())
        , range(FindClipLevels(histogram, picture.pixelCount()))
        , pixelCount(picture.pixelCount()) {}

    LevelTable equalized(double width) const { return SoftEqualizeTable(histogram, pixelCount, range, width); }
};

// Between the light and the dark end of the picture; each channel goes through the same curve.
void stretch(const AipImage& picture, const Levels& levels, const LevelTable& weights) {
    const LevelTable soft = levels.equalized(softness);
    const double slope = 255.0 / (levels.range.high - levels.range.low);
    std::array<uint8_t, 256> curve{};
    for (int i = 1; i < 256; ++i) {
        const double straight = slope * (i - levels.range.low), weight = weights[size_t(i)];
        if (straight < 0) continue;
        const double bent = (8 * std::sqrt(straight) + straight / 2 + soft[size_t(i)]) / 2;
        curve[size_t(i)] = toLevel(weight * bent + (1 - weight) * straight);
    }
    mapPixels(picture.view(), picture.view(), [&, dark = picture.darkThreshold](const uint8_t* in, uint8_t* out) {
        if (wholeLuminance(in) <= dark) return;
        for (int i = 0; i < 3; ++i)
            out[i] = curve[in[i]];
    });
}

LevelTable curveOf(int method, const Levels& levels, const LevelTable& weights) {
    LevelTable curve{};
    const LevelTable even = levels.equalized(method == equalized ? 0 : softness);
    for (int i = 1; i < 256; ++i) {
        const double own = weights[size_t(i)], weight = method == logarithm ? own / 4 : own;
        double wanted = even[size_t(i)];
        if (method == squareRoot) wanted = rooted(i);
        if (method == square) wanted = squared(i);
        if (method == logarithm) wanted = 255 * std::log(i) / std::log(255);
        curve[size_t(i)] = std::clamp((1 - weight) * i + weight * wanted, 0.0, 255.0);
    }
    return curve;
}

void expose(const AipImage& picture, int method, const LevelTable& weights) {
    const Levels levels(picture);
    if (isTooNarrow(levels.range)) return;
    if (method == stretched) return stretch(picture, levels, weights);
    const LevelTable curve = curveOf(method, levels, weights);
    std::array<Scaling, 256> scalings;
    for (size_t i = 0; i < 256; ++i)
        scalings[i] = i == 0 || double(i) <= picture.darkThreshold ? Scaling::unchanged()
                                                                   : Scaling{curve[i] / double(i), curve[i]};
    scaleColors(picture, {}, [&](double luminance, double, double) { return scalings[size_t(int(luminance + 0.5))]; });
}

using ChannelTables = std::array<LevelTable, 3>; // blue, green, red

ChannelTables channelHistograms(const AipImage& picture) {
    std::array<std::array<int, 256>, 3> counts{};
    countLevels(picture.view(), {counts[0], counts[1], counts[2]});
    ChannelTables histograms;
    for (size_t i = 0; i < 3; ++i)
        std::copy(counts[i].begin(), counts[i].end(), histograms[i].begin());
    return histograms;
}

// When all levels get the same part of the change, the channels don't depend on each other.
void changeEvenly(const AipImage& picture, const ChannelTables& curves, double weight) {
    Tables tables;
    for (size_t channel = 0; channel < 3; ++channel)
        for (size_t i = 0; i < 256; ++i)
            tables[channel][i] = toLevel(weight * curves[channel][i] + (1 - weight) * double(i));
    if (picture.darkThreshold <= 0) return applyTables(picture.view(), tables);
    mapPixels(picture.view(), picture.view(), [&, dark = picture.darkThreshold](const uint8_t* in, uint8_t* out) {
        if (luminanceOf(in) <= dark) return;
        for (size_t i = 0; i < 3; ++i)
            out[i] = tables[i][in[i]];
    });
}

void changeChannels(const AipImage& picture, const ChannelTables& curves, const LevelTable& weights) {
    if (weights[0] == weights[128] && weights[0] >= 0 && weights[0] <= 1)
        return changeEvenly(picture, curves, weights[0]);
    mapPixels(picture.view(), picture.view(), [&, dark = picture.darkThreshold](const uint8_t* in, uint8_t* out) {
        const double luminance = luminanceOf(in), weight = weights[size_t(std::min(luminance, 255.0))];
        if (weight <= 0 || luminance <= dark) return;
        const auto mixed = [&](size_t i) { return weight * curves[i][in[i]] + (1 - weight) * in[i]; };
        storeColor(luminance, mixed(0), mixed(1), mixed(2), out);
    });
}

LevelTable channelCurve(int method, const LevelTable& histogram, double pixelCount) {
    LevelTable curve = SoftEqualizeTable(histogram, pixelCount, {}, method == equalized ? 0 : softness);
    for (int i = 0; i < 256; ++i) {
        double& entry = curve[size_t(i)];
        if (method == squareRoot) entry = rooted(i);
        if (method == square) entry = squared(i);
        if (method == stretched) entry = (rooted(i) + entry) / 2;
    }
    if (method != stretched) curve[0] = 0;
    return curve;
}
} // namespace

int KblAIPEqualizeHistogram(HIMAGE image, int highlights, int shadows, int strength) {
    if (!highlights && !shadows) return 0;
    return enhanced(image, [&](const AipImage& picture) {
        const Levels levels(picture);
        if (isTooNarrow(levels.range)) return 0;
        const LevelTable weights = BuildToneWeights(strength, highlights, shadows);
        const LevelTable even = EqualizeTable(levels.histogram, levels.pixelCount, levels.range);
        scaleColors(picture, {}, [&](double luminance, double, double) -> Scaling {
            const int level = int(luminance < 255 ? luminance : 255), next = level < 255 ? level + 1 : 255;
            const double weight = weights[size_t(level)], rest = luminance - level;
            const double wanted = (1 - rest) * even[size_t(level)] + rest * even[size_t(next)];
            const double mixed = weight * wanted + (1 - weight) * luminance;
            // One choice after the other, not branches: so it becomes vector code.
            double factor = (mixed > 0 ? mixed : 0) / (luminance > 0 ? luminance : 1);
            factor = weight <= 0 ? Scaling::unchanged().factor : factor;
            factor = luminance <= 0 ? Scaling::unchanged().factor : factor;
            return {factor, -1};
        });
        return 1;
    });
}

int KblAIPEqualizeHistogramRGB(HIMAGE image, int strength) {
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(0);
        ChannelTables tables = channelHistograms(picture);
        for (LevelTable& table : tables)
            table = EqualizeTable(table, picture.pixelCount(), {});
        changeChannels(picture, tables, BuildToneWeights(strength, true, true));
        return 1;
    });
}

int KblAIPEnhanceExposure(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method) {
    if (!highlights && !shadows) return 0;
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(threshold);
        if (method != automatic) {
            expose(picture, method, BuildToneWeights(strength, highlights, shadows));
        } else if (isAnalyzable(picture)) {
            const Analysis analysis = Analyze(picture);
            ApplyToneCurve(picture, analysis, analysis.tone, strength, highlights, shadows);
        }
        return 1;
    });
}

int KblAIPEnhanceExposureRGB(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method) {
    if (!highlights && !shadows) return 0;
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(threshold);
        ChannelTables tables = channelHistograms(picture);
        for (LevelTable& table : tables)
            table = channelCurve(method, table, picture.pixelCount());
        changeChannels(picture, tables, BuildToneWeights(strength, highlights, shadows));
        return 1;
    });
}
