#include "v3_engine/geometry/unit.h"

namespace {
constexpr CV3Unit units[] = {
    {CV3Unit::millimetres, 167, 166, 127, 5, CV3Unit::metric},
    {CV3Unit::centimetres, 163, 162, 127, 50, CV3Unit::metric},
    {CV3Unit::inches, 165, 164, 1, 1, CV3Unit::inchBased},
    {CV3Unit::points, 171, 170, 72, 1, CV3Unit::inchBased},
    {CV3Unit::picas, 169, 168, 6, 1, CV3Unit::inchBased},
};
}

const CV3Unit& CV3Unit::Of(int32_t code) {
    for (const CV3Unit& unit : units)
        if (unit.code == code) return unit;
    return units[0];
}
