// Areas of lines: each hatch with its colours becomes a pattern of the document.
#pragma once

#include <optional>
#include <string>

#include "graphic_filters/driver_support/operation.h"

struct Hatch {
    int index = 0; // as HatchIndex has it
    COLORREF lines = 0;
    std::optional<COLORREF> ground; // nothing: what lies below shows through
    bool operator==(const Hatch&) const = default;
};

bool isHatch(int index);
// The page calls it "HATCH_" and its number.
std::string hatchDefinition(const Hatch& hatch, size_t number, int version);
