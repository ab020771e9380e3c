// The units in which lengths are shown.
#pragma once

#include "platform/base/types.h"

// The length of a unit in inches is denominator / numerator. With whole numbers metric units are exact.
struct CV3Unit {
    enum Code : int32_t { millimetres = 1, centimetres, inches, points, picas };
    enum System : int32_t { metric = 1, inchBased };

    Code code;
    uint32_t longName, shortName; // text ids
    uint32_t numerator, denominator;
    System system;

    // Returns millimetres for an unknown code.
    static const CV3Unit& Of(int32_t code);
};
