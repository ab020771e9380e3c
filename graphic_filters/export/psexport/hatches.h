// Hatched areas: each combination of a hatch and its colours becomes a pattern of the document.
#pragma once

#include <optional>
#include <string>

#include "graphic_filters/driver_support/operation.h"

struct Hatch {
    int index = 0; // see HatchIndex
    COLORREF lines = 0;
    std::optional<COLORREF> ground; // nothing: transparent between the lines
    bool operator==(const Hatch&) const = default;
};

bool isHatch(int index);
// Pages refer to it as "HATCH_" and its number.
std::string hatchDefinition(const Hatch& hatch, size_t number, int version);
