#include "imaging/effects/enhancement/luminance.h"

#include <array>

#include "imaging/effects/vector_loops.h"

VECTOR_LOOP void wholeLuminances(const uint8_t* __restrict pixels, uint8_t* __restrict levels, int count) {
    for (int i = 0; i < count; ++i)
        levels[i] = uint8_t(wholeLuminance(pixels + 3 * i));
}

void ClipToLuminance(double luminance, double blue, double green, double red, uint8_t* pixel) {
    const std::array<double, 3> colors = {blue, green, red}, weights = {blueWeight, greenWeight, redWeight};
    size_t brightest = 2;
    for (const size_t other : {1, 0})
        if (int(colors[other] + 0.5) > int(colors[brightest] + 0.5)) brightest = other;
    const double most = colors[brightest];
    double share = weights[brightest]; // of the luminance that remains when the brightest is cut to 255
    for (size_t i = 0; i < 3; ++i)
        if (i != brightest) share += weights[i] * colors[i] / most;
    // Greys have no colour to keep: nothing is left to move.
    const double shift = share < 1 ? (luminance - 255 * share) / (1 - share) : 0;
    for (size_t i = 0; i < 3; ++i) {
        const double part = colors[i] / most;
        pixel[i] = i == brightest ? 255 : toLevel(shift * (1 - part) + 255 * part);
    }
}
