#include "drawing/painting/sheet_spread.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"

namespace {
constexpr double marginInches = 5 / 25.4; // for the marks
int sheetsFor(int length, int sheet) { return std::max((length + sheet - 1) / sheet, 1); }
} // namespace

SheetSpread::SheetSpread(HDC printer, SIZE pageUnits)
    : unitsPerPixel(unitsPerInch / std::max(GetDeviceCaps(printer, LOGPIXELSX), 1)) {
    const int margin = cut(marginInches * unitsPerInch / unitsPerPixel);
    const auto last = [&](int extent) { return std::max(extent - margin, margin + 1); };
    inner = {margin, margin, last(GetDeviceCaps(printer, HORZRES)), last(GetDeviceCaps(printer, VERTRES))};
    page = {cutHalf(pageUnits.cx / unitsPerPixel), cutHalf(pageUnits.cy / unitsPerPixel)};
    sheets = {sheetsFor(page.cx, inner.width()), sheetsFor(page.cy, inner.height())};
}

SIZE SheetSpread::shown() const {
    return {cutHalf(inner.width() * unitsPerPixel), cutHalf(inner.height() * unitsPerPixel)};
}

POINT SheetSpread::origin(SheetPlace place) const {
    return {inner.left - (place.column - 1) * inner.width(), inner.top - (place.row - 1) * inner.height()};
}
