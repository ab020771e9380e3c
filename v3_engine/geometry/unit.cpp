/*
 * Finds a unit's text ids and its exact ratio to the inch by code in a constant table, whose first
 * row also answers unknown codes.
 */
#include "v3_engine/geometry/unit.h"

#include "Ie5kmf3xRes_engine_ids.h"

namespace ids = Ie5kmf3xRes_ids;

namespace {
// An inch is 25.4 mm, hence 127 / 5.
constexpr CV3Unit units[] = {
    {CV3Unit::millimetres, ids::Millimetres, ids::Millimetre, 127, 5, CV3Unit::metric},
    {CV3Unit::centimetres, ids::Centimetres, ids::Centimetre, 127, 50, CV3Unit::metric},
    {CV3Unit::inches, ids::Inches, ids::Inch, 1, 1, CV3Unit::inchBased},
    {CV3Unit::points, ids::Points, ids::Point, 72, 1, CV3Unit::inchBased},
    {CV3Unit::picas, ids::Picas, ids::Pica, 6, 1, CV3Unit::inchBased},
};
}

const CV3Unit& CV3Unit::Of(int32_t code) {
    for (const CV3Unit& unit : units)
        if (unit.code == code) return unit;
    return units[0];
}
