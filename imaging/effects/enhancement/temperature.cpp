#include <cmath>

#include "imaging/core/enhancement.h"
#include "imaging/effects/enhancement/aip_image.h"
#include "imaging/effects/enhancement/black_body.h"

namespace {
bool isTemperature(int kelvin) { return kelvin >= 2500 && kelvin <= 9300; }

// The white of one temperature beside that of another, as gains of which the largest is 1.
Primaries gainsOf(int fromKelvin, int toKelvin, double strength) {
    const Primaries from = fromKelvin ? SolvePrimaries(BlackBodyXyz(fromKelvin)) : Primaries{1, 1, 1};
    const Primaries to = SolvePrimaries(BlackBodyXyz(toKelvin));
    const Primaries ratio{to.red / from.red, to.green / from.green, to.blue / from.blue};
    const double most = std::max({1e-10, ratio.red, ratio.green, ratio.blue});
    const auto gain = [&](double value) { return strength * std::pow(value / most, 0.8) + 1 - strength; };
    return {gain(ratio.red), gain(ratio.green), gain(ratio.blue)};
}
} // namespace

int KblAIPConvertTemperature(HIMAGE image, int fromKelvin, int toKelvin, int strength) {
    if (!isTemperature(toKelvin) || (fromKelvin != 0 && !isTemperature(fromKelvin))) return 0;
    return enhanced(image, [&](const AipImage& picture) {
        const Primaries gains = gainsOf(fromKelvin, toKelvin, std::clamp(strength, 0, 100) / 100.0);
        mapPixels(picture.view(), picture.view(), [=](const uint8_t* in, uint8_t* out) {
            const double blue = in[0] * gains.blue, green = in[1] * gains.green, red = in[2] * gains.red;
            const double luminance = luminanceOf(in), changed = luminanceOf(blue, green, red);
            const double factor = changed > 0 ? luminance / changed : 0;
            storeColor(luminance, blue * factor, green * factor, red * factor, out);
        });
        return 1;
    });
}
