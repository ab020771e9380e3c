// The data of styles, as returned by IVnxStyle::GetValue() and stored in records. For fills and pens see
// drawing/geometry/styles.h.
#pragma once

#include "drawing/document/text_and_table_data.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/styles.h"

struct tagVNXSHADOWSTYLEDATA {
    enum Type : uint32_t { solid = 1, tint = 2, typeMask = 0xF, relative = 0x10 };
    uint32_t size = 40;
    uint32_t type = solid;
    union Offset { // in document units; with the flag `relative`: a fraction of the object's size
        int32_t units;
        float part;
    } x = {.units = 0}, y = {.units = 0};
    uint32_t reserved = 0;
    tagCOLORDATALITE color; // for `tint` its first word is the strength, a float
    uint32_t more[2] = {};
};
static_assert(sizeof(tagVNXSHADOWSTYLEDATA) == 40);

struct tagVNXARROWSTYLEDATA {
    float inset = 0;    // how much the line is shortened below the arrow, in pen widths
    mpplMegaPack shape; // floats in pen widths; the beginning of a longer block
};

constexpr float largestFont = 2800; // in points

struct tagVNXFONTSTYLEDATA {
    enum Flags : uint32_t { bold = 1, italic = 2, underline = 4, strikeOut = 8 };
    uint32_t flags = 0;
    float size = 12; // in points
    uint32_t charSet = 1;
    uint32_t reserved = 0;
    char face[32] = {}; // null-terminated; longer names extend the block
};
static_assert(sizeof(tagVNXFONTSTYLEDATA) == 48);

struct tagVNXPARAGRAPHSTYLEDATA {
    enum Alignment : uint32_t { left, right, justified, centred, spread }; // spread: justified including the last line
    uint32_t alignment = left;
    float lineSpacing = 1; // relative to the height of the font
    uint32_t reserved = 0;
};
static_assert(sizeof(tagVNXPARAGRAPHSTYLEDATA) == 12);

constexpr uint32_t fontRole = 1; // role of the style that a paragraph refers to

struct tagVNXTEXTSTYLEDATA {
    uint32_t reserved = 0;
    tagTEXTDATA text; // the beginning of a longer block
};

// Roles of the styles that a pen refers to.
enum ArrowRole : uint32_t { startArrow = 1, endArrow };
