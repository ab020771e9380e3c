/*
 * Draws printer's marks around a page and computes how much room they need. Millimetres are turned
 * into pixels with the scale of the output, and one cell, the height of the texts, is the unit in
 * which texts and squares are placed. These lie along a band that is the page itself or, for
 * narrow pages, a wider area around it. Drawing and measuring share the band, so a change to the
 * position of a mark must be made in both.
 */
#include "drawing/painting/page_marks.h"

#include <algorithm>

#include <fmt/format.h>

#include "KVect5Res_printing_ids.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/margin_text.h"
#include "drawing/services/color.h"
#include "drawing/services/host.h"
#include "platform/base/numbers.h"
#include "platform/base/time.h"
#include "platform/geometry/plane.h"

namespace {
constexpr double cell = 5;      // in millimetres: height of texts and side of the colour squares
// The greys and the coloured squares take 12 cells each with their margins, so 28 leave 4 between
// them for the name of the plate, and 34 leave 10 for a mark in the middle.
constexpr int cellsAcross = 28; // minimum width for texts and squares
constexpr int cellsBeside = 34; // minimum width if there are also marks in the middle of the edges
constexpr int cellsFarther = 3; // additional distance from narrow pages
constexpr double cropStart = 3, cropEnd = 9, targetDistance = 6, targetArm = 3;
constexpr uint32_t inBand = pageInformation | dateAndTime | colorBars;

// The page or, if it is too narrow, the area around it. Texts and squares are above and below.
RECT bandAround(const RECT& page, int side) {
    // With cells of 10 pixels a page of 340 is wide enough. One of 200 gets a band of 280, 40
    // beyond each side, which also lies 30 farther above and below.
    if (page.width() >= cellsBeside * side) return page;
    const int middle = page.left + page.width() / 2, half = std::max(side * cellsAcross, page.width()) / 2;
    return {middle - half, page.top - cellsFarther * side, middle + half, page.bottom + cellsFarther * side};
}

// Lives only during one call of drawPageMarks(), since it refers to the caller's description of
// the marks without copying it.
class Marks {
public:
    Marks(HDC dc, const RECT& page, double pixelsPerMillimetre, const PageMarks& marks)
        : dc(dc)
        , page(page)
        , scale(pixelsPerMillimetre)
        , side(length(cell))
        , marks(marks) {}

    void draw() const {
        const SelectedTools tools(dc, CreatePen(PS_SOLID, 0, marks.ink), nullptr);
        if (marks.shown & registrationMarks) drawTargets();
        if (marks.shown & cropMarks) drawCorners();
        // At a very small scale a cell has no whole pixel. A font height of 0 would select a
        // default size instead of tiny text, so texts and squares are left out.
        if (side < 1 || !(marks.shown & inBand)) return;
        const MarginText text(dc, side, marks.ink);
        const RECT band = bandAround(page, side);
        if (marks.shown & pageInformation) drawInformation(band, text);
        if (marks.shown & dateAndTime)
            text.write(band.left + band.width() * 3 / 4, band.bottom + side, TA_CENTER, marks.date);
        if (marks.shown & colorBars) drawBars(band, text);
    }

private:
    int length(double millimetres) const { return cutHalf(millimetres * scale); }
    void line(int x1, int y1, int x2, int y2) const {
        MoveToEx(dc, x1, y1);
        LineTo(dc, x2, y2);
    }
    void drawTargets() const {
        const POINT middle = {page.left + page.width() / 2, page.top + page.height() / 2};
        const int distance = length(targetDistance), arm = length(targetArm);
        for (const POINT at : {POINT{middle.x, page.top - distance}, POINT{middle.x, page.bottom + distance},
                               POINT{page.left - distance, middle.y}, POINT{page.right + distance, middle.y}}) {
            // LineTo() doesn't draw its last pixel. The additional 1 makes both arms equally long.
            line(at.x - arm, at.y, at.x + arm + 1, at.y);
            line(at.x, at.y - arm, at.x, at.y + arm + 1);
            // The ellipse is filled with the selected brush, so the larger circle must come first
            // or it could cover the smaller one. Its right and bottom edges are exclusive, hence
            // the 1.
            for (const int radius : {length(2), length(1)})
                Ellipse(dc, at.x - radius, at.y - radius, at.x + radius + 1, at.y + radius + 1);
        }
    }

    void drawCorners() const {
        const int from = length(cropStart), to = length(cropEnd);
        for (const int x : {page.left, page.right})
            for (const int y : {page.top, page.bottom}) {
                // The signs point away from the page at each corner. The lines start at a
                // distance, so they don't touch the page.
                const int outX = x == page.left ? -1 : 1, outY = y == page.top ? -1 : 1;
                line(x + outX * from, y, x + outX * to, y);
                line(x, y + outY * from, x, y + outY * to);
            }
    }

    // A long name is cut off before the page number.
    void drawInformation(const RECT& band, const MarginText& text) const {
        const int baseline = band.bottom + side, middle = band.left + band.width() / 2;
        const std::string number = fmt::format("{}/{}", marks.page, marks.pageCount);
        text.write(middle - side, baseline, TA_RIGHT, number);
        // The size is measured with the font that `text` has selected, so this works only while
        // that object exists.
        SIZE size;
        GetTextExtentPoint(dc, number, &size);
        TEXTMETRIC metrics;
        GetTextMetrics(dc, &metrics);
        // With cells of 10, a middle of 200 and a number 30 wide, the number takes 160 to 190 and
        // the name ends at 150. Ascent and descent around the baseline put the name at the same
        // height as the number.
        RECT room = {band.left + side, baseline - metrics.tmAscent, middle - 2 * side - size.cx,
                     baseline + metrics.tmDescent};
        // On a narrow band no room may be left, and then only the number is shown. Without
        // DT_NOPREFIX an ampersand in a name would become an underline.
        if (!room.empty()) DrawText(dc, marks.name, &room, DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    }

    void drawBars(const RECT& band, const MarginText& text) const {
        constexpr int steps = 10;
        // Both ends are included, which makes eleven squares from black (0) over 127 to white
        // (255).
        for (int i = 0; i <= steps; ++i) {
            const int level = 255 * i / steps;
            drawSquare(band.left + (i + 1) * side, band.top, RGB(level, level, level));
        }
        const auto ink = [](uint8_t c, uint8_t m, uint8_t y, uint8_t k) {
            return CColor(ColorModel::cmyk, CColor::CMYK(c, m, y, k));
        };
        const CColor colors[] = {ink(100, 0, 0, 0),      ink(0, 100, 0, 0),      ink(0, 0, 100, 0),
                                 ink(0, 0, 0, 100),      CColor(RGB(255, 0, 0)), CColor(RGB(0, 255, 0)),
                                 CColor(RGB(0, 0, 255)), ink(100, 100, 0, 0),    ink(100, 0, 100, 0),
                                 ink(100, 0, 0, 100),    ink(0, 100, 100, 0)};
        // These squares run from right to left, so cyan is the rightmost one, and x ends at the
        // left edge of the last square, where the name of the plate is placed.
        int x = band.right - side;
        for (const CColor& color : colors)
            drawSquare(x -= side, band.top, color.GetRGB(marks.plate));
        text.write(x - length(2), band.top - side - side / 6, TA_RIGHT, plateName(marks.plate));
    }
    void drawSquare(int left, int bandTop, COLORREF color) const {
        const SelectedTools filled(dc, CreatePen(PS_SOLID, 0, marks.ink), CreateSolidBrush(color));
        // The additional pixel makes neighbouring squares share their border line. The row lies
        // one cell above the band, which leaves a gap to the page.
        Rectangle(dc, left, bandTop - 2 * side, left + side + 1, bandTop - side + 1);
    }

    const HDC dc;
    const RECT page;
    const double scale;
    const int side;
    const PageMarks& marks;
};
} // namespace

std::string currentDateText() {
    const SYSTEMTIME now = GetLocalTime();
    return fmt::format("{}/{}/{}, {}:{:02}", now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute);
}

std::string plateName(int32_t plate) {
    using namespace KVect5Res_ids;
    switch (plate) {
    case ColorPlate::cyan: return libraryText(CyanPlate);
    case ColorPlate::magenta: return libraryText(MagentaPlate);
    case ColorPlate::yellow: return libraryText(YellowPlate);
    case ColorPlate::black: return libraryText(BlackPlate);
    default: return {};
    }
}

void drawPageMarks(HDC dc, const RECT& page, double pixelsPerMillimetre, const PageMarks& marks) {
    if (marks.shown & allPageMarks) Marks(dc, page, pixelsPerMillimetre, marks).draw();
}

RECT withPageMarks(const RECT& page, double perMillimetre, uint32_t shown) {
    const auto around = [&](RECT area, double millimetres) -> RECT {
        const int by = cutHalf(millimetres * perMillimetre);
        return grown(area, by);
    };
    // Crop lines end at 9 mm and registration marks at 6 + 3 = 9 mm, so one more millimetre gives
    // room for both.
    RECT all = shown & (registrationMarks | cropMarks) ? around(page, cropEnd + 1) : page;
    if (shown & inBand) {
        // The squares reach two cells above the band, which is 10 mm, and one is added. The cell
        // is computed as for drawing, so that both get the same band. Sideways only the band
        // itself counts, as texts and squares stay within its width.
        const RECT band = bandAround(page, cutHalf(cell * perMillimetre)), reach = around(band, 2 * cell + 1);
        all = {std::min(all.left, band.left), std::min(all.top, reach.top), std::max(all.right, band.right),
               std::max(all.bottom, reach.bottom)};
    }
    return all;
}
