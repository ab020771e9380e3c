/*
 * Checks marks by the pixels they leave on a bitmap. The first test compares the bounds of single
 * marks on a white ground with expected rectangles. The second paints a drawing, then draws its
 * selection twice in several states and expects the first pass to change the picture and the
 * second to restore it exactly.
 */
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/selection_marks.h"
#include "v3_engine/painting/test_painting.h"

namespace {
class Marks : public testing::Test {
protected:
    static constexpr int size = 200;
    const Canvas canvas{size, size};
    const HDC dc = canvas.dc();

    // Also called between the cases of a test, to wipe the mark before.
    void SetUp() override { FillSolidRect(dc, {0, 0, size, size}, white); }
    static constexpr COLORREF white = RGB(255, 255, 255);
    std::vector<uint32_t> pixels() const {
        std::vector<uint32_t> all;
        for (int y = 0; y < size; ++y)
            all.insert(all.end(), canvas.row(y), canvas.row(y) + size);
        return all;
    }
    // The bounds of all pixels that aren't white.
    RECT drawn() const {
        // The bounds include the outermost pixels, so the expected rectangles do too: {49, 49, 51,
        // 51} is three pixels wide, unlike a RECT for GDI, whose right and bottom edges lie
        // outside.
        CV3Bounds bounds;
        for (LONG y = 0; y < size; ++y)
            for (LONG x = 0; x < size; ++x)
                if (GetPixel(dc, x, y) != white) bounds.AddPoint({x, y});
        return {bounds.left, bounds.top, bounds.right, bounds.bottom};
    }
};

TEST_F(Marks, standAroundTheirPoints) {
    const std::pair<std::function<void()>, RECT> cases[] = {
        {[&] {
             drawMark(dc, {50, 50}, V3Mark::point);
         },
         {49, 49, 51, 51}},
        {[&] {
             drawMark(dc, {50, 50}, V3Mark::node);
         },
         {47, 47, 53, 53}},
        {[&] {
             drawCross(dc, {50, 50});
         },
         {45, 45, 55, 55}},
        {[&] {
             drawNodeMark(dc, {50, 50}, V3NodeMark::filled);
         },
         {47, 47, 52, 52}},
        {[&] {
             drawNodeMark(dc, {50, 50}, V3NodeMark::filledFirst);
         },
         {47, 47, 53, 53}},
        {[&] {
             drawNodeMark(dc, {50, 50}, V3NodeMark::filledEnd);
         },
         {47, 47, 53, 53}},
        {[&] {
             // The left, top and bottom come from the open node with reach 3, the right from the
             // handle: 90 + 2 = 92.
             drawHandleLine(dc, {50, 50}, {90, 50}, GetStockPen(StockPen::Black), V3HandleStart::open);
         },
         {47, 47, 92, 53}},
        {[&] {
             drawShape(dc, polygonPath({100, 100}, {150, 100}, 4));
         },
         {50, 50, 150, 150}},
        {[&] {
             // The right edge of the inner rectangle, 90, is already the first pixel of the frame,
             // so a width of 5 ends at 94.
             drawHatchedFrame(dc, {50, 50, 90, 90}, 5);
         },
         {45, 45, 94, 94}},
    };
    for (const auto& [draw, around] : cases) {
        SCOPED_TRACE(&around - &cases[0].second);
        SetUp();
        draw();
        EXPECT_EQ(drawn(), around);
    }
}

TEST_F(Marks, ofTheSelectionVanishWhenTheyAreDrawnAgain) {
    const auto old = loadOldDrawing("groups");
    CV3DocData& document = *old->GetData();
    CV3Mapper mapper(document.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres), {0, 0, size, size});
    // The page fills the bitmap without a margin, which matches the scale given to paintObjects()
    // below.
    mapper.SetView(document.GetMeasure().page, CV3Mapper::Margin::none);
    const auto page = document.pages.GetAt(1)->shared_from_this();
    document.selection.SelectAll(page);
    const CV3Bounds bounds = document.GetContentBounds(*page);
    // The states build on each other, since nothing is reset: `edited` is still `cells` when the
    // dragged frame is set.
    const std::function<void()> states[] = {[] {}, [&] { document.selection.edited = CV3Selection::Edited::text; },
                                            [&] { document.selection.edited = CV3Selection::Edited::cells; },
                                            [&] {
                                                document.selection.draggedFrame = Frame{POINT{bounds.left, bounds.top},
                                                                                        {bounds.right, bounds.top},
                                                                                        {bounds.right, bounds.bottom},
                                                                                        {bounds.left, bounds.bottom}};
                                            }};
    paintObjects(document, dc, double(size) / document.GetMeasure().page.width(), {.output = DrawDevice::inBitmap});
    // One copy serves all states, because each round has to end with these pixels.
    const auto before = pixels();
    for (const auto& enter : states) {
        enter();
        // The selection is on another page, so drawing it for the first page must leave no trace.
        drawSelection(dc, mapper, document, *document.pages.GetFirst());
        EXPECT_TRUE(pixels() == before);
        drawSelection(dc, mapper, document, *page);
        // Without this check, a function that draws nothing would pass the next one.
        EXPECT_FALSE(pixels() == before);
        drawSelection(dc, mapper, document, *page);
        EXPECT_TRUE(pixels() == before);
    }
}
} // namespace
