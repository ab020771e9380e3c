/*
 * Removes a colour cast by replacing each channel with a weighted sum of all three. correctionOf()
 * inverts the colour of the cast to a gain for each channel and decides by the kind of cast how
 * much of these gains to apply and how far to reduce the saturation. The resulting Correction is
 * expanded to a matrix, which CorrectColors() blends with the identity according to the strength.
 * The matrix is complete before the rows are processed in parallel, so the threads only read it.
 * mixRow() splits the pixels into blocks of separate channels for the vectorised loop and joins
 * them again.
 */
#include <cmath>

#include "imaging/effects/enhancement/analysis.h"
#include "platform/base/vector_loops.h"

namespace {
using Triple = std::array<double, 3>; // blue, green, red
// They add up to 1, so a grey stays the same at any saturation if the gains are 1.
constexpr Triple greyShares = {0.082, 0.6094, 0.3086};

// How much each old channel contributes to each new one: [from][to].
using Mixing = std::array<Triple, 3>;

// Mixes the channels towards grey, unless saturation is 1.
struct Correction {
    double saturation;
    Triple own; // the weight of each channel in its new value

    Mixing mixing() const {
        Mixing result;
        for (size_t from = 0; from < 3; ++from) {
            // own already includes the channel's share of grey, so the diagonal replaces the share
            // instead of adding to it. At saturation 0.8, green adds 0.2 * 0.6094 = 0.122 of its
            // value to blue and to red.
            result[from].fill(share(from));
            result[from][from] = own[from];
        }
        return result;
    }
    double share(size_t channel) const { return (1 - saturation) * greyShares[channel]; }
};

// A gain of 3 with a part of 0.5 becomes 2; a part of 0 always gives 1, which is no change.
double towardsOne(double value, double part) { return 1 + part * (value - 1); }

// Applies a part of each gain, given for each channel.
Correction partly(double saturation, const Triple& gains, const Triple& parts) {
    Correction correction{saturation, {}};
    for (size_t i = 0; i < 3; ++i)
        correction.own[i] = (saturation + correction.share(i)) * towardsOne(gains[i], parts[i]);
    return correction;
}

// For a slight cast. Gains near 1 have little effect.
Correction pale(const Triple& gains, double least) {
    const auto [smallest, largest] = std::minmax({gains[0], gains[1], gains[2]});
    double middle = gains[2];
    for (const double gain : gains)
        if (gain > smallest && gain < largest) middle = gain;
    double nearest = std::min({std::abs(gains[0] - 1), std::abs(gains[1] - 1), std::abs(gains[2] - 1)});
    // Weakens the shift below without a jump at the limit: 0.05 would stay 0.05, 0.04 becomes
    // 0.032 and 0.01 becomes 0.002.
    if (nearest > 0 && nearest < 0.05 && gains[1] > 1 && gains[2] < 1 && gains[0] < 1) nearest *= 20 * nearest;
    Triple nearer;
    double spread = 0;
    for (size_t i = 0; i < 3; ++i) {
        // Moves the gains towards 1 by the distance of the nearest one, so none crosses 1. Unless
        // the distance was reduced above, the nearest gain becomes exactly 1.
        nearer[i] = gains[i] > 1 ? gains[i] - nearest : gains[i] + nearest;
        spread += std::abs(nearer[i] - middle);
    }
    // The more the gains differ, the less is applied: a spread of 0.4 with `least` at most 0.5
    // gives 0.6 * 0.5 = 0.3. From a spread of 1 on, the part is 0 and the gains have no effect.
    const double part = std::min((1 - std::clamp(spread, 0.1, 1.0)) * std::max(least, 0.5), 1.0);
    Correction correction{std::max(part, 0.95), {}};
    for (size_t i = 0; i < 3; ++i) {
        const double gain = towardsOne(nearer[i], part);
        correction.own[i] = (std::min(gain, 1.0) + correction.share(i)) * gain;
    }
    return correction;
}

// For light of a single colour. Each channel with the smallest gain reduces the others in turn, using their current
// values.
Correction glowing(Triple gains) {
    for (double& gain : gains)
        gain = std::min(gain, 8.0);
    const auto [smallest, largest] = std::minmax({gains[0], gains[1], gains[2]});
    const double least = smallest, part = std::clamp((least + 1 / largest) / 2, 0.2, 1.0);
    for (const size_t channel : {0, 2, 1}) {
        // `least` is a copy from before the loop, so the exact comparison works, but a gain that
        // an earlier turn has moved may no longer match. The order of the channels therefore
        // matters if two gains are equal.
        if (gains[channel] != least) continue;
        for (size_t i = 0; i < 3; ++i)
            gains[i] = towardsOne(gains[i], i == channel ? part : 0.8 * part);
    }
    Correction correction{std::max(part, 0.5), {}};
    for (size_t i = 0; i < 3; ++i) {
        // Only about a third of the remaining gain is applied: 3 becomes 1.7.
        const double gain = towardsOne(gains[i], 0.35);
        correction.own[i] = (std::min(gain, (correction.saturation + 1) / 2) + correction.share(i)) * gain;
    }
    return correction;
}

Correction correctionOf(const Analysis& analysis) {
    Triple gains;
    for (size_t i = 0; i < 3; ++i)
        gains[i] = 1 / analysis.castColor[i];
    if (analysis.cast == Cast::glowing) return glowing(gains);
    // A channel of 0.01 would be multiplied by 100; the limit keeps noise in a nearly empty
    // channel from dominating.
    for (double& gain : gains)
        gain = std::min(gain, 8.0);
    const double least = std::min({gains[0], gains[1], gains[2]}), light = luminanceOf(gains[0], gains[1], gains[2]);
    switch (analysis.cast) {
    case Cast::green: {
        // With a smallest gain of 0.8 and a luminance of 0.9, the part is 0.8 - 0.3 = 0.5. It sets
        // the saturation, while just 5 % of each gain is used.
        const double part = std::clamp(least - light / 3, 0.4, 1.0);
        return partly(part, gains, {0.05, 0.05, 0.05});
    }
    case Cast::warm: {
        const double part = std::clamp(least - light, 0.7, 1.0), saturation = std::max(part, 0.8);
        return partly(saturation, gains, {0.65 * part, 0.85 * part, part});
    }
    case Cast::strong: {
        const double part = std::clamp(least - light, 0.5, 1.0), saturation = std::max(part, 0.8);
        return partly(saturation, gains, {0.2 * part, 0.1 * part, 0.5 * part});
    }
    // Only slight casts get here, because CorrectColors() returns early if there is none.
    default: return pale(gains, least - light);
    }
}

using Channels = std::array<std::array<uint8_t, blockSize>, 3>;

VECTOR_LOOP void mix(const uint8_t* __restrict blues, const uint8_t* __restrict greens, const uint8_t* __restrict reds,
                     double blue, double green, double red, int* __restrict levels) {
    for (int i = 0; i < blockSize; ++i) {
        double value = blues[i] * blue + greens[i] * green + reds[i] * red;
        // Limits the value to 0 to 255 before the conversion, since a double outside the range of
        // int has no defined result.
        value = value > 0 ? value + 0.5 : 0;
        levels[i] = int(value < 255 ? value : 255);
    }
}

void mixRow(uint8_t* pixels, int width, const Mixing& mixing) {
    // `from` starts with zeros because mix() reads whole blocks, even if the row fills only a part
    // of one. `to` is separate, since each new channel needs all three old ones.
    alignas(registerSize) Channels from{}, to;
    alignas(registerSize) std::array<int, blockSize> levels;
    for (int x = 0; x < width; x += blockSize) {
        const int count = std::min(width - x, blockSize);
        splitChannels(pixels + 3 * x, from[0].data(), from[1].data(), from[2].data(), count);
        for (size_t i = 0; i < 3; ++i) {
            mix(from[0].data(), from[1].data(), from[2].data(), mixing[0][i], mixing[1][i], mixing[2][i],
                levels.data());
            narrowLevels(levels.data(), to[i].data(), blockSize);
        }
        joinChannels(to[0].data(), to[1].data(), to[2].data(), pixels + 3 * x, count);
    }
}
} // namespace

void CorrectColors(const AipImage& picture, const Analysis& analysis, int strength) {
    if (analysis.cast == Cast::none || strength == 0) return;
    Mixing mixing = correctionOf(analysis).mixing();
    const double part = strength / 100.0;
    // At a strength of 50, a diagonal weight of 0.9 becomes 0.95 and another weight of 0.12
    // becomes 0.06. Strengths above 100 go beyond the full correction.
    for (size_t from = 0; from < 3; ++from)
        for (size_t to = 0; to < 3; ++to)
            mixing[from][to] = part * mixing[from][to] + (from == to ? 1 - part : 0);
    const ImageView view = picture.view();
    parallelRows(view.h, size_t(view.w) * 12, [&](int first, int end) {
        for (int y = first; y < end; ++y)
            mixRow(ImageView(view).row(y), view.w, mixing);
    });
}
