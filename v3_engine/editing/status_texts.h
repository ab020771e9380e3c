// What a status line tells while somebody draws: places on the rulers, lengths in their unit. Without a value there are
// dashes, without a mapper no unit.
#pragma once

#include <optional>
#include <string>

#include "v3_engine/geometry/mapper.h"

// The parts of the line that callers show, by the numbers that they know.
namespace V3StatusPane {
enum Number { position = 1, distance, angle, radius, selection };
}

std::string positionText(std::optional<POINT> point, const CV3Mapper* mapper);
std::string distanceText(std::optional<POINT> distance, const CV3Mapper* mapper);
std::string angleText(std::optional<float> degrees);
std::string radiusText(std::optional<LONG> radius, const CV3Mapper* mapper);
