// Colours made brighter or darker, each pixel by its own factor, in vector code.
#pragma once

#include <array>

#include "imaging/effects/enhancement/aip_image.h"
#include "platform/base/vector_loops.h"

// What happens to the channels (blue, green, red) before the factor: level * gain + offset, but never below 0.
struct ChannelLines {
    std::array<double, 3> gains = {1, 1, 1}, offsets = {};
};

// A curve over the luminance that is straight from each level to the next.
struct LevelLine {
    double base, slope; // base + slope * luminance
};
using LevelLines = std::array<LevelLine, 256>;

struct Scaling {
    double factor;
    double luminance; // that remains where a channel overflows; below 0 the channel is cut instead

    static constexpr Scaling black() { return {0, 0}; }
    static constexpr Scaling white() { return {1e6, 1e6}; }
    static constexpr Scaling unchanged() { return {-1, 0}; } // also by the lines
};

template <typename ScalingOf>
VECTOR_LOOP void factorsOf(const double* __restrict luminances, const double* __restrict restorers,
                           const double* __restrict entries, double* __restrict factors, const ScalingOf& scalingOf) {
    const ScalingOf own = scalingOf;
    for (int i = 0; i < blockSize; ++i)
        factors[i] = own(luminances[i], restorers[i], entries[i]).factor;
}

// Some pixels of a row at a time, so that all that is known about them stays in the fastest cache.
class ColorScaler {
public:
    static constexpr int most = blockSize;

    explicit ColorScaler(const ChannelLines& lines);
    void begin(uint8_t* pixels, int count);
    double luminance(int i) const { return luminances[size_t(i)]; }
    // The factor that gives a pixel its luminance back after the lines; 0 when they left none.
    double restoring(int i) const { return restorers[size_t(i)]; }
    // What a table holds for the nearest level of each pixel: vector code is faster when it needn't look it up.
    void lookUp(const LevelTable& table);
    void lookUp(const LevelLines& curve); // the same for the very luminance
    double entry(int i) const { return entries[size_t(i)]; }
    // Sets all factors; calls nothing for its side effects, as there are more pixels than those of the row.
    template <typename ScalingOf>
    void decide(const ScalingOf& scalingOf) {
        factorsOf(luminances.data(), restorers.data(), entries.data(), factors.data(), scalingOf);
    }
    bool finish(); // whether a channel may have overflowed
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
    const bool plain; // the lines change nothing
    alignas(registerSize) Channels bytes{}, results;
    alignas(registerSize) std::array<std::array<double, most>, 3> samples;
    alignas(registerSize) std::array<double, most> luminances, restorers, entries{}, factors;
    alignas(registerSize) std::array<int, most> levels;
};

// Calls scalingOf(luminance, the factor that restores it after the lines, the table's entry for the luminance) for each
// pixel.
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
