/*
 * Builds a palette in two stages: the weighted colours are cut into boxes whose means give the
 * first entries, then a few rounds of settle() move these entries towards the colours they serve.
 * Presets and the transparent entry keep fixed indexes, so boxes are dropped until the rest fits.
 * Both stages use the same reduced weights. If the presets take up all places, there is neither
 * cutting nor settling.
 */
#include "imaging/effects/colors/best_palette.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "imaging/effects/colors/color_boxes.h"
#include "imaging/effects/colors/nearest_entry.h"
#include "imaging/effects/parallel_rows.h"

namespace {
constexpr int rounds = 4;
constexpr size_t enoughColors = 50000; // enough to find good entries; more only take longer

// Reduces the weight of frequent colours. Dithering can only mix colours between the palette entries, so these have to
// include highlights and shadows, even if they are rare. Pictures also look better without dithering.
std::vector<ColorEntry> weighed(std::vector<ColorEntry> colors) {
    // A count of 1 becomes 16 and a count of 1000 becomes 1009, so a ratio of 1000 shrinks to
    // about 63. The factor 16 keeps small counts apart when the fraction is cut off: 2 becomes 24.
    for (ColorEntry& color : colors)
        color.count = uint32_t(16 * std::pow(color.count, 0.6));
    return colors;
}

// A preset at the transparent index does not count, as the transparent colour takes that entry.
bool isPreset(const PaletteWish& wish, size_t index) {
    return index < wish.presets.size() && int(index) != wish.transparent;
}

// If there is no room for a preset, it replaces the nearest box.
void giveWay(std::vector<ColorBox>& boxes, const RGBQUAD& preset) {
    const int color[] = {preset.rgbBlue, preset.rgbGreen, preset.rgbRed};
    const auto nearest = std::min_element(boxes.begin(), boxes.end(), [&](const ColorBox& a, const ColorBox& b) {
        return colorDistance(color, a.mean) < colorDistance(color, b.mean);
    });
    // The colours of the erased box are not lost, because settle() goes through the full list and
    // gives them to the remaining entries.
    if (nearest != boxes.end()) boxes.erase(nearest);
}

// Moves each entry to the average of the colours that are nearest to it.
void settle(const std::vector<ColorEntry>& colors, const PaletteWish& wish, std::vector<RGBQUAD>& palette) {
    struct Sums {
        uint64_t level[3] = {}, count = 0;
    };
    std::vector<Sums> total(palette.size());
    std::mutex mutex;
    const NearestEntry nearest(palette, wish.transparent);
    parallelRows(int(colors.size()), 100, [&](int from, int to) {
        // Each range adds up its own sums and takes the lock once at the end. The sums are
        // integers, so the order in which ranges finish does not affect the palette.
        std::vector<Sums> own(palette.size());
        for (int i = from; i < to; ++i) {
            const ColorEntry& color = colors[size_t(i)];
            Sums& sums = own[size_t(nearest(color.level))];
            for (int channel = 0; channel < 3; ++channel)
                sums.level[channel] += uint64_t(color.level[channel]) * color.count;
            sums.count += color.count;
        }
        std::lock_guard guard(mutex);
        for (size_t i = 0; i < own.size(); ++i) {
            for (int channel = 0; channel < 3; ++channel)
                total[i].level[channel] += own[i].level[channel];
            total[i].count += own[i].count;
        }
    });
    for (size_t i = 0; i < palette.size(); ++i) {
        const Sums& sums = total[i];
        // An entry that is nearest to no colour keeps its value, which also avoids a division by
        // zero.
        if (isPreset(wish, i) || sums.count == 0) continue;
        const auto mean = [&](int channel) { return BYTE((sums.level[channel] + sums.count / 2) / sums.count); };
        palette[i] = {mean(0), mean(1), mean(2), 0};
    }
}
} // namespace

std::vector<RGBQUAD> bestPalette(const ColorCounts& counts, const PaletteWish& wish) {
    const std::vector<ColorEntry> colors = weighed(counts.all(enoughColors));
    const size_t places = wish.size - (wish.transparent >= 0);
    size_t presets = 0;
    for (size_t i = 0; i < wish.presets.size(); ++i)
        presets += isPreset(wish, i);
    std::vector<ColorBox> boxes;
    if (presets < places) boxes = cutColors(colors, places);
    // With 256 places, 20 presets and 240 boxes, the first 4 presets each remove a box.
    for (size_t i = 0; i < wish.presets.size() && boxes.size() + presets > places; ++i)
        if (isPreset(wish, i)) giveWay(boxes, wish.presets[i]);
    std::stable_sort(boxes.begin(), boxes.end(),
                     [](const ColorBox& a, const ColorBox& b) { return a.total > b.total; });

    std::vector<RGBQUAD> palette;
    auto box = boxes.begin();
    for (size_t i = 0; i < wish.size; ++i) {
        if (int(i) == wish.transparent) {
            palette.push_back(wish.transparentColor);
        } else if (isPreset(wish, i)) {
            palette.push_back(wish.presets[i]);
        } else if (box != boxes.end()) {
            palette.push_back({BYTE(box->mean[0]), BYTE(box->mean[1]), BYTE(box->mean[2]), 0});
            ++box;
        } else if (int(i) > wish.transparent) {
            // Past the transparent entry nothing has to follow, so the palette may be shorter than
            // wish.size.
            break;
        } else {
            // Black entries fill the gap, so that the transparent entry gets its index.
            palette.push_back({});
        }
    }
    for (int i = 0; i < rounds && presets < places; ++i)
        settle(colors, wish, palette);
    return palette;
}
