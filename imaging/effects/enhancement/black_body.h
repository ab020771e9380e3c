// The colour of a black body at a given temperature.
#pragma once

#include <array>

using Tristimulus = std::array<double, 3>; // X, Y, Z of the CIE 1931 colour space

struct Primaries {
    double red, green, blue;
};

Tristimulus BlackBodyXyz(double kelvin); // scaled so that the largest value is 1
// The amounts of the television primaries that result in this colour.
Primaries SolvePrimaries(const Tristimulus& color);
