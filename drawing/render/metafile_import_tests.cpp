// Tests for importing metafiles: the resulting shapes must look the same.
#include <array>

#include <gtest/gtest.h>

#include "common/drawing/files.h"
#include "drawing/document/record_block.h"
#include "drawing/painting/canvas.h"
#include "drawing/render/metafile_import.h"
#include "drawing/render/test_sheet.h"
#include "platform/graphics/metafiles/test_shapes.h"

namespace {
// Checks that a metafile sent as a record becomes editable objects that look the same. A test
// gives a drawing function to importDrawn, which records it as an old or an enhanced metafile,
// passes it on through send, and paints the page onto a canvas of 200 x 200 pixels. The test then
// compares pixels, counts objects by kind, or records the page once more to inspect its outlines
// and texts. The parameterised tests get both formats, and three of them return at once for a
// format that doesn't suit them. Colours have red in the lowest byte, as in a COLORREF.
constexpr uint32_t white = 0xFFFFFF, red = 0x0000FF, blue = 0xFF0000;

// Sends a record with a metafile, like other code does, and places it in the middle of the page.
HRESULT send(const TestSheet& sheet, const void* handle, bool isEnhanced, const RECT& place, const RECT& extent) {
    constexpr uint32_t frameStart = 36, size = metafileReferenceStart + sizeof(MetafileReference);
    RecordBlock block(size);
    RecordWriter record(block.data(), recordMetafile, size);
    // Clockwise from the top left, with y growing downwards.
    const POINT corners[] = {
        {place.left, place.top}, {place.right, place.top}, {place.right, place.bottom}, {place.left, place.bottom}};
    record.put(frameStart, corners);
    // The empty second field is the way with the value 0, which is Group, so the objects arrive
    // inside one group.
    record.put(metafileReferenceStart, MetafileReference{isEnhanced, {}, handle, extent});
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    CRecordTarget* target = nullptr;
    file->CreateImportTarget(&target);
    // Success hands the metafile to the receiver, so a caller may delete the handle only after a
    // failure. The target is freed in both cases.
    const HRESULT result = file->PutRecord(block.header(), 0, target);
    file->FreeTarget(target);
    return result;
}

// The pen is centred on the outline, so its 4 units reach about 2 to each side: the left edge at x
// = 10 is red from about 8 to 12, and the blue filling starts behind it.
void drawPicture(HDC dc) {
    const HPEN pen = CreatePen(PS_SOLID, 4, red);
    const HBRUSH brush = CreateSolidBrush(blue);
    SelectObject(dc, pen);
    SelectObject(dc, brush);
    Rectangle(dc, 10, 10, 60, 60);
    Ellipse(dc, 100, 100, 190, 190);
    SelectObject(dc, GetStockPen(StockPen::Black));
    DeleteObject(pen);
    DeleteObject(brush);
}

class ImportedPictures : public testing::TestWithParam<bool> {
protected:
    // Records and imports a metafile of 200 x 200 pixels.
    void importDrawn(void (*draw)(HDC)) {
        const void* handle = nullptr;
        if (GetParam()) {
            // 200 * 2540 / 96 gives 5291, which is 200 pixels at 96 per inch. The frame is fixed
            // in advance, because otherwise it would shrink to what is drawn and the picture would
            // be scaled up.
            constexpr int frame = 200 * 2540 / 96; // in hundredths of a millimetre
            const RECT all = {0, 0, frame, frame};
            const HDC dc = CreateEnhMetaFile(nullptr, &all);
            draw(dc);
            handle = CloseEnhMetaFile(dc);
        } else {
            const HDC dc = CreateMetaFile();
            draw(dc);
            handle = CloseMetaFile(dc);
        }
        // The last rectangle is the window of an old metafile, while an enhanced one brings its
        // own frame. A failure here leaves only this function, and the calling test goes on with
        // an empty canvas.
        ASSERT_EQ(send(sheet, handle, GetParam(), place, {0, 0, 200, 200}), S_OK);
        const tagCOLORDATALITE paper = {0, white, 0};
        // The area that was filled by the import is mapped to the whole canvas, so a unit of the
        // drawing function is one pixel and tests can use the same coordinates for both.
        sheet.document->DrawPage(canvas.dc(), {0, 0, 200, 200}, {.source = place, .background = &paper});
    }
    int count(int kind) const {
        tagVNXDOCSTATISTICS statistics;
        sheet.document->GetStatistics(&statistics);
        return statistics.objects[kind];
    }
    void expect(const std::vector<std::tuple<int, int, uint32_t>>& pixels) const {
        for (const auto& [x, y, color] : pixels)
            EXPECT_EQ(GetPixel(canvas.dc(), x, y), color) << x << ", " << y;
    }

    // The order of these members matters: page is read from sheet, and place is computed from
    // page.
    const TestSheet sheet;
    const RECT page = *sheet.data().GetPageRect();
    // 200 * 25400 / 96 gives 52916 document units.
    static constexpr int side = 200 * 25400 / 96; // as many pixels of a screen
    const RECT place = {page.left, page.top, page.left + side, page.top + side};
    const Canvas canvas{200, 200};
};
INSTANTIATE_TEST_SUITE_P(MetafileImport, ImportedPictures, testing::Bool(),
                         [](const auto& info) { return info.param ? "Enhanced" : "Old"; });

// Each shape becomes one curve with both outline and filling, not one for each. The group comes
// from the way that send asks for.
TEST_P(ImportedPictures, BecomeShapes) {
    importDrawn(drawPicture);
    EXPECT_EQ(count(ObjectKind::curve), 2);
    EXPECT_EQ(count(ObjectKind::groupBegin), 1);
    expect({{5, 5, white}, {10, 30, red}, {35, 35, blue}, {80, 80, white}, {145, 145, blue}, {145, 101, red}});
}

TEST_P(ImportedPictures, KeepBitmapsWithTheirHolesAndClips) {
    importDrawn([](HDC dc) {
        // Draws 2 x 2 pixels as four cells of 40 x 40. The negative height makes the first row the
        // upper one.
        const auto stretch = [&](const std::array<uint32_t, 4>& pixels, int left, DWORD operation) {
            BITMAPINFO info{};
            info.bmiHeader = {
                .biSize = sizeof(BITMAPINFOHEADER), .biWidth = 2, .biHeight = -2, .biPlanes = 1, .biBitCount = 32};
            StretchDIBits(dc, left, 20, 80, 80, 0, 0, 2, 2, pixels.data(), info, operation);
        };
        constexpr uint32_t bottomUpBlue = 0x0000FF, bottomUpRed = 0xFF0000; // byte order in bitmaps
        // A picture with holes takes two steps. The mask keeps the paper where it is white and
        // blackens the rest, then the colours are added to the black cells. The upper right cell
        // becomes red and the lower left one blue, while the other two still show the paper.
        stretch({white, 0, 0, white}, 10, SRCAND);
        stretch({0, bottomUpRed, bottomUpBlue, 0}, 10, SRCPAINT);
        // The third picture spans 100 to 180, but the clip ends at 140, so just its red left
        // column remains and (160, 60) stays white.
        IntersectClipRect(dc, 100, 0, 140, 200);
        stretch({bottomUpRed, bottomUpBlue, bottomUpRed, bottomUpBlue}, 100, SRCCOPY);
    } // namespace
    );
    EXPECT_EQ(count(ObjectKind::bitmap), 3);
    expect({{20, 30, white}, {80, 30, red}, {20, 90, blue}, {80, 90, white}, {120, 60, red}, {160, 60, white}});
}

TEST_P(ImportedPictures, KeepCurvesAndWords) {
    importDrawn([](HDC dc) {
        SetBkMode(dc, TRANSPARENT);
        SelectObject(dc, GetStockBrush(StockBrush::Null));
        Ellipse(dc, 20, 20, 180, 100);
        LOGFONT font;
        font.lfFaceName = "Inter";
        // A negative height is that of the em, without the space above the letters.
        font.lfHeight = -30;
        SelectObject(dc, CreateFontIndirect(font));
        TextOut(dc, 20, 120, "Hello");
    });
    EXPECT_EQ(count(ObjectKind::text), 1);
    ASSERT_EQ(count(ObjectKind::curve), 1);
    HeardShapes heard;
    HENHMETAFILE again = nullptr;
    ASSERT_EQ(sheet.document->GetPageEnhMetafile(&again, {.source = place}), S_OK);
    // Played at 2000 x 2000, everything is ten times as large as drawn: the em of 30 becomes 300
    // and the start at 20 becomes 200. The ellipse has to come back as four curves, not as a
    // polygon with many corners.
    RecordEnhMetaFile(heard, again, {2000, 2000});
    DeleteEnhMetaFile(again);
    ASSERT_EQ(heard.shapes.size(), 1u);
    EXPECT_EQ(std::ranges::count(heard.shapes[0].outline.steps, Outline::Curve), 4);
    ASSERT_EQ(heard.texts.size(), 1u);
    EXPECT_EQ(heard.texts[0].text, "Hello");
    EXPECT_NEAR(heard.texts[0].em, 300, 3);
    EXPECT_NEAR(heard.texts[0].start.x, 200, 3);
}

TEST_P(ImportedPictures, KeepTheirLettersInPlace) {
    importDrawn([](HDC dc) {
        SetBkMode(dc, TRANSPARENT);
        SelectObject(dc, CreateFontIndirect({.lfHeight = -20, .lfFaceName = "Arial"}));
        // The distances of the formula place its letters at 20, 20 + 40 = 60 and 60 + 60 = 120,
        // too far apart for one text. The last distance only moves on from the final letter, so
        // even 30'000 must not stretch anything. Those of the word are close to the font's own, so
        // it stays whole.
        const int formula[] = {40, 60, 30'000}, word[] = {13, 11, 0};
        ExtTextOut(dc, 20, 40, 0, nullptr, "x+y", formula);
        ExtTextOut(dc, 20, 120, 0, nullptr, "Abc", word);
        // From here on, text starts at the current position and moves it along, and the
        // coordinates given to TextOut are ignored. The two pieces therefore adjoin and are
        // expected as one text.
        SetTextAlign(dc, TA_UPDATECP);
        MoveToEx(dc, 20, 160, nullptr);
        TextOut(dc, 0, 0, "In pie");
        TextOut(dc, 0, 0, "ces");
    });
    HeardShapes heard;
    HENHMETAFILE again = nullptr;
    ASSERT_EQ(sheet.document->GetPageEnhMetafile(&again, {.source = place}), S_OK);
    RecordEnhMetaFile(heard, again, {200, 200});
    DeleteEnhMetaFile(again);
    const std::tuple<std::string, double> expected[] = {
        {"x", 20}, {"+", 60}, {"y", 120}, {"Abc", 20}, {"In pieces", 20}};
    ASSERT_EQ(heard.texts.size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i) {
        const auto& [text, left] = expected[i];
        EXPECT_EQ(heard.texts[i].text, text);
        EXPECT_NEAR(heard.texts[i].start.x, left, 1) << text;
        EXPECT_NEAR(heard.texts[i].stretch, 1, 0.1) << text;
    }
}

TEST_P(ImportedPictures, FollowModesHatchesAndClips) {
    importDrawn([](HDC dc) {
        SelectObject(dc, GetStockPen(StockPen::Null));
        SelectObject(dc, CreateSolidBrush(red));
        // Without a pen, GDI leaves out the last column and row, so 101 ends the filling where 100
        // would with one.
        Rectangle(dc, 10, 10, 101, 101);
        SetROP2(dc, R2_NOP); // draws nothing
        Rectangle(dc, 0, 0, 200, 200);
        // Inverting red gives ~0x0000FF & 0xFFFFFF = 0xFFFF00 at (70, 70). The mask removes the
        // highest byte, which isn't part of the colour.
        SetROP2(dc, R2_NOT);
        Rectangle(dc, 50, 50, 91, 91);
        SetROP2(dc, R2_COPYPEN);
        // The background mode is still opaque, so the gaps between the hatch lines are filled with
        // this colour.
        SetBkColor(dc, blue);
        SelectObject(dc, CreateHatchBrush(HS_VERTICAL, red));
        Rectangle(dc, 110, 10, 191, 91);
        SelectObject(dc, CreateSolidBrush(blue));
        SetPolyFillMode(dc, WINDING); // the polygon has no hole
        Polygon(dc, std::vector<POINT>{{150, 105}, {175, 190}, {110, 135}, {190, 135}, {125, 190}});
        // The ellipse reaches down to 200, but the clip ends at 150: (55, 140) is filled and (55,
        // 160) is not.
        IntersectClipRect(dc, 10, 110, 100, 150);
        Ellipse(dc, 10, 110, 100, 200);
    });
    expect(
        {{20, 20, red}, {150, 150, blue}, {70, 70, ~red & white}, {5, 195, white}, {55, 140, blue}, {55, 160, white}});
    int lines = 0, gaps = 0;
    // The row has 76 pixels and a hatch line comes every 8, so about 9 are red and the others
    // blue.
    for (int x = 112; x < 188; ++x) {
        lines += GetPixel(canvas.dc(), x, 50) == red;
        gaps += GetPixel(canvas.dc(), x, 50) == blue;
    }
    EXPECT_NEAR(lines, 76 / 8, 2);
    EXPECT_GT(gaps, 50);
}

// The units of old metafiles may have any size.
TEST_P(ImportedPictures, HatchWhatIsDrawnInFineUnits) {
    if (GetParam()) return; // enhanced metafiles tell their size
    importDrawn([](HDC dc) {
        SetMapMode(dc, MM_ANISOTROPIC);
        // The spacing of the hatch must follow the size on the page. Counted in these units,
        // 30'000 / 8 = 3750 lines would merge into a solid area, while about 24 are expected.
        SetWindowExtEx(dc, 30'000, 30'000);
        SetBkMode(dc, TRANSPARENT);
        SelectObject(dc, CreateHatchBrush(HS_VERTICAL, red));
        Rectangle(dc, 0, 0, 30'000, 30'000);
    });
    int lines = 0;
    for (int x = 4; x < 196; ++x)
        lines += GetPixel(canvas.dc(), x, 100) != white;
    EXPECT_NEAR(lines, 192 / 8, 3);
}

TEST_P(ImportedPictures, FillWhatWindsTwice) {
    importDrawn([](HDC dc) {
        std::vector<POINT> twice;
        // Two turns of 120 points in all, with a radius that grows from 60 to almost 80. The
        // centre is wound around twice, so filling by the alternate rule would leave it empty.
        for (int degrees = 0; degrees < 720; degrees += 6) {
            const double angle = degrees * M_PI / 180, radius = 60 + degrees / 36.0;
            twice.push_back(
                {int(std::lround(100 + radius * std::cos(angle))), int(std::lround(100 + radius * std::sin(angle)))});
        }
        SetPolyFillMode(dc, WINDING);
        SelectObject(dc, GetStockPen(StockPen::Null));
        SelectObject(dc, CreateSolidBrush(blue));
        Polygon(dc, twice);
    });
    expect({{100, 100, blue}, {50, 100, blue}, {100, 150, blue}, {15, 15, white}});
}

TEST_P(ImportedPictures, ShowWhatIsMixedInARowAsOnePicture) {
    importDrawn([](HDC dc) {
        SelectObject(dc, CreateSolidBrush(red));
        Rectangle(dc, 0, 0, 200, 100);
        SetROP2(dc, R2_NOT);
        SelectObject(dc, CreatePen(PS_SOLID, 4, 0));
        // These 16 inverting lines must end up in one bitmap, not in one each. What lies between
        // them is kept: (35, 180) is midway between the ends at 30 and 40, and the pen reaches
        // only 2 to each side.
        for (int x = 20; x < 180; x += 10) {
            MoveToEx(dc, x, 20);
            LineTo(dc, x + 10, 180);
        }
    });
    EXPECT_EQ(count(ObjectKind::bitmap), 1);
    expect({{5, 50, red}, {100, 190, white}, {35, 180, white}});
}

// The dashes are longer than the pattern of a pen.
TEST_P(ImportedPictures, KeepLongDashesAndMiters) {
    if (!GetParam()) return; // old metafiles don't support such pens
    importDrawn([](HDC dc) {
        // From x = 10, the dashes cover 10 to 40, 60 to 90 and 110 to 140, which the pixels below
        // sample along with two gaps.
        const DWORD dashes[] = {30, 20};
        SelectObject(dc, ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 6, red, dashes));
        Polyline(dc, std::vector<POINT>{{10, 20}, {190, 20}});
        SelectObject(dc, ExtCreatePen(PS_GEOMETRIC | PS_JOIN_MITER, 6, blue));
        // The lines meet at such a sharp angle that the miter would be about 12 times the pen's
        // width. That exceeds 4, so the corner is cut off near x = 190 instead of reaching beyond
        // 220.
        SetMiterLimit(dc, 4);
        Polyline(dc, std::vector<POINT>{{10, 60}, {190, 75}, {10, 90}});
    });
    EXPECT_EQ(count(ObjectKind::curve), 2);
    expect({{15, 20, red}, {37, 20, red}, {50, 20, white}, {65, 20, red}, {100, 20, white}, {120, 20, red}});
    expect({{100, 67, blue}, {197, 75, white}}); // a longer corner is bevelled
}

TEST_P(ImportedPictures, KeepLinesThatRunAlongTheirClip) {
    if (!GetParam()) return; // old metafiles don't support paths
    importDrawn([](HDC dc) {
        SelectObject(dc, CreatePen(PS_SOLID, 6, red));
        SelectObject(dc, GetStockBrush(StockBrush::Null));
        // Called twice: first between BeginPath and EndPath, where it only adds to the path, then
        // to draw the same outlines along the edges of the clip.
        const auto ring = [dc] {
            Ellipse(dc, 20, 20, 180, 180);
            Ellipse(dc, 40, 70, 100, 130);
        };
        BeginPath(dc);
        ring();
        EndPath(dc);
        SelectClipPath(dc, RGN_AND);
        ring();
        MoveToEx(dc, 0, 100, nullptr);
        LineTo(dc, 200, 100);
    });
    expect({{157, 43, red}, {43, 43, red}, {43, 157, red}, {157, 157, red}, {100, 150, white}, {5, 5, white}});
    // The first four points lie on the inner circle, around (70, 100) with a radius of 30. The
    // straight line shows inside the ring, at x = 140, but not in the hole, at x = 70.
    expect({{49, 79, red}, {91, 79, red}, {91, 121, red}, {49, 121, red}, {140, 100, red}, {70, 100, white}});
}

TEST(MetafileImport, RefusesRecordsWithoutAPictureOrAPlace) {
    const TestSheet sheet;
    EXPECT_EQ(send(sheet, nullptr, true, {0, 0, 10, 10}, {}), E_INVALIDARG);
    const HDC dc = CreateMetaFile();
    const HMETAFILE empty = CloseMetaFile(dc);
    EXPECT_EQ(send(sheet, empty, false, {0, 0, 0, 0}, {}), E_INVALIDARG);
    // Deleting succeeds only for a valid handle, which shows that the refused call hasn't taken or
    // freed it.
    EXPECT_TRUE(DeleteMetaFile(empty)) << "it is still the sender's";
}
} // namespace
