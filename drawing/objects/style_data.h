// What IVnxStyle::GetValue() gives, and what stands in the records of styles. Fills and pens are geometry's.
#pragma once

#include "common/drawing_interfaces.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/styles.h"

struct tagVNXSHADOWSTYLEDATA {
    enum Type : uint32_t { solid = 1, tint = 2, typeMask = 0xF, relative = 0x10 };
    uint32_t size = 40;
    uint32_t type = solid;
    union Offset { // in document units or, of relative ones, as a part of the object's size
        int32_t units;
        float part;
    } x = {.units = 0}, y = {.units = 0};
    uint32_t reserved = 0;
    tagCOLORDATALITE color; // of a tint: how strong it is, a float in the first word
    uint32_t more[2] = {};
};
static_assert(sizeof(tagVNXSHADOWSTYLEDATA) == 40);

struct tagVNXARROWSTYLEDATA {
    float inset = 0;    // how far the line is cut back under the arrow, in pen widths
    mpplMegaPack shape; // floats in pen widths; the rest of the block follows
};

// Of the styles that a pen refers to.
enum ArrowRole : uint32_t { startArrow = 1, endArrow };
