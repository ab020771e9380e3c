// What a status line tells while somebody draws: places on the rulers, lengths in their unit. Without a value there are
// dashes, without a mapper no unit.
#pragma once

#include <optional>
#include <string>

#include "v3_engine/geometry/mapper.h"

std::string positionText(std::optional<POINT> point, const CV3Mapper* mapper);
std::string distanceText(std::optional<POINT> distance, const CV3Mapper* mapper);
std::string angleText(std::optional<float> degrees);
std::string radiusText(std::optional<LONG> radius, const CV3Mapper* mapper);
