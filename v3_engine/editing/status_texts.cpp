/*
 * Formats numbers for the status line, with a fixed row of dashes where a value is missing. The
 * functions for positions, distances and radii convert with the mapper, if there is one, and leave
 * the layout to measure().
 */
#include "v3_engine/editing/status_texts.h"

#include <fmt/format.h>

#include "Ie5kmf3xRes_engine_ids.h"
#include "v3_engine/base/engine.h"

namespace {
std::string measure(const char* name, std::optional<double> value, const CV3Mapper* mapper) {
    // Two blanks take the place of the unit.
    const std::string unit = mapper ? engineText(mapper->GetUnit().shortName) : "  ";
    return fmt::format("{}: {} {}", name, value ? fmt::format("{:4.2f}", *value) : "---.--", unit);
}
} // namespace

std::string positionText(std::optional<POINT> point, const CV3Mapper* mapper) {
    std::optional<double> x, y;
    if (point) {
        // Without a mapper, the plain document coordinate is shown.
        x = mapper ? mapper->ToRulerX(point->x) : point->x;
        y = mapper ? mapper->ToRulerY(point->y) : point->y;
    }
    return measure("x", x, mapper) + ' ' + measure("y", y, mapper);
}

std::string distanceText(std::optional<POINT> distance, const CV3Mapper* mapper) {
    std::optional<double> x, y;
    if (distance) {
        // A distance has no origin, so it is converted by the unit alone, unlike a position.
        x = mapper ? mapper->ToUnitsX(distance->x) : distance->x;
        y = mapper ? mapper->ToUnitsY(distance->y) : distance->y;
    }
    return measure("dx", x, mapper) + ' ' + measure("dy", y, mapper);
}

std::string angleText(std::optional<float> degrees) {
    // The number is at least 4 characters wide, so 5 degrees appear as " 5.0°".
    return engineText(Ie5kmf3xRes_ids::Angle) + (degrees ? fmt::format(" {:4.1f}°", *degrees) : " ---.-- ");
}

std::string radiusText(std::optional<LONG> radius, const CV3Mapper* mapper) {
    std::optional<double> value;
    if (radius) value = mapper ? mapper->ToUnitsX(*radius) : *radius;
    return measure("r", value, mapper);
}
