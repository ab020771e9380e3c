// What a printer needs around a page: where to cut it, how to lay its plates over each other, and what it is.
#pragma once

#include "common/drawing/printing.h"

#pragma GCC visibility push(default)

struct PageMarks {
    uint32_t shown = 0; // PageMark
    std::string name;   // these three for pageInformation
    int page = 0, pageCount = 0;
    std::string date = {}; // currentDateText()
    int32_t plate = ColorPlate::all;
    COLORREF ink = 0;
};

std::string currentDateText();
std::string plateName(int32_t plate); // empty for all colours

// The page in pixels; the marks lie outside of it.
void drawPageMarks(HDC dc, const RECT& page, double pixelsPerMillimetre, const PageMarks& marks);
RECT withPageMarks(const RECT& page, double perMillimetre, uint32_t shown); // all that they cover

#pragma GCC visibility pop
