// A page that is spread over several sheets of paper. They are cut at their marks and put together. All sheets show
// parts of the same picture in printer pixels, so there are no visible seams.
#pragma once

#include "common/drawing/printing.h"

#pragma GCC visibility push(default)

class SheetSpread {
public:
    static constexpr double unitsPerInch = 25400;
    SheetSpread(HDC printer, SIZE page); // `page` is in document units

    int columns() const { return sheets.cx; }
    int rows() const { return sheets.cy; }
    const RECT& frame() const { return inner; } // the part of a sheet that shows the page
    SIZE shown() const;                         // its size in document units
    POINT origin(SheetPlace place) const;       // position of the page's corner on that sheet
    // Draws crop marks and the number of the sheet. `plate` is a ColorPlate.
    void drawMarks(HDC printer, SheetPlace place, PrintRequest::CutMarks kind, int32_t plate) const;

private:
    int length(double millimetres) const; // in pixels
    bool fitsPaper(HDC printer) const;
    SIZE page, sheets; // in pixels
    RECT inner;
    double unitsPerPixel;
    bool isWhole = false; // the page has the size of the paper, so nothing is cut and no space for marks is needed
};

#pragma GCC visibility pop
