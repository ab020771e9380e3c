// Formats drawing operations as readable lines.
#pragma once

#include "graphic_filters/driver_support/operation.h"

std::string textOf(const Operation& operation);
