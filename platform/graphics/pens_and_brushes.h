// The properties of pens and brushes, for contexts and recorders.
#pragma once

#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

struct Pen {
    int style = PS_SOLID; // the combined flags of kind, cap and join, and PS_GEOMETRIC
    int width = 1;
    COLORREF color = 0;
    std::vector<DWORD> dashes; // only for PS_USERSTYLE
    int kind() const { return style & 15; }
};

struct BitmapObject {
    Pixels pixels;
    // Created as a plain monochrome bitmap: copies from and to coloured bitmaps use the text and background colour
    // instead of a colour table.
    bool monochrome = false;
};

struct Brush {
    enum Kind { Solid, Null, Hatch, Pattern } kind = Solid;
    COLORREF color = 0;
    int hatch = 0;            // HatchStyle
    HBITMAP handle = nullptr; // of the bitmap that the brush was created from
    BitmapObject pattern;     // a copy of that bitmap
};
