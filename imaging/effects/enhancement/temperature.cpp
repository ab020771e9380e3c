/*
 * Changes the colour temperature of a picture by scaling its channels with constant gains, which
 * are derived from the white points of the two temperatures.
 */
#include <cmath>

#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/black_body.h"
#include "imaging/effects/enhancement/color_scaling.h"

namespace {
bool isTemperature(int kelvin) { return kelvin >= 2500 && kelvin <= 9300; }

// The ratio of the white points of two temperatures as gains for the channels. The largest one is 1.
Primaries gainsOf(int fromKelvin, int toKelvin, double strength) {
    // Without a source temperature, the ratio is simply the white point of the target.
    const Primaries from = fromKelvin ? SolvePrimaries(BlackBodyXyz(fromKelvin)) : Primaries{1, 1, 1};
    const Primaries to = SolvePrimaries(BlackBodyXyz(toKelvin));
    const Primaries ratio{to.red / from.red, to.green / from.green, to.blue / from.blue};
    // The lower limit prevents a division by 0.
    const double most = std::max({1e-10, ratio.red, ratio.green, ratio.blue});
    // The exponent softens the correction: a relative ratio of 0.5 gives a gain of 0.574 at full
    // strength and 0.787 at half strength. A strength of 0 gives 1 for all channels.
    const auto gain = [&](double value) { return strength * std::pow(value / most, 0.8) + 1 - strength; };
    return {gain(ratio.red), gain(ratio.green), gain(ratio.blue)};
}
} // namespace

int KblAIPConvertTemperature(HIMAGE image, int fromKelvin, int toKelvin, int strength) {
    // Only the source may be 0, which stands for no given temperature.
    if (!isTemperature(toKelvin) || (fromKelvin != 0 && !isTemperature(fromKelvin))) return 0;
    return enhanced(image, [&](const AipImage& picture) {
        const Primaries gains = gainsOf(fromKelvin, toKelvin, std::clamp(strength, 0, 100) / 100.0);
        scaleColors(picture, {{gains.blue, gains.green, gains.red}},
                    [](double luminance, double restoring, double) -> Scaling {
                        return {restoring, luminance};
                    });
        return 1;
    });
}
