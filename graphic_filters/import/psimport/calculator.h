// Runs the procedures that turn tints into colours: numbers on a stack, without loops, names or anything else.
#pragma once

#include <span>

#include "graphic_filters/import/psimport/event_line.h"

// What lies on the stack at the end. Nothing when the procedure does what isn't known here.
std::vector<double> calculate(const Value& procedure, std::span<const double> inputs);
