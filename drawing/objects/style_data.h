// What IVnxStyle::GetValue() gives, and what stands in the records of styles. Fills and pens are geometry's.
#pragma once

#include "drawing/document/text_and_table_data.h"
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

constexpr float largestFont = 2800; // points

struct tagVNXFONTSTYLEDATA {
    enum Flags : uint32_t { bold = 1, italic = 2, underline = 4, strikeOut = 8 };
    uint32_t flags = 0;
    float size = 12; // points
    uint32_t charSet = 1;
    uint32_t reserved = 0;
    char face[32] = {}; // ends with 0; the block is longer where the name is
};
static_assert(sizeof(tagVNXFONTSTYLEDATA) == 48);

struct tagVNXPARAGRAPHSTYLEDATA {
    enum Alignment : uint32_t { left, right, justified, centred, spread }; // spread: the last line as well
    uint32_t alignment = left;
    float lineSpacing = 1; // times the height of its font
    uint32_t reserved = 0;
};
static_assert(sizeof(tagVNXPARAGRAPHSTYLEDATA) == 12);

constexpr uint32_t fontRole = 1; // of the style that a paragraph refers to

struct tagVNXTEXTSTYLEDATA {
    uint32_t reserved = 0;
    tagTEXTDATA text; // the rest of the block follows
};

// Of the styles that a pen refers to.
enum ArrowRole : uint32_t { startArrow = 1, endArrow };
