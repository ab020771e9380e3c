// The white of a glowing body.
#pragma once

#include <array>

using Tristimulus = std::array<double, 3>; // X, Y, Z of the CIE of 1931

struct Primaries {
    double red, green, blue;
};

Tristimulus BlackBodyXyz(double kelvin);            // the largest is 1
Primaries SolvePrimaries(const Tristimulus& color); // the lights of a television that give this colour together
