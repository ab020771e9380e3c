// Texts for the status line while the user draws: positions on the rulers, lengths in their unit. Missing values are
// shown as dashes. Without a mapper the unit is left out.
#pragma once

#include <optional>
#include <string>

#include "v3_engine/geometry/mapper.h"

// The parts of the status line. Their numbers are part of the interface for other programs.
namespace V3StatusPane {
enum Number { position = 1, distance, angle, radius, selection };
}

std::string positionText(std::optional<POINT> point, const CV3Mapper* mapper);
std::string distanceText(std::optional<POINT> distance, const CV3Mapper* mapper);
std::string angleText(std::optional<float> degrees);
std::string radiusText(std::optional<LONG> radius, const CV3Mapper* mapper);
