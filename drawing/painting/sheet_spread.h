// A page spread over several sheets of paper, which are cut at their marks and laid together. All show parts of one
// picture in pixels of the printer, so they meet without a seam.
#pragma once

#include "common/drawing/printing.h"

#pragma GCC visibility push(default)

class SheetSpread {
public:
    static constexpr double unitsPerInch = 25400;
    SheetSpread(HDC printer, SIZE page); // in document units

    int columns() const { return sheets.cx; }
    int rows() const { return sheets.cy; }
    const RECT& frame() const { return inner; } // what of a sheet shows the page
    SIZE shown() const;                         // the same in document units
    POINT origin(SheetPlace place) const;       // where the page's corner comes to on that sheet
    // Where to cut, and which sheet it is. The plate is ColorPlate.
    void drawMarks(HDC printer, SheetPlace place, PrintRequest::CutMarks kind, int32_t plate) const;

private:
    int length(double millimetres) const; // in pixels
    bool fitsPaper(HDC printer) const;
    SIZE page, sheets; // in pixels
    RECT inner;
    double unitsPerPixel;
    bool isWhole = false; // the page has the paper's size: nothing is cut, so it needs no room for marks
};

#pragma GCC visibility pop
