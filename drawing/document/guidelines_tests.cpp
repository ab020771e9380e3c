/*
 * Tests guidelines through the document: editing them with a cursor, adding them from records,
 * drawing them and snapping points to them. Most tests start with a new TestDocument, whereas the
 * drawing test needs only a bitmap and a mapper. Expected positions follow from the distances,
 * tolerances and grid steps set in each test.
 */
#include "drawing/document/guidelines.h"

#include "drawing/document/guideline.h"
#include "drawing/document/notifications.h"
#include "drawing/document/record_block.h"
#include "drawing/document/test_document.h"
#include "drawing/painting/mapper.h"
#include "platform/graphics/gdi.h"

namespace {
using Guidelines = DocumentTest;

TEST_F(Guidelines, AreWalkedChangedAndFound) {
    TestDocument test;
    Holder<IVnxGuidelines> lines;
    ASSERT_EQ(test.document->GetGuidelines(lines.out()), S_OK);
    GuidelineCursor* cursor = nullptr;
    EXPECT_EQ(lines->OpenPageCursor(9, &cursor), E_INVALIDARG);
    ASSERT_EQ(lines->OpenPageCursor(0, &cursor), S_OK);
    // There are only the guidelines of the margins.
    EXPECT_EQ(lines->NextGuideline(cursor, nullptr, nullptr, nullptr), S_FALSE);

    CStdNode *first = nullptr, *second = nullptr, *found = nullptr;
    lines->AddGuideline(cursor, true, 100, &first);
    lines->AddGuideline(cursor, false, 120, &second);
    const POINT between = {110, 110};
    // Both lines are 10 units away from the point. The tolerance is inclusive here, unlike in
    // SnapTest(), and the line added first wins the tie.
    EXPECT_EQ(lines->FindGuideline(cursor, &between, 10, &found), S_OK);
    EXPECT_EQ(found, first);
    // With a tolerance of 9 neither line is near enough, and the result of the previous search
    // must be cleared.
    EXPECT_EQ(lines->FindGuideline(cursor, &between, 9, &found), S_FALSE);
    EXPECT_EQ(found, nullptr);
    // The change turns the horizontal line into a vertical one but keeps its node, so the pointer
    // stays valid.
    EXPECT_EQ(lines->ChangeGuideline(cursor, first, false, 300), S_OK);

    lines->ResetCursor(cursor);
    int horizontal = -1, position = -1;
    EXPECT_EQ(lines->NextGuideline(cursor, &found, &horizontal, &position), S_OK);
    EXPECT_EQ(found, first);
    EXPECT_EQ(horizontal, 0);
    EXPECT_EQ(position, 300);
    // After the deletion the cursor must still be usable and report that there are no more lines.
    EXPECT_EQ(lines->DeleteGuideline(cursor, second), S_OK); // the cursor's current guideline
    EXPECT_EQ(lines->NextGuideline(cursor, &found, nullptr, nullptr), S_FALSE);
    EXPECT_EQ(lines->DeleteGuideline(cursor, nullptr), E_INVALIDARG);
    lines->CloseCursor(cursor);
}

TEST_F(Guidelines, TravelInRecords) {
    TestDocument test;
    // A header of 28 bytes, 8 bytes for the count and the offset of the lines, and two lines of 16
    // bytes: 68 in all.
    constexpr uint32_t size = 28 + 8 + 2 * 16;
    RecordBlock block(size);
    RecordWriter record(block.data(), recordPageGuidelines, size);
    record.put(28, uint32_t(2));
    // The offset counts from the end of the header, so the first line is at 28 + 8 = 36 and the
    // second at 36 + 16 = 52.
    record.put(32, uint32_t(8));
    record.put(36, tagVNXGUIDELINE{tagVNXGUIDELINE::isHorizontal, 5, 0, 0});
    record.put(52, tagVNXGUIDELINE{tagVNXGUIDELINE::isBounded, 6, 7, 8});
    EXPECT_EQ(test.document->AddPageGuidelines(1, record.header()), S_OK);
    const CStdServer& lines = *pageOf(test.data().GetPage(1))->guidelines();
    ASSERT_EQ(lines.GetCount(), 2u);
    // In 32 bits, 0x10000002 * 16 wraps to 32, the length of two lines, so a check of the wrapped
    // length would accept the record.
    record.put(28, uint32_t(0x10000002)); // chosen so that the total length would overflow
    EXPECT_EQ(test.document->AddPageGuidelines(1, record.header()), E_INVALIDARG);
    // Three lines would need 28 + 8 + 48 = 84 bytes, but the record has only 68.
    record.put(28, uint32_t(3));
    EXPECT_EQ(test.document->AddPageGuidelines(1, record.header()), E_INVALIDARG);
    // Neither refused record may leave some of its lines behind.
    EXPECT_EQ(lines.GetCount(), 2u);
}

TEST_F(Guidelines, ShowInsideOfWhatIsSeen) {
    BITMAPINFO info = {};
    info.bmiHeader.biWidth = 20;
    info.bmiHeader.biHeight = -20;
    info.bmiHeader.biBitCount = 32;
    void* bits = nullptr;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateDIBSection(info, &bits);
    const auto old = SelectObject(dc, bitmap);
    const auto mapper = Holder<XVnxMapper>::take(new XVnxMapper);
    // Draws the line with rows 5 to 15 visible and counts the pixels of the given colour in the
    // whole bitmap.
    auto dots = [&](const CGuideLine& line, COLORREF color) {
        line.Draw(dc, *mapper, {0, 5, 20, 15}, false);
        int count = 0;
        for (int i = 0; i < 400; ++i)
            count += GetPixel(dc, i % 20, i / 20) == color;
        return count;
    };
    EXPECT_EQ(dots({5, true}, 0xFF0000), 0); // on the edge
    // The dots are at x = 0, 2, up to 20, but the last one is outside the bitmap, which leaves 10.
    EXPECT_EQ(dots({6, true}, 0xFF0000), 10);
    // The reversed ends 10 and 2 give dots at 2, 4, 6, 8 and 10, in the colour of bounded lines.
    EXPECT_EQ(dots({8, 10, 2, true}, 0xC000C0), 5);
    // The bitmap must be deselected first, as GDI doesn't delete one that is selected into a
    // device context.
    SelectObject(dc, old);
    DeleteObject(bitmap);
    DeleteDC(dc);
}

TEST_F(Guidelines, DrawPointsToThemselvesBeforeTheGrid) {
    TestDocument test;
    pageOf(test.data().GetPage(1))->AddGuideline(1000, false); // vertical
    test.data().SetGridVisible(true);
    test.data().SetGridStep(100, 100);
    // Zoom 0.5: 10 pixels are 20 units.
    const auto mapper = Holder<XVnxMapper>::take(new XVnxMapper(0.5, {}, {}, 7, {}, false));
    constexpr int none = IVnxDocument::notSnapped;
    // At x = 1019 the guideline at 1000 is 19 units away, below the limit of 20, and its distance
    // is reported without a sign. At 1020 it is too far, so the grid line at 1000 is taken, with
    // the signed distance 1000 - 1020 = -20. With flags 7 the point stays as it is.
    const struct {
        POINT in;
        uint32_t flags;
        HRESULT result;
        POINT out, distances;
    } cases[] = {
        {{1019, 250}, 0, S_OK, {1000, 300}, {19, 50}}, // in the middle between two lines: the one away from the origin
        {{1020, 249}, 0, S_OK, {1000, 200}, {-20, -49}},
        {{1019, 249}, IVnxDocument::notToGrid, S_OK, {1000, 252}, {19, 3}},
        {{1019, 249}, 7, S_FALSE, {1019, 249}, {none, none}},
    };
    for (const auto& each : cases) {
        POINT out, distances;
        EXPECT_EQ(test.document->SnapPoint({mapper.get(), 1, each.flags}, &each.in, &out, &distances), each.result);
        EXPECT_EQ(out, each.out) << each.in.x;
        EXPECT_EQ(distances, each.distances) << each.in.x;
    }

    const POINT near = {1019, 249};
    POINT free;
    // Two pauses and one resumption leave snapping paused, so the next call finds nothing to snap
    // to; only the second resumption ends the pause.
    for (const bool pause : {true, true, false}) // pauses may be nested
        test.document->PauseSnapping(IVnxDocument::notToGuidelines | IVnxDocument::notToGrid, pause);
    EXPECT_EQ(test.document->SnapPoint({mapper.get(), 1, IVnxDocument::notToPixels}, &near, &free, nullptr), S_FALSE);
    test.document->PauseSnapping(IVnxDocument::notToGuidelines | IVnxDocument::notToGrid, false);
    EXPECT_EQ(test.document->SnapPoint({mapper.get(), 1, 0}, &near, &free, nullptr), S_OK);
    EXPECT_EQ(free, (POINT{1000, 200}));

    const POINT in = {40, 60};
    // The result must stay on the line. On the diagonal, the point nearest to (40, 60) is (50,
    // 50), which is the result with flags 7; with the grid it moves on to (100, 100).
    const struct {
        POINT line[2], out;
        uint32_t flags;
    } lines[] = {
        {{{33, 0}, {33, 500}}, {33, 100}, 0}, // a vertical line keeps its x
        {{{0, 44}, {500, 44}}, {0, 44}, 0},
        {{{0, 0}, {500, 500}}, {100, 100}, 0},
        {{{0, 0}, {500, 500}}, {50, 50}, 7},
    };
    for (const auto& each : lines) {
        POINT out, offset;
        EXPECT_EQ(test.document->SnapPointOnLine({mapper.get(), 1, each.flags}, each.line, &in, &out, &offset), S_OK);
        EXPECT_EQ(out, each.out);
        // The offset leads from the input to the result: (-7, 40) in the first case.
        EXPECT_EQ(offset, (POINT{out.x - in.x, out.y - in.y}));
    }
    POINT out;
    // A request without a mapper and one for a page that the document doesn't have are both
    // refused.
    EXPECT_EQ(test.document->SnapPoint({}, &in, &out, nullptr), E_INVALIDARG);
    EXPECT_EQ(test.document->SnapPoint({mapper.get(), 5}, &in, &out, nullptr), E_INVALIDARG);
}
} // namespace
