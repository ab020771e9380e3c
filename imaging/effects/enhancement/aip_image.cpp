#include "imaging/effects/enhancement/aip_image.h"

#include <cmath>
#include <mutex>
#include <vector>

AipImage::AipImage(HIMAGE image)
    : target(image, Rows::fromTop)
    , seen(target.view()) {
    if (target.depth() != 24) throw KxlError::unsupported;
}

LevelTable AipImage::BuildLumaHistogram() const {
    LevelTable histogram{};
    std::mutex mutex;
    parallelRows(seen.h, size_t(seen.w) * 12, [&](int from, int to) {
        // Neighbouring pixels are often equal; with one table, each increment would have to wait for the previous one.
        std::array<std::array<int, 256>, 4> own{};
        std::vector<uint8_t> levels(size_t(seen.w));
        for (int y = from; y < to; ++y) {
            wholeLuminances(seen.row(y), levels.data(), seen.w);
            size_t x = 0;
            for (; x + 4 <= levels.size(); x += 4)
                for (size_t i = 0; i < 4; ++i)
                    ++own[i][levels[x + i]];
            for (; x < levels.size(); ++x)
                ++own[0][levels[x]];
        }
        std::lock_guard guard(mutex);
        for (const auto& part : own)
            for (size_t i = 0; i < part.size(); ++i)
                histogram[i] += part[i];
    });
    return histogram;
}

// Each loop ends one level after the one that it has found.
LevelRange FindClipLevels(const LevelTable& histogram, double pixelCount) {
    const double darkest = std::floor(pixelCount * 0.0001 + 0.5), brightest = std::floor(pixelCount * 0.00005 + 0.5);
    LevelRange range;
    double sum = 0;
    do
        sum += histogram[size_t(range.low++)];
    while (sum < darkest && range.low < 256);
    sum = 0;
    do
        sum += histogram[size_t(range.high--)];
    while (sum < brightest && range.high >= 0);
    return range;
}

void Cumulate(LevelTable& table, double total) {
    double sum = 0;
    for (double& entry : table)
        entry = (sum += entry) / total;
}

namespace {
// Doesn't change the levels if the histogram has only one, or if the range is empty.
LevelTable spread(LevelTable histogram, double pixelCount, LevelRange range) {
    const bool single = std::count(histogram.begin(), histogram.end(), 0.0) >= 255;
    Cumulate(histogram, pixelCount);
    const double base = histogram[size_t(range.low)], span = histogram[size_t(range.high)] - base;
    for (size_t i = 0; i < histogram.size(); ++i)
        histogram[i] = span > 0 && !single ? 255 / span * (histogram[i] - base) : double(i);
    return histogram;
}
} // namespace

LevelTable EqualizeTable(LevelTable histogram, double pixelCount, LevelRange range) {
    LevelTable curve = spread(histogram, pixelCount, range);
    for (double& entry : curve)
        entry = std::clamp(entry, 0.0, 255.0);
    return curve;
}

LevelTable SoftEqualizeTable(LevelTable histogram, double pixelCount, LevelRange range, double width) {
    LevelTable curve = spread(histogram, pixelCount, range);
    for (size_t i = 0; i < curve.size(); ++i) {
        const double level = double(i);
        // Beyond a distance of `width`, the factor would decrease faster than the distance increases, and brighter
        // tones would become darker than others.
        const double wanted = width > 0 ? std::clamp(curve[i], level - width, level + width) : curve[i];
        const double part = width > 0 ? std::exp(-0.5 * std::pow((wanted - level) / width, 2)) : 1;
        curve[i] = toLevel(level * (1 - part) + wanted * part);
    }
    return curve;
}

LevelTable BuildToneWeights(int strength, bool highlights, bool shadows) {
    LevelTable weights;
    for (int i = 0; i < 256; ++i) {
        const bool chosen = highlights == shadows || (i >= 128) == highlights;
        const double fading = highlights && shadows ? 1 : (i - 128) * (i - 128) / 16384.0;
        weights[size_t(i)] = chosen ? strength * 0.01 * fading : 0;
    }
    return weights;
}
