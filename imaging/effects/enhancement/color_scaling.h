// Colours made brighter or darker, each pixel by its own factor, in vector code.
#pragma once

#include <array>

#include "imaging/effects/enhancement/aip_image.h"

// What happens to the channels (blue, green, red) before the factor: level * gain + offset.
struct ChannelLines {
    std::array<double, 3> gains = {1, 1, 1}, offsets = {};
};

struct Scaling {
    double factor;
    double luminance; // that remains where a channel overflows; below 0 the channel is cut instead

    static constexpr Scaling black() { return {0, 0}; }
    static constexpr Scaling white() { return {1e6, 1e6}; }
    static constexpr Scaling unchanged() { return {-1, 0}; } // also by the lines
};

// Some pixels of a row at a time, so that all that is known about them stays in the fastest cache.
class ColorScaler {
public:
    static constexpr int most = 128; // pixels

    explicit ColorScaler(const ChannelLines& lines);
    void begin(uint8_t* pixels, int count);
    double luminance(int i) const { return luminances[size_t(i)]; }
    // The factor that gives a pixel its luminance back after the lines; 0 when they left none.
    double restoring(int i) const { return restorers[size_t(i)]; }
    void set(int i, const Scaling& scaling) {
        for (size_t sample = size_t(3 * i), end = sample + 3; sample < end; ++sample)
            factors[sample] = scaling.factor;
        targets[size_t(i)] = scaling.luminance;
        if (scaling.factor < 0) kept[size_t(keptCount++)] = i;
    }
    void finish(); // every pixel has been set

private:
    void repair(int i);

    uint8_t* pixels = nullptr;
    int count = 0;
    const bool plain; // the lines change nothing
    int keptCount = 0;
    std::array<int, most> kept;
    std::array<double, most> luminances, restorers, targets;
    std::array<double, 3 * most> gains, offsets, factors;
    std::array<uint16_t, 3 * most> levels; // 256 where a channel overflows
    std::array<uint8_t, 3 * most> results;
};

// Calls scalingOf(luminance, the factor that restores it after the lines) for each pixel.
template <typename ScalingOf>
void scaleColors(const AipImage& picture, const ChannelLines& lines, ScalingOf scalingOf) {
    const ImageView view = picture.view();
    parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
        ColorScaler scaler(lines);
        const ScalingOf own = scalingOf;
        for (int y = from; y < to; ++y)
            for (int x = 0; x < view.w; x += ColorScaler::most) {
                const int count = std::min(view.w - x, ColorScaler::most);
                scaler.begin(ImageView(view).row(y) + 3 * x, count);
                for (int i = 0; i < count; ++i)
                    scaler.set(i, own(scaler.luminance(i), scaler.restoring(i)));
                scaler.finish();
            }
    });
}
