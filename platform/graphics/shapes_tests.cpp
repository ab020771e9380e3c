// Shapes on small bitmaps, compared with what they should touch, pixel by pixel.
#include <gtest/gtest.h>

#include "platform/graphics/test_canvas.h"

namespace {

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
             Rectangle(dc, 1, 0, 5, 4);
         },
         ".ooo..|.ooo..|.ooo..|......"},
        {"a filled rectangle needs no pen",
         [](HDC dc) {
             FillRect(dc, {1, 0, 5, 4}, CurrentBrush(dc));
         },
         ".oooo.|.oooo.|.oooo.|.oooo."},
        {"a polygon closes itself",
         [](HDC dc) {
             Polygon(dc, std::vector<POINT>{{0, 0}, {3, 0}, {3, 3}});
         },
         "####..|.#o#..|..##..|...#.."},
    };
    for (const Case& test : cases) {
        Canvas canvas(6, 4);
        test.draw(canvas.dc);
        EXPECT_EQ(canvas.picture(), test.expected) << test.name;
    }
}

} // namespace
