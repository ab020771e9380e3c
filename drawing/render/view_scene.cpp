/*
 * Paints one rectangular part of a view into a device context. The constructor fetches paper
 * colour, page rectangle, grid and marks, and the drawing methods work with these copies; the
 * page's objects and the guidelines are read from the document while drawing. draw() goes from
 * bottom to top: paper, grid, marks, objects, guidelines. Parts that are drawn separately must
 * join without a seam, so positions are rounded to the same pixels of the view whatever the corner
 * of the part.
 */
#include "drawing/render/view_scene.h"

#include <algorithm>
#include <cmath>

#include "common/drawing/views.h"
#include "drawing/document/dotted_lines.h"
#include "drawing/document/guideline.h"
#include "drawing/document/view_bits.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/mapper.h"
#include "drawing/services/color.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
constexpr uint32_t masterPage = 0;

tagVNXGRIDSETTINGS gridOf(const CKWDoc& document) {
    const tagVNXGRIDSETTINGS* grid = document.GetGuidelineData();
    return grid ? *grid : tagVNXGRIDSETTINGS();
}

// Enlarges the step of a grid until its lines can be distinguished.
double visibleStep(int step, int multiplier, double zoom) {
    constexpr int nearest = 6; // in pixels
    double pixels = std::max(step, 1) * double(std::max(multiplier, 1)) * zoom;
    // Without this, a zoom of 0 would be doubled forever. The infinite step makes `first` in
    // stepsBetween() a NaN, which compares as false there and gives a count of 0.
    if (!(pixels > 0)) return HUGE_VAL;
    // Doubling leaves out every other line, so those that remain belong to the real grid. A step
    // of 1.5 pixels becomes 3, then 6, and stays so if px(6) is 6.
    while (pixels < px(nearest))
        pixels *= 2;
    return pixels;
}

// Returns a colour that is visible on the paper without hiding the drawing.
COLORREF besidePaper(COLORREF paper) {
    constexpr int darker = -25, lighter = 35, middle = 3 * 128; // in percent; `middle` is a sum of three colours
    CColor color(paper);
    // White has the sum 765, which is above 384, and gets darker; black has 0 and gets lighter.
    color.AdjustBright(GetRValue(paper) + GetGValue(paper) + GetBValue(paper) > middle ? darker : lighter);
    return color.GetRGB();
}

PageMarks marksFor(CKWDoc& document, int page, uint32_t shown) {
    // If the page's shape is shown, its surroundings have the window's face colour, and a text
    // colour suits the marks. Otherwise paper covers everything, and the ink must differ from the
    // paper.
    const bool besidePage = shown & showGeometry;
    const char* name = document.GetComment();
    return {.shown = shownPageMarks(shown),
            .name = name ? name : "",
            .page = page,
            .pageCount = document.GetPageCount(),
            .date = currentDateText(),
            .ink = besidePage ? themeColor(Color::TextQuiet) : besidePaper(CColor(document.GetPaperColor()).GetRGB())};
}

struct Steps {
    double first, step;
    int count;
};
Steps stepsBetween(double origin, double step, int from, int to) {
    // Includes lines that are rounded to the first pixel.
    const double first = origin + std::ceil((from - 0.5 - origin) / step) * step;
    // With the origin at 3, a step of 8 and pixels 0 to 200, `first` is 3 and the count is int(197
    // / 8) + 1 = 25, so the last line is at 195.
    return {first, step, first < to ? int((to - first) / step) + 1 : 0};
}
} // namespace

ViewScene::ViewScene(CKWDoc& document, int page, const DrawDevice& device, uint32_t shown, const PagePlace& place)
    : document(document)
    , page(page)
    , device(device)
    , shown(shown)
    , place(place)
    , paper(CColor(document.GetPaperColor()).GetRGB())
    , pageRect(*document.GetPageRect())
    , grid(gridOf(document))
    , origin(document.GetOrigin())
    , marks(marksFor(document, page, shown)) {}

// Uses floor(), so that the result is the same for all parts, including negative coordinates.
RECT ViewScene::onView(const RECT& area, const RECT& part) const {
    auto map = [](int value, int documentOrigin, double zoom, int viewOrigin, int corner) {
        // A value at 98.7 in the view gives 99 for a part that starts at 0, and floor(-0.8) = -1
        // for one that starts at 100, which is pixel 99 again. Cutting off the decimals would give
        // 0 there, one pixel too far.
        return cut(std::floor((double(value) - documentOrigin) * zoom + viewOrigin - corner + 0.5));
    };
    // The names are bound in the order in which PagePlace declares its members, so reordering
    // those would swap the two origins here without an error.
    const auto& [zoom, view, from] = place;
    return {map(area.left, from.x, zoom, view.x, part.left), map(area.top, from.y, zoom, view.y, part.top),
            map(area.right, from.x, zoom, view.x, part.left), map(area.bottom, from.y, zoom, view.y, part.top)};
}

// If the page's shape isn't shown, everything is filled with the paper colour.
void ViewScene::drawPaper(HDC dc, const RECT& part) const {
    const RECT all = {0, 0, part.width(), part.height()};
    if (!(shown & showGeometry)) return void(FillSolidRect(dc, all, paper));
    FillSolidRect(dc, all, themeColor(Color::Face));
    const RECT sheet = onView(pageRect, part);
    // The sheet is painted over this, which leaves a frame one pixel wide.
    FillSolidRect(dc, grown(sheet, 1), themeColor(Color::ButtonShadow));
    FillSolidRect(dc, sheet, paper);
}

void ViewScene::drawGrid(HDC dc, const RECT& part) const {
    const bool dots = shown & showDots;
    if (!dots && !(shown & showLines)) return;
    const RECT all = {0, 0, part.width(), part.height()}, sheet = onView(pageRect, part);
    // The grid ends at the page's edges if these are shown; otherwise it covers the whole part, as
    // the paper does.
    const RECT area = shown & showGeometry ? RECT{std::max(all.left, sheet.left), std::max(all.top, sheet.top),
                                                  std::min(all.right, sheet.right), std::min(all.bottom, sheet.bottom)}
                                           : all;
    if (area.empty()) return;
    // Dots win if both bits are set.
    const int multiplier = dots ? grid.dotMultiplier : grid.lineMultiplier;
    const double stepX = visibleStep(grid.stepX, multiplier, place.zoom);
    const double stepY = visibleStep(grid.stepY, multiplier, place.zoom);
    // Only left and top are used. The origin is rounded to a pixel of the view, and all lines are
    // counted from it, so a part that is drawn anew gets its lines where they were.
    const RECT start = onView({origin.x, origin.y, 0, 0}, part);
    const Steps columns = stepsBetween(start.left, stepX, area.left, area.right);
    const Steps rows = stepsBetween(start.top, stepY, area.top, area.bottom);
    const COLORREF color = besidePaper(paper);
    if (dots) {
        for (int row = 0; row < rows.count; ++row)
            for (int column = 0; column < columns.count; ++column)
                SetPixel(dc, cutHalf(columns.first + column * stepX), cutHalf(rows.first + row * stepY), color);
        return;
    }
    constexpr int spacing = 2; // relative to the grid's origin
    // Starts the dots at an even distance from the grid's origin, wherever the part begins. If the
    // area starts at 5 and the origin is at 2, the remainder is 1 and the dots start at 6.
    const int left = area.left + std::abs(area.left - start.left) % spacing;
    const int top = area.top + std::abs(area.top - start.top) % spacing;
    for (int column = 0; column < columns.count; ++column)
        VerticalDottedLine(dc, top, area.bottom, cutHalf(columns.first + column * stepX), spacing, color);
    for (int row = 0; row < rows.count; ++row)
        HorizontalDottedLine(dc, left, area.right, cutHalf(rows.first + row * stepY), spacing, color);
}

void ViewScene::drawMarks(HDC dc, const RECT& part) const {
    constexpr double unitsPerMillimetre = 1000;
    // The zoom counts pixels per document unit, so 0.004 becomes 4 pixels per millimetre.
    drawPageMarks(dc, onView(pageRect, part), place.zoom * unitsPerMillimetre, marks);
}

void ViewScene::drawGuidelines(HDC dc, const RECT& part) const {
    // The same place that draw() passes to paintPage(), so that guidelines and objects are mapped
    // alike.
    const PagePlace at = place.finer(1, {part.left, part.top});
    const auto mapper =
        Holder<XVnxMapper>::take(new XVnxMapper(at.zoom, at.viewOrigin, at.documentOrigin, 0, {}, true));
    const RECT all = {0, 0, part.width(), part.height()};
    RECT visible;
    mapper->TransformRects(&all, &visible, 1, {IVnxMapper::toDocument});
    auto draw = [&](const CStdNode* owner) {
        if (!owner) return;
        for (const CStdNode* node = pageOf(owner)->guidelines()->GetFirst(); node; node = node->next())
            static_cast<const CGuideLine*>(node->data())->Draw(dc, *mapper, visible, false);
    };
    if (shown & showMasterGuidelines) draw(document.GetPage(masterPage));
    // When the master page itself is shown, its guidelines depend on the bit for master guidelines
    // alone and aren't drawn twice.
    if (shown & showGuidelines && page != masterPage) draw(document.GetPage(page));
}

bool ViewScene::draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const {
    drawPaper(dc, part);
    drawGrid(dc, part);
    drawMarks(dc, part);
    PagePass pass{document, page, device};
    pass.goesOn = goesOn;
    // Only this step is given `goesOn`; paper, grid and marks are drawn in any case. After a
    // cancellation the guidelines are missing, so the picture is incomplete and the caller has to
    // heed the result.
    if (!paintPage(pass, dc, place.finer(1, {part.left, part.top}), {0, 0, part.width(), part.height()})) return false;
    drawGuidelines(dc, part);
    return true;
}
