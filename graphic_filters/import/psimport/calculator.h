// Runs the procedures that convert tints to colours. They calculate on a stack, without loops and names.
#pragma once

#include <span>

#include "graphic_filters/import/psimport/event_line.h"

// Returns the stack at the end, or nothing if the procedure contains an unknown operator.
std::vector<double> calculate(const Value& procedure, std::span<const double> inputs);
