// What pens and brushes are made of, for contexts and for those who listen to drawing calls.
#pragma once

#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

struct Pen {
    int style = PS_SOLID; // kind, cap, join and PS_GEOMETRIC together
    int width = 1;
    COLORREF color = 0;
    std::vector<DWORD> dashes; // PS_USERSTYLE
    int kind() const { return style & 15; }
};

struct BitmapObject {
    Pixels pixels;
    // Made as a plain monochrome bitmap: copies to and from coloured ones go by text and background colour, not by a
    // colour table.
    bool monochrome = false;
};

struct Brush {
    enum Kind { Solid, Null, Hatch, Pattern } kind = Solid;
    COLORREF color = 0;
    int hatch = 0;            // HatchStyle
    HBITMAP handle = nullptr; // as given
    BitmapObject pattern;     // a copy
};
