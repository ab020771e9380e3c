// Corrects the exposure by curves that change the levels. Most of them are computed from the picture's histogram.
#include <cmath>
#include <vector>

#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/analysis.h"
#include "imaging/effects/enhancement/color_scaling.h"

namespace {
enum Method { equalized = 1, squareRoot = 3, square = 4, stretched = 5, automatic = 6, logarithm = 7 };
// Width given to SoftEqualizeTable for every method except `equalized`, which passes 0.
constexpr double softness = 80;

// Raises the middle levels: 64 becomes 128. Level 255 becomes about 255.5, so the result has to be
// limited before it is stored.
double rooted(int level) { return 16 * std::sqrt(level); }
// Lowers the middle levels: 128 becomes 64. Level 255 becomes about 254, so white gets slightly
// darker.
double squared(int level) { return level * level / 256.0; }

// The histogram must stay declared before the range: members are initialised in the order of their
// declaration, and the range is computed from the histogram.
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

// Stores the integer part of each luminance, or -1 if it doesn't exceed `dark`.
VECTOR_LOOP void findLevels(const uint8_t* __restrict pixels, int* __restrict levels, int count, double dark) {
    for (int x = 0; x < count; ++x) {
        const double luminance = luminanceOf(pixels + 3 * x);
        // A luminance of 0.4 above a threshold of 0 is stored as 0 and still gets changed. Only -1
        // marks a pixel to keep.
        levels[x] = int(luminance > dark ? luminance : -1);
    }
}

// Selects by masks instead of a branch, so that the loop can be vectorised. Shifting -1 right by 8
// leaves all bits set, while 0 to 255 become 0. `changed` must not overlap `pixels`, as __restrict
// promises.
VECTOR_LOOP void takeLight(const int* __restrict levels, const uint8_t* __restrict changed, uint8_t* __restrict pixels,
                           int count) {
    for (int x = 0; x < count; ++x, changed += 3, pixels += 3) {
        const auto kept = uint8_t(levels[x] >> 8); // 0xFF for pixels that stay unchanged, otherwise 0
        for (int i = 0; i < 3; ++i)
            pixels[i] = uint8_t((pixels[i] & kept) | (changed[i] & ~kept));
    }
}

// Changes all pixels and then restores the dark ones, which is faster than testing each pixel first.
void applyAbove(double dark, const AipImage& picture, const Tables& tables) {
    const ImageView view = picture.view();
    parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
        // The buffers belong to one call of the lambda, so ranges of rows that run in parallel
        // don't share them.
        std::vector<uint8_t> changed(size_t(view.w) * 3);
        std::vector<int> levels(size_t(view.w));
        for (int y = from; y < to; ++y) {
            // This call and the next one read the original row, so takeLight, which overwrites it,
            // has to come last.
            findLevels(view.row(y), levels.data(), view.w, dark);
            applyTables(view.row(y), changed.data(), view.w, tables);
            takeLight(levels.data(), changed.data(), ImageView(view).row(y), view.w);
        }
    });
}

// Stretches the range between black and white point. All channels use the same curve.
void stretch(const AipImage& picture, const Levels& levels, const LevelTable& weights) {
    const LevelTable soft = levels.equalized(softness);
    // The caller has already turned away ranges that are too narrow. With black at 50 and white at
    // 200 the slope is 1.7, so level 125 becomes 127.5.
    const double slope = 255.0 / (levels.range.high - levels.range.low);
    std::array<uint8_t, 256> curve{};
    for (int i = 1; i < 256; ++i) {
        // The weight only blends in the bent curve. A level of weight 0 still follows the straight
        // line, so it is stretched too.
        const double straight = slope * (i - levels.range.low), weight = weights[size_t(i)];
        // Levels below the black point keep the 0 from the initialisation, whatever their weight.
        // This also spares the square root a negative argument.
        if (straight < 0) continue;
        // The first two terms are the mean of `rooted` and the straight line: 64 gives 64 + 32 =
        // 96. The outer division averages this with the softly equalised level, so 96 and 110 give
        // 103.
        const double bent = (8 * std::sqrt(straight) + straight / 2 + soft[size_t(i)]) / 2;
        curve[size_t(i)] = toLevel(weight * bent + (1 - weight) * straight);
    }
    // Here the rounded luminance must exceed the threshold.
    applyAbove(std::nextafter(std::floor(picture.darkThreshold) + 0.5, 0), picture, {curve, curve, curve});
}

// Returns unrounded levels. Entry 0 stays 0 because the loop starts at 1, which also avoids the
// logarithm of 0. A method without a line of its own below gets the softly equalised curve.
LevelTable curveOf(int method, const Levels& levels, const LevelTable& weights) {
    LevelTable curve{};
    const LevelTable even = levels.equalized(method == equalized ? 0 : softness);
    for (int i = 1; i < 256; ++i) {
        // The logarithm is so steep in the shadows that only a quarter of the weight is used. It
        // lifts level 16 to about 128, and with a weight of 1 the result is 0.75 * 16 + 0.25 * 128
        // = 44.
        const double own = weights[size_t(i)], weight = method == logarithm ? own / 4 : own;
        double wanted = even[size_t(i)];
        if (method == squareRoot) wanted = rooted(i);
        if (method == square) wanted = squared(i);
        if (method == logarithm) wanted = 255 * std::log(i) / std::log(255);
        curve[size_t(i)] = std::clamp((1 - weight) * i + weight * wanted, 0.0, 255.0);
    }
    return curve;
}

// A range that is too narrow leaves the picture as it is, and the caller still reports 1.
// `stretched` works with byte tables, the other methods scale each colour by a gain that depends
// on its luminance.
void expose(const AipImage& picture, int method, const LevelTable& weights) {
    const Levels levels(picture);
    if (isTooNarrow(levels.range)) return;
    if (method == stretched) return stretch(picture, levels, weights);
    const LevelTable curve = curveOf(method, levels, weights);
    LevelTable gains;
    // Turns the curve into factors: if level 64 should become 128, its gain is 2. Level 0 is
    // excluded first, since it can't be a divisor.
    for (size_t i = 0; i < 256; ++i)
        gains[i] = i == 0 || double(i) <= picture.darkThreshold ? Scaling::unchanged().factor : curve[i] / double(i);
    scaleColors(
        picture, {},
        [&](double luminance, double, double gain) -> Scaling {
            // The gain is paired with the luminance it should lead to, read at the nearest level:
            // 127.6 uses entry 128.
            return {gain, curve[size_t(int(luminance + 0.5))]};
        },
        &gains);
}

using ChannelTables = std::array<LevelTable, 3>; // blue, green, red

ChannelTables channelHistograms(const AipImage& picture) {
    std::array<std::array<int, 256>, 3> counts{};
    // The counting is done in integers. The result is copied afterwards because the curve
    // functions expect a LevelTable.
    countLevels(picture.view(), {counts[0], counts[1], counts[2]});
    ChannelTables histograms;
    for (size_t i = 0; i < 3; ++i)
        std::copy(counts[i].begin(), counts[i].end(), histograms[i].begin());
    return histograms;
}

// Applies a part of each channel's curve, given by the weight.
Tables partlyApplied(const ChannelTables& curves, double weight) {
    Tables tables;
    // With a weight of 0.25, a curve that turns 100 into 200 gives 125.
    for (size_t channel = 0; channel < 3; ++channel)
        for (size_t i = 0; i < 256; ++i)
            tables[channel][i] = toLevel(weight * curves[channel][i] + (1 - weight) * double(i));
    return tables;
}

// Uses different tables for each luminance. If a result is 255, a channel may have overflowed, so that pixel is
// computed exactly.
void changeByLevel(const AipImage& picture, const ChannelTables& curves, const LevelTable& weights) {
    std::vector<Tables> byLevel;
    // Levels without a positive weight get an empty entry, so that the index still equals the
    // luminance. The loop over the pixels skips them and never reads these tables.
    for (const double weight : weights)
        byLevel.push_back(weight > 0 ? partlyApplied(curves, weight) : Tables());
    // `all` points into byLevel, which therefore must not grow or be destroyed while the lambda is
    // in use.
    const auto change = [&curves, &weights, all = byLevel.data()](uint8_t* pixel, size_t level) {
        const auto found = [&](size_t i) { return all[level][i][pixel[i]]; };
        const std::array color{found(0), found(1), found(2)};
        if (std::ranges::max(color) < 255) return void(std::ranges::copy(color, pixel));
        // Repeats the calculation of partlyApplied without rounding or limiting. With a weight of
        // 1.5, a curve that turns 200 into 240 gives 360 - 100 = 260, where the table can only
        // hold 255.
        const auto mixed = [&](size_t i) {
            return weights[level] * curves[i][pixel[i]] + (1 - weights[level]) * pixel[i];
        };
        storeColor(luminanceOf(pixel), mixed(0), mixed(1), mixed(2), pixel);
    };
    const ImageView view = picture.view();
    parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
        const auto own = change; // a local copy can't be changed by the stored bytes, so it stays in registers
        std::vector<int> levels(size_t(view.w));
        for (int y = from; y < to; ++y) {
            uint8_t* pixel = ImageView(view).row(y);
            // The levels of the whole row are taken before its first pixel changes.
            findLevels(pixel, levels.data(), view.w, picture.darkThreshold);
            for (const int level : levels) {
                // The sign has to be tested first, since -1 would become a huge index.
                if (level >= 0 && weights[size_t(level)] > 0) own(pixel, size_t(level));
                pixel += 3;
            }
        }
    });
}

void changeChannels(const AipImage& picture, const ChannelTables& curves, const LevelTable& weights) {
    const double weight = weights[0], dark = picture.darkThreshold;
    const bool isEven = std::ranges::count(weights, weight) == std::ssize(weights);
    // Weights outside 0 to 1 can push a channel beyond the valid levels even if they are all
    // equal, so they need the exact calculation for single pixels.
    if (!isEven || weight < 0 || weight > 1) return changeByLevel(picture, curves, weights);
    // If all levels have the same weight, each channel can be changed on its own.
    const Tables tables = partlyApplied(curves, weight);
    // Without a positive threshold the tables go straight to the picture, which saves the row
    // buffers and the restoring in applyAbove.
    if (dark <= 0) return applyTables(picture.view(), tables);
    applyAbove(dark, picture, tables);
}

// Builds the curve from the histogram of one channel, over the default range. Methods that aren't
// handled in the loop, such as `automatic` and `logarithm`, keep the softly equalised curve.
LevelTable channelCurve(int method, const LevelTable& histogram, double pixelCount) {
    LevelTable curve = SoftEqualizeTable(histogram, pixelCount, {}, method == equalized ? 0 : softness);
    for (int i = 0; i < 256; ++i) {
        double& entry = curve[size_t(i)];
        if (method == squareRoot) entry = rooted(i);
        if (method == square) entry = squared(i);
        // Here `stretched` means the average of two curves: level 64 with an equalised value of
        // 100 becomes (128 + 100) / 2 = 114.
        if (method == stretched) entry = (rooted(i) + entry) / 2;
    }
    // Equalisation may lift level 0, so it is reset to keep black.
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
        LevelLines curve;
        for (size_t i = 0; i < 256; ++i) {
            // The last level has no successor, so its rise is 0. Negative weights count as 0.
            const double weight = std::max(weights[i], 0.0), rise = even[std::min<size_t>(i + 1, 255)] - even[i];
            // Offset and slope of a line through this level and the next, mixed with the unchanged
            // luminance. If 100 becomes 120 and 101 becomes 123, a weight of 1 gives -180 and 3,
            // so a luminance of 100.5 becomes 121.5 without a jump between levels.
            curve[i] = {weight * (even[i] - rise * double(i)), weight * rise + 1 - weight};
        }
        scaleColors(
            picture, {},
            [](double luminance, double, double wanted) -> Scaling {
                // A negative result counts as black, and black pixels are divided by 1 instead of
                // 0.
                return {(wanted > 0 ? wanted : 0) / (luminance > 0 ? luminance : 1), -1};
            },
            &curve);
        return 1;
    });
}

int KblAIPEqualizeHistogramRGB(HIMAGE image, int strength) {
    return enhanced(image, [&](AipImage& picture) {
        picture.SetDarkThreshold(0);
        // The tables first hold the histograms and are then replaced by the curves computed from
        // them.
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
        // The threshold has to be set first, because the gains in `expose` depend on it.
        picture.SetDarkThreshold(threshold);
        if (method != automatic) {
            expose(picture, method, BuildToneWeights(strength, highlights, shadows));
        } else if (isAnalyzable(picture)) {
            // A picture that can't be analysed stays unchanged, but the result is still 1.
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
        // Each channel gets a curve from its own histogram, so the balance between the colours can
        // shift. Unlike `expose`, this path has no test for a narrow range.
        ChannelTables tables = channelHistograms(picture);
        for (LevelTable& table : tables)
            table = channelCurve(method, table, picture.pixelCount());
        changeChannels(picture, tables, BuildToneWeights(strength, highlights, shadows));
        return 1;
    });
}
