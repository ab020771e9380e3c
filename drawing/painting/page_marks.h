// Printer's marks around a page: crop marks, registration marks for the plates, colour bars and page information.
#pragma once

#include "common/drawing/printing.h"

#pragma GCC visibility push(default)

struct PageMarks {
    uint32_t shown = 0; // PageMark
    std::string name;   // name, page numbers and date are shown by the mark pageInformation
    int page = 0, pageCount = 0;
    std::string date = {}; // currentDateText()
    int32_t plate = ColorPlate::all;
    COLORREF ink = 0;
};

std::string currentDateText();
std::string plateName(int32_t plate); // empty for ColorPlate::all

// `page` is in pixels; the marks are drawn outside of it.
void drawPageMarks(HDC dc, const RECT& page, double pixelsPerMillimetre, const PageMarks& marks);
RECT withPageMarks(const RECT& page, double perMillimetre, uint32_t shown); // returns the page including the marks

#pragma GCC visibility pop
