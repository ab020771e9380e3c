/*
 * Finds out how a photograph's brightness is distributed and whether it has a colour cast.
 * Analyze() counts luminances and chromaticities, in the picture itself or in a reduced copy if it
 * is large. The luminance counts become a cumulative histogram, which yields the levels in use,
 * the median and two scores whose signs select the tone. The medians of the chromaticities,
 * converted back to blue, green and red at luminance 1, are classified as a kind of cast.
 * measureColors() accumulates the counts of x and y in place, so they are no longer counts
 * afterwards.
 */
#include "imaging/effects/enhancement/analysis.h"

#include <cmath>

#include "imaging/effects/resample.h"

namespace {
using Color = std::array<double, 3>; // blue, green, red

struct Chromaticity {
    double x = 0, y = 0;
};

// Converts blue, green and red to CIE XYZ.
struct Xyz {
    double x, y, z;
};
Xyz RgbToXyz(const uint8_t* pixel) {
    const double b = pixel[0], g = pixel[1], r = pixel[2];
    return {0.412453 * r + 0.35758 * g + 0.180423 * b, 0.212671 * r + 0.71516 * g + 0.072169 * b,
            0.019334 * r + 0.119193 * g + 0.950227 * b};
}

Color XyzToRgb(const Xyz& color) {
    return {double(0.0679f) * color.x - double(0.229f) * color.y + double(1.0698f) * color.z,
            double(-0.969f) * color.x + double(1.8755f) * color.y + double(0.0415f) * color.z,
            double(3.0651f) * color.x - double(1.3942f) * color.y - double(0.4761f) * color.z};
}

// Returns the last level in use at which a cumulative histogram is below `middle`; 0 if there is none.
int FindLevelBelow(const LevelTable& cumulative, double middle) {
    int found = 0;
    for (int i = 1; i < 256 && cumulative[size_t(i)] < middle; ++i)
        if (cumulative[size_t(i)] != cumulative[size_t(i - 1)]) found = i;
    return found;
}

struct Counts {
    LevelTable luminance{}, x{}, y{};
    double pixels = 0, colored = 0;

    explicit Counts(const ImageView& picture)
        : pixels(double(picture.w) * picture.h) {
        for (int row = 0; row < picture.h; ++row) {
            const uint8_t* pixel = picture.row(row);
            for (int i = 0; i < picture.w; ++i, pixel += picture.stepX)
                add(RgbToXyz(pixel));
        }
    }

private:
    void add(const Xyz& color) {
        // The weights of Y add up to 1, so white gives level 255 and the index stays inside the
        // table.
        ++luminance[size_t(color.y + 0.5)];
        if (color.y < 12) return; // too dark to detect its colour
        const double sum = color.x + color.y + color.z;
        ++x[size_t(255 * color.x / sum + 0.5)];
        ++y[size_t(255 * color.y / sum + 0.5)];
        ++colored;
    }
};

// For large pictures, uses a reduced copy.
Counts countsOf(const ImageView& picture) {
    if (picture.w <= 640 && picture.h <= 480) return Counts(picture);
    // A picture of 3000 x 2000 gets the scale 320 / 3000 and is counted as 320 x 213. The lower
    // limit of 1 keeps a side of a very long, narrow picture from vanishing.
    const double scale = std::min(320.0 / picture.w, 240.0 / picture.h);
    const auto side = [&](int length, int most) { return std::clamp(int(length * scale + 0.5), 1, most); };
    const Pixels small = newPixels(side(picture.w, 320), side(picture.h, 240), 24);
    resample(picture, viewOf(*small), Sampling::linear);
    return Counts(viewOf(*small));
}

// How much the levels in a range with half of the pixels are below an even distribution.
double score(const LevelTable& cumulative, int from, int to, double base) {
    // The even distribution rises by about a half between the two levels, starting at `base`. A
    // positive sum means that the pixels of this half are rather at its upper end. `to` must be
    // above `from`, which measureTones() ensures.
    const double slope = 128.0 / (to - from);
    double sum = 0;
    for (int i = from; i < to; ++i)
        sum += slope * (i - from) / 255 + base - cumulative[size_t(i)];
    return slope * sum;
}

void measureTones(Analysis& analysis) {
    const LevelTable& cumulative = analysis.cumulative;
    int &low = analysis.low, &high = analysis.high;
    for (low = 0; cumulative[size_t(low)] < 0.0001;)
        ++low;
    for (high = 255; high > 0 && cumulative[size_t(high)] > 1 - 0.00005;)
        --high;
    analysis.median = std::max(FindLevelBelow(cumulative, 0.5), 1);
    if (high <= low) return; // a single tone has no distribution
    // If the median is the lowest level, the lower half gets one level, so that it isn't empty. If
    // more than half of the pixels have the lowest level, the median can be below it; the shadows
    // then score 0.
    int middle = analysis.median == low ? low + 1 : analysis.median;
    analysis.shadowScore = middle > low ? score(cumulative, low, middle, 0) : 0;
    middle = std::min(middle, high - 1);
    analysis.highlightScore = score(cumulative, middle, high, 0.5);
    // Opposite signs distinguish the mixed cases: both halves crowd towards the middle if flat and
    // away from it if harsh.
    if (analysis.shadowScore >= 0)
        analysis.tone = analysis.highlightScore >= 0 ? Tone::bright : Tone::flat;
    else
        analysis.tone = analysis.highlightScore >= 0 ? Tone::harsh : Tone::dark;
}

Cast castOf(const Color& color) {
    const auto [blue, green, red] = color;
    const auto [least, most] = std::minmax({blue, green, red});
    // Red stays the middle if two channels are equal, since none is strictly between the others
    // then.
    double middle = red;
    for (const double channel : color)
        if (channel > least && channel < most) middle = channel;
    Cast cast = Cast::none;
    // Blue 0.5 and red 1.2 have the ratio 2.4 and are warm; blue 0.1 and red 1.5 have 15 and are
    // strong.
    if (red > 1 && green > blue && blue < 1) cast = red / blue > 8 ? Cast::strong : Cast::warm;
    if (red < 1 && green > 1 && blue < 1 && most - least > 0.25) cast = Cast::green;
    if (cast == Cast::none && most / middle > 2 && most > 2) cast = Cast::glowing;
    if (cast == Cast::none && most - least < 1) cast = Cast::pale;
    return cast;
}

void measureColors(Analysis& analysis, Counts& counts) {
    if (counts.colored <= 100) return;
    Cumulate(counts.x, counts.colored);
    Cumulate(counts.y, counts.colored);
    const Chromaticity middle{FindLevelBelow(counts.x, 0.5) / 255.0, FindLevelBelow(counts.y, 0.5) / 255.0};
    if (middle.x == 0 || middle.y == 0) return; // a picture with a single colour has no colour cast
    // From x, y and a luminance of 1 back to XYZ: x = 0.4 and y = 0.4 give 1, 1 and 0.5.
    analysis.castColor = XyzToRgb({middle.x / middle.y, 1, (1 - middle.x - middle.y) / middle.y});
    // Colours outside of the RGB range have negative channels. castOf() divides by channels and
    // correctionOf() inverts them, so they must be positive.
    for (double& channel : analysis.castColor)
        if (channel < 0) channel = 0.01;
    analysis.cast = castOf(analysis.castColor);
}
} // namespace

Analysis Analyze(const AipImage& picture) {
    if (!isAnalyzable(picture)) throw KxlError::badArgument;
    Counts counts = countsOf(picture.view());
    Analysis analysis;
    analysis.cumulative = counts.luminance;
    Cumulate(analysis.cumulative, counts.pixels);
    measureTones(analysis);
    measureColors(analysis, counts);
    return analysis;
}
