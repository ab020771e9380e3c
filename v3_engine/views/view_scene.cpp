/*
 * Draws a view in two layers: the sheet and page, which V3ViewScene paints part by part, and the
 * marks that drawViewMarks() puts above them. The constructor copies the settings, measures and
 * marks it will need, so that draw() can paint the sheet from these copies and then hand the page
 * to paintPage(). drawSheet() and drawGridLines() get their pixels from placed(), which turns
 * document units into pixels of the part being drawn. GridLines serves both layers: it yields grid
 * positions in document units, for lines in the scene and for dots above it.
 */
#include "v3_engine/views/view_scene.h"

#include "drawing/painting/device_tools.h"
#include "platform/base/numbers.h"
#include "v3_engine/editing/editor.h"
#include "v3_engine/editing/selection_marks.h"
#include "v3_engine/views/interfaces.h"

namespace {
// Without a page the number stays 0. The date is taken here, once, so that all parts of a scene
// show the same one.
PageMarks marksOf(const CV3DocData& document, const CV3PageNode* page, const DrawDevice& device, uint32_t flags) {
    constexpr std::pair<uint32_t, uint32_t> switches[] = {{V3Draw::registrationMarks, registrationMarks},
                                                          {V3Draw::cropMarks, cropMarks},
                                                          {V3Draw::pageInformation, pageInformation},
                                                          {V3Draw::dateAndTime, dateAndTime},
                                                          {V3Draw::colorBars, colorBars}};
    PageMarks marks;
    for (const auto& [flag, mark] : switches)
        if (flags & flag) marks.shown |= mark;
    marks.page = page ? int(document.pages.IndexOf(*page)) : 0;
    marks.pageCount = int(document.GetPageCount());
    if (flags & V3Draw::dateAndTime) marks.date = currentDateText();
    marks.plate = device.plate;
    return marks;
}

// The lines of a grid from one position to another. The first line may be before the start.
struct GridLines {
    // Steps back from the start to a grid line and then one step further, so that a line just
    // outside still gets drawn. From 25 with origin 0 and step 10 this gives 25 - 5 - 10 = 10;
    // from -25 the remainder is -5, which gives -30. The step must be at least 1, and 64 bits keep
    // the sums from overflowing near the limits of LONG.
    GridLines(LONG from, LONG to, LONG origin, LONG step)
        : first(from - (int64_t(from) - origin) % step - step)
        , end(int64_t(to) + step)
        , step(step) {}
    template <typename Visit>
    void visit(const Visit& visit) const {
        for (int64_t at = first; at < end; at += step)
            visit(cut(double(at)));
    }
    const int64_t first, end, step;
};
} // namespace

// Members are initialized in the order of their declaration, so marks must stay behind page: it
// reads this->page, as the parameter has been moved from by then.
V3ViewScene::V3ViewScene(const CV3DocData& document, std::shared_ptr<CV3PageNode> page, const DrawDevice& device,
                         uint32_t flags, const PagePlace& place)
    : document(document)
    , page(std::move(page))
    , device(device)
    , flags(flags)
    , place(place)
    , measure(document.GetMeasure())
    , paper(document.settings.paper.GetComponent(CV3Color::Component(device.plate)))
    , origin(document.settings.rulerOrigin)
    , grid(document.settings.gridX, document.settings.gridY)
    , marks(marksOf(document, this->page.get(), device, flags)) {}

// Both corners of the area are shifted by the upper left corner of the part. With a zoom of 0.1, a
// document origin of 1000, a view origin of 20 and a part that starts at 100, the value 5000
// becomes 400 + 20 - 100 = 320.
RECT V3ViewScene::placed(const RECT& area, const RECT& part) const {
    const auto at = [this](LONG value, LONG documentOrigin, LONG viewOrigin, LONG corner) {
        return cutHalf((double(value) - documentOrigin) * place.zoom + viewOrigin - corner);
    };
    const auto& [zoom, view, from] = place;
    return {at(area.left, from.x, view.x, part.left), at(area.top, from.y, view.y, part.top),
            at(area.right, from.x, view.x, part.left), at(area.bottom, from.y, view.y, part.top)};
}

void V3ViewScene::drawGridLines(HDC dc, const RECT& part) const {
    constexpr int nearest = 4; // pixels
    constexpr COLORREF lightGrey = 0xE0E0E0;
    if (!(flags & V3Draw::gridLines) || grid.cx < 1 || grid.cy < 1) return;
    if (int(grid.cx * place.zoom) < nearest || int(grid.cy * place.zoom) < nearest) return;
    const auto line = [&](LONG units) { return placed({units, units, units, units}, part); };
    // Reverses placed(), but for pixels of the whole view, so the corner of the part isn't
    // involved.
    const auto unitsAt = [&](LONG pixel, LONG view, LONG from) {
        return cut((double(pixel) - view) / place.zoom + from);
    };
    GridLines(unitsAt(part.left, place.viewOrigin.x, place.documentOrigin.x),
              unitsAt(part.right, place.viewOrigin.x, place.documentOrigin.x), origin.x, grid.cx)
        .visit([&](LONG x) {
            FillSolidRect(dc, {line(x).left, 0, line(x).left + 1, part.height()}, lightGrey);
        });
    GridLines(unitsAt(part.top, place.viewOrigin.y, place.documentOrigin.y),
              unitsAt(part.bottom, place.viewOrigin.y, place.documentOrigin.y), origin.y, grid.cy)
        .visit([&](LONG y) {
            FillSolidRect(dc, {0, line(y).top, part.width(), line(y).top + 1}, lightGrey);
        });
}

void V3ViewScene::drawSheet(HDC dc, const RECT& part) const {
    constexpr COLORREF white = 0xFFFFFF, outside = 0xC0FFFF;
    const RECT all = {0, 0, part.width(), part.height()}, sheet = placed(measure.page, part);
    const RECT area = placed({0, 0, measure.width, measure.height}, part);
    FillSolidRect(dc, all, white);
    if (flags & V3Draw::frame)
        drawPageFrame(dc, sheet, paper, [&] { drawGridLines(dc, part); });
    else
        drawGridLines(dc, part);
    // The grid was drawn across the whole part, so the strips beside the area have to cover it
    // afterwards. They overlap in the corners, which doesn't matter as they have one colour.
    for (const RECT& beside : {RECT{0, 0, area.left, all.bottom}, RECT{area.right, 0, all.right, all.bottom},
                               RECT{0, 0, all.right, area.top}, RECT{0, area.bottom, all.right, all.bottom}})
        if (!beside.empty()) FillSolidRect(dc, beside, outside);
    const SelectedTools border(dc, CreatePen(PS_SOLID, 0, 0), nullptr);
    // Rectangle() leaves out its right and bottom edges, so an area from 10 to 20 gets lines at 9
    // and 20, just outside its pixels.
    Rectangle(dc, area.left - 1, area.top - 1, area.right + 1, area.bottom + 1);
    constexpr double unitsPerMillimetre = 1000;
    drawPageMarks(dc, sheet, place.zoom * unitsPerMillimetre, marks);
}

bool V3ViewScene::draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const {
    drawSheet(dc, part);
    if (!page) return true;
    V3PagePass pass{document, *page, device};
    pass.onlyPrintable = false;
    pass.onlyVisible = true;
    pass.goesOn = goesOn;
    return paintPage(pass, dc, place.finer(1, {part.left, part.top}), {0, 0, part.width(), part.height()});
}

// ---- marks ----------------------------------------------------------------------------------------------------------

namespace {
void drawGridDots(HDC dc, const CV3Mapper& mapper, const CV3DocumentSettings& settings) {
    constexpr int nearest = 4; // pixels
    constexpr COLORREF grey = 0xC0C0C0;
    if (settings.gridX < 1 || settings.gridY < 1) return;
    const SIZE step = mapper.DocToDeviceSize({settings.gridX, settings.gridY});
    if (step.cx < nearest || step.cy < nearest) return;
    const RECT area = mapper.DeviceToDocRect(mapper.GetDeviceRect());
    const POINT origin = mapper.GetRulerOrigin();
    const GridLines columns(area.left, area.right, origin.x, settings.gridX);
    GridLines(area.top, area.bottom, origin.y, settings.gridY).visit([&](LONG y) {
        const int row = mapper.DocToDeviceY(y);
        columns.visit([&](LONG x) { SetPixel(dc, mapper.DocToDeviceX(x), row, grey); });
    });
}

void drawGuides(HDC dc, const CV3Mapper& mapper, const CV3PageNode& page) {
    const RECT visible = mapper.DeviceToDocRect(mapper.GetDeviceRect());
    for (const auto& guide : page->guides)
        guide->object->Draw(dc, mapper, visible, false);
}
} // namespace

void drawViewMarks(HDC dc, const CV3Mapper& mapper, const CV3DocData& document, const CV3PageNode& page,
                   uint32_t flags) {
    if (flags & V3Draw::gridDots) drawGridDots(dc, mapper, document.settings);
    const CV3PageNode& master = document.GetMasterPage();
    if (flags & V3Draw::masterGuides) drawGuides(dc, mapper, master);
    // On the master page itself, its guides depend on masterGuides alone; otherwise they would be
    // drawn twice.
    if (flags & V3Draw::guides && &page != &master) drawGuides(dc, mapper, page);
    if (flags & V3Draw::selection) drawSelection(dc, mapper, document, page);
    const V3Editor* const editor = document.editor.get();
    // The mappers are compared by address, so the editor's view must pass its own mapper and not a
    // copy of it.
    if (editor && editor->view.GetPage().get() == &page &&
        (flags & V3Draw::handles || &editor->view.GetMapper() == &mapper))
        editor->DrawMarks(dc, mapper);
}
