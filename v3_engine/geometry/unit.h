// The units in which lengths are shown.
#pragma once

#include "platform/base/types.h"

// One unit is 1 : denominator / numerator of an inch, in whole numbers, so that metric ones stay exact.
struct CV3Unit {
    enum Code : int32_t { millimetres = 1, centimetres, inches, points, picas };
    enum System : int32_t { metric = 1, inchBased };

    Code code;
    uint32_t longName, shortName; // the engine's texts
    uint32_t numerator, denominator;
    System system;

    // Millimetres for a code that isn't known.
    static const CV3Unit& Of(int32_t code);
};
