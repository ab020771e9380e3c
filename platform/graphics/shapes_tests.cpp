// Draws shapes on small bitmaps and compares them pixel by pixel with the expected ones.
#include <gtest/gtest.h>

#include "platform/graphics/test_canvas.h"

namespace {

// Each picture has a character per pixel and a bar between rows: # is ink, o is paint and a dot is
// ground. Every case gets a new canvas of 6 by 4 pixels, so selected objects and modes don't
// affect the next one.
TEST(Shapes, TouchExactlyTheirPixels) {
    struct Case {
        const char* name;
        std::function<void(HDC)> draw;
        std::string expected;
    };
    const HPEN none = GetStockPen(StockPen::Null);
    const Case cases[] = {
        {"a line leaves out its last pixel",
         [](HDC dc) {
             MoveToEx(dc, 1, 1);
             LineTo(dc, 4, 1);
         },
         "......|.###..|......|......"},
        {"a rectangle leaves out right and bottom", [](HDC dc) { Rectangle(dc, 1, 0, 5, 4); },
         ".####.|.#oo#.|.#oo#.|.####."},
        {"without a pen it is one pixel smaller",
         [=](HDC dc) {
             SelectObject(dc, none);
             // Covers columns 1 to 3 and rows 0 to 2, because the round box path of runsOf() takes
             // one column and one row away without a pen.
             Rectangle(dc, 1, 0, 5, 4);
         },
         ".ooo..|.ooo..|.ooo..|......"},
        {"a filled rectangle needs no pen",
         [](HDC dc) {
             FillRect(dc, {1, 0, 5, 4}, CurrentBrush(dc));
         },
         ".oooo.|.oooo.|.oooo.|.oooo."},
        {"pixels on the box's right side are the pen's", [](HDC dc) { Ellipse(dc, 0, 0, 6, 4); },
         ".####.|#oooo#|#oooo#|.####."},
        {"a wide pen lies around the line",
         [](HDC dc) {
             // Two rows are covered. The pen's round ends reach to columns 1 and 4 in the lower
             // row only.
             SelectObject(dc, CreatePen(PS_SOLID, 2, TestCanvas::ink));
             MoveToEx(dc, 2, 2);
             LineTo(dc, 4, 2);
         },
         "......|..##..|.####.|......"},
        {"flat caps end at the points",
         [](HDC dc) {
             SelectObject(dc, ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_FLAT, 3, TestCanvas::ink));
             MoveToEx(dc, 1, 1);
             LineTo(dc, 4, 1);
         },
         ".###..|.###..|.###..|......"},
        {"a pen inside of the frame",
         [](HDC dc) {
             SelectObject(dc, CreatePen(PS_INSIDEFRAME, 2, TestCanvas::ink));
             // Two pixels from each side of a box 4 pixels high meet in the middle, so no paint
             // remains visible.
             Rectangle(dc, 0, 0, 6, 4);
             FillSolidRect(dc, {5, 3, 6, 4}, TestCanvas::ground);
         },
         "######|######|######|#####."},
        {"dots, with gaps in the background colour",
         [](HDC dc) {
             // Dashes and gaps are 3 pixels long here. The first line fills its gaps with the
             // background colour; the second, in transparent mode, leaves them alone. Both begin
             // with a full dash.
             SelectObject(dc, CreatePen(PS_DOT, 1, TestCanvas::ink));
             SetBkColor(dc, TestCanvas::paint);
             MoveToEx(dc, 0, 0);
             LineTo(dc, 6, 0);
             SetBkMode(dc, TRANSPARENT);
             MoveToEx(dc, 0, 2);
             LineTo(dc, 6, 2);
         },
         "###ooo|......|###...|......"},
        {"a path's hole stays free",
         [](HDC dc) {
             BeginPath(dc);
             // Filling a path leaves out the right column and bottom row too, so this box reaches
             // only to column 4 and row 3. The square inside it is a hole under the default
             // even-odd rule.
             Rectangle(dc, 0, 0, 6, 5);
             MoveToEx(dc, 2, 1);
             LineTo(dc, 4, 1);
             LineTo(dc, 4, 3);
             LineTo(dc, 2, 3);
             CloseFigure(dc);
             EndPath(dc);
             EXPECT_TRUE(FillPath(dc));
             // Filling uses up the path, so a second call has nothing to fill.
             EXPECT_FALSE(FillPath(dc));
         },
         "ooooo.|oo..o.|oo..o.|ooooo."},
        {"a path as clip",
         [](HDC dc) {
             BeginPath(dc);
             // The line is left open; the clip closes it and lets through columns 1 to 3 of rows 1
             // and 2.
             Polyline(dc, std::vector<POINT>{{1, 1}, {4, 1}, {4, 3}, {1, 3}});
             EndPath(dc);
             SelectClipPath(dc, RGN_COPY);
             FillRect(dc, {0, 0, 9, 9}, CurrentBrush(dc));
             SelectClipRgn(dc, nullptr);
         },
         "......|.ooo..|.ooo..|......"},
        {"flood fill stops at corners",
         [](HDC dc) {
             SelectObject(dc, GetStockBrush(StockBrush::Null));
             Polygon(dc, std::vector<POINT>{{0, 2}, {2, 0}, {4, 2}, {2, 4}});
             SelectObject(dc, CreateSolidBrush(TestCanvas::paint));
             // The sides of the diamond touch only diagonally. A fill that also went to diagonal
             // neighbours would leak out through them.
             ExtFloodFill(dc, 2, 2, TestCanvas::ink, false);
             // In this mode the start pixel must have the given colour, but the fill before has
             // already painted it, so the call fails.
             EXPECT_FALSE(ExtFloodFill(dc, 2, 2, TestCanvas::ground, true));
         },
         "..#...|.#o#..|#ooo#.|.#o#.."},
        {"a quarter of a pie",
         [](HDC dc) {
             SelectObject(dc, GetStockPen(StockPen::Null));
             // The ellipse has its centre at 0, 6, so only its upper right quarter is on the
             // canvas. The two rays point slightly beyond that quarter, and the arc runs
             // counterclockwise between them.
             Pie(dc, -6, 0, 6, 12, 10, 5, -1, -10);
         },
         "......|ooo...|oooo..|ooooo."},
        {"a polygon closes itself",
         [](HDC dc) {
             // The third side, from 3, 3 back to 0, 0, gives the diagonal of ink.
             Polygon(dc, std::vector<POINT>{{0, 0}, {3, 0}, {3, 3}});
         },
         "####..|.#o#..|..##..|...#.."},
    };
    for (const Case& test : cases) {
        TestCanvas canvas(6, 4);
        test.draw(canvas.dc);
        // A failed case doesn't stop the loop, and its name tells which one it was.
        EXPECT_EQ(canvas.picture(), test.expected) << test.name;
    }
}

} // namespace
