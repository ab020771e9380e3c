/*
 * Computes in printer pixels how a page is split into sheets, and draws the marks and texts for
 * cutting them. The constructor settles the frame inside the margins, the page size and the number
 * of sheets, or a single sheet without margins if the page fits on the paper. origin() then shifts
 * the page by whole frames from sheet to sheet, and drawMarks() uses the same shift to find the
 * page's edges. The order in the constructor matters: length() needs the scale, and the number of
 * sheets needs the frame.
 */
#include "drawing/painting/sheet_spread.h"

#include <algorithm>

#include <fmt/format.h>

#include "KVect5Res_printing_ids.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/margin_text.h"
#include "drawing/painting/page_marks.h"
#include "drawing/services/host.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"

namespace {
constexpr double unitsPerMillimetre = 1000;
constexpr double margin = 5;   // space for the marks in millimetres
constexpr double hardly = 0.5; // in millimetres: tolerance for the rounding of paper sizes
} // namespace

SheetSpread::SheetSpread(HDC printer, SIZE pageUnits)
    : unitsPerPixel(unitsPerInch / std::max(GetDeviceCaps(printer, LOGPIXELSX), 1)) {
    const int first = length(margin);
    // At least one pixel remains, however small the printable area is, since the frame's width and
    // height are divisors below.
    const auto last = [&](int extent) { return std::max(extent - first, first + 1); };
    inner = {first, first, last(GetDeviceCaps(printer, HORZRES)), last(GetDeviceCaps(printer, VERTRES))};
    page = {cutHalf(pageUnits.cx / unitsPerPixel), cutHalf(pageUnits.cy / unitsPerPixel)};
    const auto sheetsFor = [&](int extent, int sheet) {
        // Rounds up after taking off the tolerance: with 11 pixels of tolerance and a frame of
        // 1000, a page of 1011 needs one sheet and 1012 needs two.
        return std::max((extent - length(hardly) + sheet - 1) / sheet, 1);
    };
    sheets = {sheetsFor(page.cx, inner.width()), sheetsFor(page.cy, inner.height())};
    if (sheets.cx * sheets.cy == 1 || !fitsPaper(printer)) return;
    isWhole = true;
    sheets = {1, 1};
    // Printer coordinates start at the printable area, so the corner of the paper lies at negative
    // ones.
    const POINT corner = {-GetDeviceCaps(printer, PHYSICALOFFSETX), -GetDeviceCaps(printer, PHYSICALOFFSETY)};
    inner = {corner.x, corner.y, corner.x + page.cx, corner.y + page.cy};
}

bool SheetSpread::fitsPaper(HDC printer) const {
    return page.cx <= GetDeviceCaps(printer, PHYSICALWIDTH) + length(hardly) &&
           page.cy <= GetDeviceCaps(printer, PHYSICALHEIGHT) + length(hardly);
}

int SheetSpread::length(double millimetres) const { return cut(millimetres * unitsPerMillimetre / unitsPerPixel); }

SIZE SheetSpread::shown() const {
    return {cutHalf(inner.width() * unitsPerPixel), cutHalf(inner.height() * unitsPerPixel)};
}

// Rows and columns count from 1. With a frame that starts at 118 and is 4700 wide, column 2 gives
// 118 - 4700 = -4582, so pixel 4700 of the page lands on the frame's left edge.
POINT SheetSpread::origin(SheetPlace place) const {
    return {inner.left - (place.column - 1) * inner.width(), inner.top - (place.row - 1) * inner.height()};
}

void SheetSpread::drawMarks(HDC dc, SheetPlace place, PrintRequest::CutMarks kind, int32_t plate) const {
    if (isWhole) return;
    const POINT corner = origin(place);
    // On the last sheet the page can end before the frame does, and the marks belong at the page's
    // edge.
    const RECT part = {inner.left, inner.top, std::min(inner.right, corner.x + page.cx),
                       std::min(inner.bottom, corner.y + page.cy)};
    const int arm = length(margin), gap = length(1), behind = length(4);
    const int inwards = kind == PrintRequest::CutMarks::crosses ? arm : 0;
    const auto line = [dc](int x1, int y1, int x2, int y2) {
        MoveToEx(dc, x1, y1);
        LineTo(dc, x2, y2);
    };
    const SelectedTools tools(dc, CreatePen(PS_SOLID, 0, 0), nullptr);
    for (const int x : {part.left, part.right})
        for (const int y : {part.top, part.bottom}) {
            const int outX = x == part.left ? -1 : 1, outY = y == part.top ? -1 : 1;
            line(x - outX * inwards, y, x + outX * arm, y);
            line(x, y - outY * inwards, x, y + outY * arm);
        }

    const int em = length(3);
    if (em < 1) return;
    const std::string name = plateName(plate), here = libraryText(KVect5Res_ids::CutHere);
    const auto number = fmt::format("{}/{}{}{}", place.column, place.row, name.empty() ? "" : " ", name);
    const int middleX = part.left + part.width() / 2, middleY = part.top + part.height() / 2;
    {
        const MarginText across(dc, em, 0);
        across.write(part.left + arm, part.top - gap, TA_LEFT, number);
        const bool hasRoomForBoth = part.width() >= (name.empty() ? 12 : 20) * em;
        if (hasRoomForBoth) across.write(middleX, part.top - gap, TA_CENTER, here);
        // In other rows the lower edge is the same cut as the upper edge of the sheet below, where
        // the text is written anyway.
        if (hasRoomForBoth && place.row == rows()) across.write(middleX, part.bottom + behind, TA_CENTER, here);
    }
    constexpr int upwards = 900;
    const MarginText up(dc, em, 0, upwards);
    up.write(part.left - gap, middleY, TA_CENTER, here);
    if (place.column == columns()) up.write(part.right + behind, middleY, TA_CENTER, here);
}
