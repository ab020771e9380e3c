// Multiplies the colours of each pixel by its own factor, in vectorised code.
#pragma once

#include <array>

#include "imaging/effects/enhancement/aip_image.h"
#include "platform/base/vector_loops.h"

// A change of the channels (blue, green, red) before they are multiplied: level * gain + offset, but at least 0.
struct ChannelLines {
    std::array<double, 3> gains = {1, 1, 1}, offsets = {};
};

// A piece of a curve over the luminance, linear from one level to the next.
struct LevelLine {
    double base, slope; // base + slope * luminance
};
using LevelLines = std::array<LevelLine, 256>;

struct Scaling {
    double factor;
    // The luminance that a pixel keeps if a channel overflows; negative: the channel is limited to 255 instead.
    double luminance;

    static constexpr Scaling black() { return {0, 0}; }
    static constexpr Scaling white() { return {1e6, 1e6}; }
    static constexpr Scaling unchanged() { return {-1, 0}; } // skips ChannelLines, too
};

template <typename ScalingOf>
VECTOR_LOOP void factorsOf(const double* __restrict luminances, const double* __restrict restorers,
                           const double* __restrict entries, double* __restrict factors, const ScalingOf& scalingOf) {
    const ScalingOf own = scalingOf;
    for (int i = 0; i < blockSize; ++i)
        factors[i] = own(luminances[i], restorers[i], entries[i]).factor;
}

// Processes a row in blocks of pixels, so that all intermediate values stay in the first-level cache.
class ColorScaler {
public:
    static constexpr int most = blockSize;

    explicit ColorScaler(const ChannelLines& lines);
    void begin(uint8_t* pixels, int count);
    double luminance(int i) const { return luminances[size_t(i)]; }
    // The factor that restores the luminance that a pixel had before ChannelLines; 0 if these made it black.
    double restoring(int i) const { return restorers[size_t(i)]; }
    // Stores the table's value for the nearest level of each pixel in entry(), outside of decide(): lookups would
    // prevent vectorised code there.
    void lookUp(const LevelTable& table);
    void lookUp(const LevelLines& curve); // the same, interpolated at the exact luminance
    double entry(int i) const { return entries[size_t(i)]; }
    // Computes the factors of all pixels. scalingOf() must have no side effects, since it is called for the whole block
    // even if the row ends before.
    template <typename ScalingOf>
    void decide(const ScalingOf& scalingOf) {
        factorsOf(luminances.data(), restorers.data(), entries.data(), factors.data(), scalingOf);
    }
    bool finish(); // stores the pixels; returns whether a channel may have overflowed
    bool overflows(int i) const {
        return factors[size_t(i)] >= 0 &&
               std::max({results[0][size_t(i)], results[1][size_t(i)], results[2][size_t(i)]}) == 255;
    }
    void repair(int i, double luminance);

private:
    using Channels = std::array<std::array<uint8_t, most>, 3>;

    uint8_t* pixels = nullptr;
    int count = 0;
    const ChannelLines lines;
    const bool plain; // whether ChannelLines changes nothing
    alignas(registerSize) Channels bytes{}, results;
    alignas(registerSize) std::array<std::array<double, most>, 3> samples;
    alignas(registerSize) std::array<double, most> luminances, restorers, entries{}, factors;
    alignas(registerSize) std::array<int, most> levels;
};

// Calls scalingOf() for each pixel with its luminance, the factor that restores this luminance after `lines`, and the
// table's entry for it.
template <typename ScalingOf, typename Table = LevelTable>
void scaleColors(const AipImage& picture, const ChannelLines& lines, ScalingOf scalingOf,
                 const Table* table = nullptr) {
    const ImageView view = picture.view();
    parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
        ColorScaler scaler(lines);
        const ScalingOf own = scalingOf;
        for (int y = from; y < to; ++y)
            for (int x = 0; x < view.w; x += ColorScaler::most) {
                const int count = std::min(view.w - x, ColorScaler::most);
                scaler.begin(ImageView(view).row(y) + 3 * x, count);
                if (table) scaler.lookUp(*table);
                scaler.decide(own);
                if (!scaler.finish()) continue;
                for (int i = 0; i < count; ++i)
                    if (scaler.overflows(i))
                        scaler.repair(i, own(scaler.luminance(i), scaler.restoring(i), scaler.entry(i)).luminance);
            }
    });
}
