// The transfer functions of a document, by which it changes all colours, for example to a negative.
#pragma once

#include <array>

#include "graphic_filters/driver_support/operation.h"

struct Transfer {
    std::array<std::array<uint8_t, 256>, 3> tables; // for red, green and blue

    bool changesNothing() const;
    ColorValue operator()(ColorValue color) const;
    void applyTo(Cells& picture) const; // of 24 or 32 bits per cell
};
