// Dashes that begin somewhere in their pattern.
#pragma once

#include <vector>

// Lines and gaps in turn, as they follow from the offset on. Nothing for a line without gaps.
std::vector<double> dashesFrom(std::vector<double> lengths, double offset);
