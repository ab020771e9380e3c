// Transfer functions of a document: what printing machines, and negatives, make of each colour.
#pragma once

#include <array>

#include "graphic_filters/driver_support/operation.h"

struct Transfer {
    std::array<std::array<uint8_t, 256>, 3> tables; // of red, green and blue

    bool changesNothing() const;
    ColorValue operator()(ColorValue color) const;
    void applyTo(Cells& picture) const; // of 24 or 32 bits
};
