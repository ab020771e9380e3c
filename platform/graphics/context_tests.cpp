// The state of contexts, their mapping, and contexts on windows.
#include "platform/graphics/context.h"

#include <cstring>
#include <gtest/gtest.h>
#include <thread>

#include "platform/graphics/target.h"
#include "platform/graphics/test_canvas.h"

namespace {

// Each metric case is one inch by half an inch, which is 96 by 48 pixels at 96 dots per inch. The
// y axis points up in these modes, so the device y is negative, while MM_TEXT keeps the sign.
TEST(Contexts, MapUnitsToPixelsAndBack) {
    struct Case {
        int mode;
        POINT logical, device;
    };
    const Case cases[] = {
        {MM_TEXT, {10, -3}, {10, -3}},          {MM_LOMETRIC, {254, 127}, {96, -48}},
        {MM_HIMETRIC, {2540, 1270}, {96, -48}}, {MM_LOENGLISH, {100, 50}, {96, -48}},
        {MM_HIENGLISH, {1000, 500}, {96, -48}}, {MM_TWIPS, {1440, 720}, {96, -48}},
    };
    TestCanvas canvas(10, 10);
    for (const Case& test : cases) {
        SetMapMode(canvas.dc, test.mode);
        POINT points[] = {test.logical};
        LPtoDP(canvas.dc, points);
        EXPECT_EQ(points[0], test.device) << test.mode;
        DPtoLP(canvas.dc, points);
        EXPECT_EQ(points[0], test.logical) << test.mode;
    }
}

TEST(Contexts, FreeExtentsRoundAlikeForEveryOrigin) {
    TestCanvas canvas(10, 10);
    SetMapMode(canvas.dc, MM_TEXT);
    SetMapMode(canvas.dc, MM_ANISOTROPIC);
    EXPECT_TRUE(SetWindowExtEx(canvas.dc, 1000, 1000));
    EXPECT_TRUE(SetViewportExtEx(canvas.dc, 333, -77));
    // An extent of 0 is refused and must leave the earlier extents in force: the loop below still
    // expects the scale 333 / 1000.
    EXPECT_FALSE(SetWindowExtEx(canvas.dc, 0, 5));
    for (int x = -3000; x < 3000; x += 7) {
        SetViewportOrgEx(canvas.dc, 0, 0);
        POINT first[] = {{x, x}}, second[] = {{x, x}};
        LPtoDP(canvas.dc, first);
        SetViewportOrgEx(canvas.dc, 500, -400);
        LPtoDP(canvas.dc, second);
        ASSERT_EQ(second[0].x - first[0].x, 500);
        ASSERT_EQ(second[0].y - first[0].y, -400);
        // Rounds to the nearest pixel on both sides of zero: -2993 * 0.333 is -996.669 and gives
        // -997, where cutting off the fraction would give -996. The origin must be added after
        // rounding, or the differences above would vary by a pixel.
        ASSERT_EQ(first[0].x, int(std::floor(x * 0.333 + 0.5)));
    }
    // The smaller scale counts for both directions.
    SetMapMode(canvas.dc, MM_ISOTROPIC);
    SetWindowExtEx(canvas.dc, 100, 100);
    SetViewportExtEx(canvas.dc, 400, 200);
    SetViewportOrgEx(canvas.dc, 0, 0);
    // The scales would be 400 / 100 = 4 across and 200 / 100 = 2 down. Both directions use 2, so
    // 100 becomes 200.
    POINT corner[] = {{100, 100}};
    LPtoDP(canvas.dc, corner);
    EXPECT_EQ(corner[0], (POINT{200, 200}));
    // Results beyond the range of int give its limit.
    SetViewportExtEx(canvas.dc, INT32_MAX, INT32_MAX);
    POINT far[] = {{INT32_MAX, INT32_MIN}};
    LPtoDP(canvas.dc, far);
    // Mapped coordinates stop at 2^30 - 1 in both directions, so even the difference of the two
    // extremes, 2^31 - 2, still fits into an int.
    EXPECT_EQ(far[0], (POINT{(1 << 30) - 1, 1 - (1 << 30)}));
    EXPECT_TRUE(Rectangle(canvas.dc, INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX));
    EXPECT_TRUE(Ellipse(canvas.dc, INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX));
    EXPECT_TRUE(LineTo(canvas.dc, INT32_MIN, INT32_MAX));
}

TEST(Contexts, SaveAndRestoreEverything) {
    TestCanvas canvas(10, 10), other(4, 4);
    HRGN clip = CreateRectRgn(1, 1, 5, 5), found = CreateRectRgn(0, 0, 0, 0);
    // 0 means that no clip is set, 1 that `found` has received a copy of it.
    EXPECT_EQ(GetClipRgn(canvas.dc, found), 0);
    SelectClipRgn(canvas.dc, clip);
    SetTextColor(canvas.dc, RGB(1, 2, 3));
    EXPECT_EQ(SaveDC(canvas.dc), 1);
    SelectObject(canvas.dc, GetStockPen(StockPen::Null));
    SetROP2(canvas.dc, R2_NOT);
    SelectClipRgn(canvas.dc, nullptr);
    MoveToEx(canvas.dc, 7, 8);
    EXPECT_EQ(SaveDC(canvas.dc), 2);
    SetTextColor(canvas.dc, 0);
    SelectObject(canvas.dc, other.bitmap);
    // Only two states are saved, so 3 is refused and changes nothing.
    EXPECT_FALSE(RestoreDC(canvas.dc, 3));
    // With two saved states, -2 means the first. Restoring it also discards the second, so the
    // following -1 finds nothing.
    EXPECT_TRUE(RestoreDC(canvas.dc, -2));
    EXPECT_FALSE(RestoreDC(canvas.dc, -1));
    EXPECT_EQ(CurrentPen(canvas.dc), canvas.pen);
    EXPECT_EQ(CurrentBitmap(canvas.dc), canvas.bitmap);
    EXPECT_EQ(GetROP2(canvas.dc), R2_COPYPEN);
    EXPECT_EQ(GetTextColor(canvas.dc), RGB(1, 2, 3));
    // Starts with a value that differs from the expected one, so that a call that writes nothing
    // is noticed. The first save came before MoveToEx(), hence the position (0, 0).
    POINT position{9, 9};
    GetCurrentPositionEx(canvas.dc, &position);
    EXPECT_EQ(position, POINT{});
    EXPECT_EQ(GetClipRgn(canvas.dc, found), 1);
    EXPECT_TRUE(EqualRgn(clip, found));
    Rectangle(canvas.dc, 0, 0, 10, 10);
    EXPECT_EQ(canvas.at(4, 4), 'o');
    EXPECT_EQ(canvas.at(5, 4), '?') << "outside of the clip nothing can be read";
    DeleteObject(clip);
    DeleteObject(found);
}

TEST(Contexts, SelectGivesBackWhatWasThereAndSurvivesDeletedHandles) {
    TestCanvas canvas(6, 2);
    HBRUSH brush = CreateSolidBrush(TestCanvas::paint);
    EXPECT_EQ(SelectObject(canvas.dc, brush), canvas.brush);
    // Deleting a selected brush ends its handle at once, but the context still holds the object,
    // so PatBlt() below goes on painting with it. The dead handle can't be selected again, yet it
    // is still returned as the previous one.
    EXPECT_TRUE(DeleteObject(brush));
    EXPECT_FALSE(DeleteObject(brush));
    PatBlt(canvas.dc, 0, 0, 6, 2, PATCOPY);
    EXPECT_EQ(canvas.at(3, 1), 'o');
    EXPECT_EQ(SelectObject(canvas.dc, brush), nullptr);
    EXPECT_EQ(SelectObject(canvas.dc, canvas.brush), brush);
    // Deleting a stock object reports success without effect: the pen can be selected afterwards.
    EXPECT_TRUE(DeleteObject(GetStockPen(StockPen::Black)));
    EXPECT_TRUE(SelectObject(canvas.dc, GetStockPen(StockPen::Black)));
    EXPECT_EQ(SelectObject(HDC(nullptr), canvas.brush), nullptr);
    EXPECT_FALSE(LineTo(nullptr, 1, 1));
}

// A window that occupies a part of a larger buffer and is partly covered by another window.
TEST(Contexts, KeepNoRowsOfAClipThatLieFarAway) {
    TestCanvas canvas(6, 4);
    BeginPath(canvas.dc);
    // The triangle is about three pixels wide and moves one pixel to the right with each row, for
    // ten million rows. A clip with a rectangle for each row would be huge, so only rows near the
    // canvas may be kept.
    Polyline(canvas.dc, std::vector<POINT>{{1, 0}, {4, 0}, {10'000'000, 10'000'000}});
    EndPath(canvas.dc);
    EXPECT_TRUE(SelectClipPath(canvas.dc, RGN_COPY));
    HRGN clip = CreateRectRgn(0, 0, 0, 0);
    EXPECT_EQ(GetClipRgn(canvas.dc, clip), 1);
    EXPECT_LT(GetRgnRects(clip).size(), 100'000u);
    DeleteObject(clip);
    FillRect(canvas.dc, {0, 0, 9, 9}, CurrentBrush(canvas.dc));
    SelectClipRgn(canvas.dc, nullptr);
    EXPECT_EQ(canvas.picture(), ".ooo..|..ooo.|...ooo|....oo");
}

TEST(Targets, DrawOnTheirPartOnlyAndTellWhatTheyTouched) {
    TestCanvas buffer(12, 8, 32, true);
    std::vector<RECT> touched;
    auto base = std::make_shared<Region>(RECT{2, 2, 10, 7});
    *base -= Region(RECT{7, 2, 10, 4});
    auto lock = std::make_shared<std::recursive_mutex>();
    // The context's origin is at (2, 1) of the buffer, while the base region and the reported
    // boxes are in pixels of the buffer.
    ContextOptions options{{2, 1}, base, [&](const RECT& box) { touched.push_back(box); }, lock};
    HDC dc = createContextOn(buffer.pixels, options);
    SelectObject(dc, buffer.brush);
    SelectObject(dc, buffer.pen);
    Rectangle(dc, -1, 1, 7, 5); // rows 1, 2 to 9, and 6 of the buffer
    EXPECT_EQ(
        buffer.picture(),
        "............|............|..#####.....|..ooooo.....|..oooooo#...|..#######...|............|............");
    ASSERT_EQ(touched.size(), 1u);
    // The rectangle covers (1, 2) to (9, 6) of the buffer. The base region begins at column 2,
    // which cuts the left edge.
    EXPECT_EQ(touched[0], (RECT{2, 2, 9, 6}));

    HRGN region = CreateRectRgn(0, 0, 1, 1);
    // The base region is not a clip that the caller has selected, so none is reported.
    // GetClipBox() does count it, moved by the origin: (2, 2, 10, 7) less (2, 1) gives (0, 1, 8,
    // 6).
    EXPECT_EQ(GetClipRgn(dc, region), 0);
    RECT box;
    EXPECT_EQ(GetClipBox(dc, &box), COMPLEXREGION);
    EXPECT_EQ(box, (RECT{0, 1, 8, 6}));
    DeleteObject(region);

    // The buffer stays opaque whatever is copied into it, and a copy within it reads the buffer.
    TestCanvas clear(3, 3);
    std::memset(clear.pixels->bits, 0, clear.pixels->byteCount());
    BitBlt(dc, 0, 4, 2, 1, clear.dc, 0, 0, SRCCOPY);
    // The fourth byte of a pixel is its alpha. The source has 0 there.
    EXPECT_EQ(buffer.pixels->row(5)[4 * 2 + 3], 0xFF);
    BitBlt(dc, 1, 3, 5, 1, dc, 0, 2, SRCCOPY);
    // A row of the picture takes 13 characters, 12 pixels and a separator, so this is row 4.
    EXPECT_EQ(buffer.picture().substr(13 * 4, 12), "..oooooo#...");

    // Without a base region the whole buffer can be drawn on, even the corner that was excluded
    // before.
    EXPECT_TRUE(moveContext(dc, buffer.pixels, {{0, 0}, nullptr, nullptr, lock}));
    SetPixel(dc, 0, 0, TestCanvas::ink);
    EXPECT_EQ(buffer.at(0, 0), '#');
    EXPECT_EQ(SelectObject(dc, clear.bitmap), nullptr) << "a window's context keeps its pixels";
    DeleteDC(dc);
}

// Each copy involves two contexts with a lock each, and the threads use them in opposite roles. If
// each thread held its target's lock while waiting for its source's, both could wait forever, and
// this test would hang in join() instead of failing.
TEST(Targets, TwoThreadsCopyCrosswise) {
    TestCanvas first(50, 50), second(50, 50);
    auto contextOn = [](TestCanvas& canvas) {
        return createContextOn(canvas.pixels, {{}, nullptr, nullptr, std::make_shared<std::recursive_mutex>()});
    };
    HDC a = contextOn(first), b = contextOn(second), c = CreateCompatibleDC(nullptr);
    auto copy = [](HDC to, HDC from) {
        for (int i = 0; i < 2000; ++i)
            BitBlt(to, 0, 0, 50, 50, from, 0, 0, SRCCOPY);
    };
    std::thread other(copy, a, b);
    copy(b, a);
    other.join();
    EXPECT_EQ(first.picture(), second.picture());
    for (HDC dc : {a, b, c})
        DeleteDC(dc);
}

} // namespace
