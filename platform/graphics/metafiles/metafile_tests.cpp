// Draws a picture directly and through metafiles; the results must be equal.
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>

#include "platform/base/bytes.h"
#include "platform/base/memory_use.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/text.h"

namespace {
constexpr int width = 200, height = 150;
using Picture = std::vector<uint32_t>;

// Runs the drawing on a fresh white bitmap and returns a copy of its pixels, so that two ways of
// drawing can be compared.
Picture draw(const std::function<void(HDC)>& what) {
    const HDC dc = CreateCompatibleDC(nullptr);
    BITMAPINFO info{};
    info.bmiHeader.biWidth = width;
    // A negative height puts the top row first, so pixel (x, y) is at y * width + x.
    info.bmiHeader.biHeight = -height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(info, &bits);
    SelectObject(dc, bitmap);
    FillSolidRect(dc, {0, 0, width, height}, RGB(255, 255, 255));
    what(dc);
    const auto* pixels = static_cast<const uint32_t*>(bits);
    // The bits belong to the bitmap, so they are copied before it is deleted.
    Picture picture(pixels, pixels + width * height);
    DeleteDC(dc);
    DeleteObject(bitmap);
    return picture;
}

int differences(const Picture& a, const Picture& b) {
    int count = 0;
    // Compares only the three colour bytes; the fourth has no meaning for these pictures. Both
    // pictures come from draw and so have the same size.
    for (size_t i = 0; i < a.size(); ++i)
        count += (a[i] ^ b[i]) & 0xFFFFFF ? 1 : 0;
    return count;
}

// Uses every kind of record once: pens, brushes, shapes, paths, clips, regions, pictures, text, raster modes.
void drawScene(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    const HPEN wide = CreatePen(PS_SOLID, 3, RGB(200, 30, 30)), dashed = CreatePen(PS_DASH, 1, RGB(0, 0, 160));
    const HBRUSH yellow = CreateSolidBrush(RGB(250, 220, 90)), hatched = CreateHatchBrush(HS_DIAGCROSS, 0x8000);
    SelectObject(dc, wide);
    SelectObject(dc, yellow);
    Rectangle(dc, 5, 5, 45, 30);
    SelectObject(dc, hatched);
    Ellipse(dc, 50, 5, 90, 30);
    SelectObject(dc, dashed);
    RoundRect(dc, 95, 5, 135, 30, 10, 10);
    // The outline crosses itself, so its middle stays empty in the default fill mode. The second
    // star, 40 to the right, is drawn with WINDING and has a filled middle; a lost mode record
    // would show.
    std::vector<POINT> star{{20, 35}, {30, 65}, {5, 47}, {35, 47}, {10, 65}};
    SelectObject(dc, yellow);
    Polygon(dc, star);
    SetPolyFillMode(dc, WINDING);
    for (POINT& point : star)
        point.x += 40;
    Polygon(dc, star);
    MoveToEx(dc, 90, 40);
    LineTo(dc, 130, 60);

    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(source, 8, 8);
    SelectObject(source, bitmap);
    // Each of the 64 pixels gets its own colour, so a shifted or mirrored copy can't pass for the
    // right one.
    for (int i = 0; i < 64; ++i)
        SetPixel(source, i % 8, i / 8, RGB(i % 8 * 32, i / 8 * 32, 128));
    StretchBlt(dc, 140, 5, 24, 24, source, 0, 0, 8, 8, SRCCOPY);
    StretchBlt(dc, 190, 5, -24, 24, source, -2, 0, 8, 6, SRCINVERT); // mirrored, and partly outside of the source
    // The source is gone before the recording ends, so the metafile must hold the pixels itself.
    DeleteDC(source);
    DeleteObject(bitmap);

    SaveDC(dc);
    const HRGN triangle = CreatePolygonRgn(std::vector<POINT>{{5, 80}, {65, 80}, {35, 130}}, WINDING);
    SelectClipRgn(dc, triangle);
    // Seven stripes, 5 wide with gaps of 5, that reach beyond the triangle on all sides but are
    // cut by it.
    for (int x = 0; x < 70; x += 10)
        FillSolidRect(dc, {x, 75, x + 5, 140}, RGB(x * 3, 80, 200));
    RestoreDC(dc, -1);
    DeleteObject(triangle);

    SaveDC(dc);
    BeginPath(dc);
    Ellipse(dc, 148, 124, 198, 149);
    EndPath(dc);
    // The clip is an ellipse with a small hole. The gradient below covers a larger box, so it
    // shows if either the path or the hole gets lost.
    SelectClipPath(dc, RGN_AND);
    ExcludeClipRect(dc, 170, 130, 175, 140);
    // These channels have 16 bits: 0xFF00 is full intensity, so the colour runs from red on the
    // left to blue on the right.
    const TRIVERTEX corners[] = {{145, 120, 0xFF00, 0, 0, 0}, {200, 150, 0, 0, 0xFF00, 0}};
    GradientFill(dc, corners, std::vector<DWORD>{0, 1}, GRADIENT_FILL_RECT_H);
    RestoreDC(dc, -1);
    // Leaves no mark on the picture; players have to step over it.
    GdiComment(dc, std::vector<uint8_t>{'n', 'o', 't', 'e'});

    BeginPath(dc);
    MoveToEx(dc, 75, 80);
    LineTo(dc, 115, 90);
    PolyBezierTo(dc, std::vector<POINT>{{130, 110}, {90, 130}, {75, 120}});
    CloseFigure(dc);
    EndPath(dc);
    StrokeAndFillPath(dc);
    // The result depends on what is already there, so the order of the records matters here, as it
    // does for the raster mode below.
    InvertRect(dc, {100, 100, 140, 120});
    SetROP2(dc, R2_NOTXORPEN);
    Ellipse(dc, 130, 60, 190, 100);
    SetROP2(dc, R2_COPYPEN);

    LOGFONT font;
    font.lfFaceName = "Inter";
    font.lfHeight = -12;
    SelectObject(dc, CreateFontIndirect(font));
    SetTextColor(dc, RGB(20, 20, 120));
    // In old metafiles, these letters need another character set.
    TextOut(dc, 130, 110, "\xC5\xBC\xC3\xB3\xC5\x82w 12");
}

// The window has the size of the picture, so a viewport of that size plays one unit per pixel. The
// caller deletes the metafile.
HMETAFILE recordScene() {
    const HDC dc = CreateMetaFile();
    SetWindowOrgEx(dc, 0, 0);
    SetWindowExtEx(dc, width, height);
    drawScene(dc);
    return CloseMetaFile(dc);
}

// Sets only the caller's half of the mapping; the window comes from the records. The mode goes
// first, because the extents have no effect in fixed modes.
void placeOn(HDC dc, int x, int y, int wide, int high) {
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportOrgEx(dc, x, y);
    SetViewportExtEx(dc, wide, high);
}

TEST(Metafiles, OldOnesGiveTheSamePictureAndTheSameBytes) {
    const HMETAFILE recorded = recordScene();
    const auto bits = GetMetaFileBitsEx(recorded);
    const HMETAFILE again = SetMetaFileBitsEx(bits);
    EXPECT_EQ(GetMetaFileBitsEx(again), bits);
    // Plays the metafile that was loaded from bytes, not the recorded one, so loading is tested as
    // well.
    const Picture played = draw([&](HDC dc) {
        placeOn(dc, 0, 0, width, height);
        EXPECT_TRUE(PlayMetaFile(dc, again));
    });
    EXPECT_LE(differences(played, draw(drawScene)), 2); // in old metafiles, the curves of paths end on whole units
    DeleteMetaFile(recorded);
    DeleteMetaFile(again);
}

// Their coordinates have 16 bits, and other programs don't read records with more points than 16 bits can count.
TEST(Metafiles, OldOnesHoldShapesThatReachFarOrHaveManyPoints) {
    const auto drawShapes = [](HDC dc) {
        // Without an outline, only the filled areas are compared.
        SelectObject(dc, GetStockPen(StockPen::Null));
        SelectObject(dc, GetStockBrush(StockBrush::Black));
        // These coordinates lie outside of -32768 to 32767, so the shape can't be stored as it is.
        Polygon(dc, std::vector<POINT>{{-90'000, 0}, {100'000, 100}, {100'000, 130}, {-90'000, 30}});
        std::vector<POINT> points;
        std::vector<int> counts;
        // 40 rings with 2 outlines of 1200 points make 96000 points, more than a 16-bit count can
        // hold.
        for (int ring = 0; ring < 40; ++ring)
            for (const int inside : {0, 3}) { // each ring has a hole
                // Ring 12 is in the second row, third column: its outer square starts at (40, 90)
                // with side 15, its hole at (43, 93) with side 9.
                const int left = ring % 10 * 20 + inside, top = 70 + ring / 10 * 20 + inside, side = 15 - 2 * inside;
                const size_t first = points.size();
                // Repeating each corner 300 times raises the number of points without changing the
                // shape.
                for (const POINT corner : {POINT{0, 0}, {side, 0}, {side, side}, {0, side}})
                    points.insert(points.end(), 300, {left + corner.x, top + corner.y});
                counts.push_back(int(points.size() - first));
            }
        PolyPolygon(dc, points, counts);
    };
    const HDC dc = CreateMetaFile();
    SetWindowExtEx(dc, width, height);
    drawShapes(dc);
    const HMETAFILE metafile = CloseMetaFile(dc);
    const Picture played = draw([&](HDC target) {
        placeOn(target, 0, 0, width, height);
        EnumMetaFile(target, metafile, [&](HDC to, MetaHandles& handles, const MetaRecord& record) {
            // Two coordinates of two bytes for each of 65535 points: 262140.
            constexpr size_t most = 2 * 2 * UINT16_MAX; // bytes of the points
            EXPECT_LT(record.parameters.size(), most);
            return PlayMetaFileRecord(to, handles, record);
        });
    });
    EXPECT_LE(differences(played, draw(drawShapes)), 20) << "edges that were cut may differ";
    DeleteMetaFile(metafile);
}

TEST(Metafiles, OtherProgramsFindTheSameShapes) {
    const TestFolder folder;
    const HDC dc = CreateMetaFile();
    SetWindowExtEx(dc, width, height);
    Rectangle(dc, 5, 5, 65, 55);
    Ellipse(dc, 70, 5, 130, 55);
    Polygon(dc, std::vector<POINT>{{165, 5}, {185, 55}, {140, 23}, {190, 23}});
    MoveToEx(dc, 80, 70);
    LineTo(dc, 130, 120);
    TextOut(dc, 5, 128, "Hamburg");
    const HMETAFILE metafile = CloseMetaFile(dc);
    const auto bits = GetMetaFileBitsEx(metafile);
    DeleteMetaFile(metafile);
    ASSERT_TRUE(replaceFile(folder.path + "/a.wmf", asText(bits)));
    // Needs an external converter on the search path. If the command fails, the test is skipped.
    const std::string command = "cd '" + folder.path + "' && wmf2svg a.wmf > a.svg 2> errors";
    if (std::system(command.c_str()) != 0) GTEST_SKIP() << "nothing to compare with";
    // An unreadable result becomes empty text, in which none of the shapes are found.
    const std::string svg = readTextFile(folder.path + "/a.svg").valueOr("");
    for (const char* shape : {"<rect", "<ellipse", "<polygon", "<line", "Hamburg"})
        EXPECT_NE(svg.find(shape), svg.npos) << shape;
}

TEST(Metafiles, EnhancedOnesGiveTheSamePicture) {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    drawScene(dc);
    const HENHMETAFILE metafile = CloseEnhMetaFile(dc);
    RECT frame, bounds;
    ASSERT_TRUE(GetEnhMetaFileFrame(metafile, &frame, &bounds));
    // The right and bottom of the bounds belong to the picture, while a rectangle's don't, hence +
    // 1. The picture is then played at its original size and must match exactly.
    const RECT place{bounds.left, bounds.top, bounds.right + 1, bounds.bottom + 1};
    const Picture played = draw([&](HDC target) { EXPECT_TRUE(PlayEnhMetaFile(target, metafile, place)); });
    EXPECT_EQ(differences(played, draw(drawScene)), 0);
    DeleteEnhMetaFile(metafile);
}

TEST(Metafiles, BandsJoinWithoutSeams) {
    const HMETAFILE metafile = recordScene();
    // Each band plays the whole picture, moved up by the band's top. If positions were rounded
    // differently depending on the offset, rows would differ from those of the picture played at
    // once.
    constexpr int wide = 173, high = 331; // sizes that give no whole-number scale
    constexpr int bandHeight = 37;
    const auto playAt = [&](int top) {
        return draw([&](HDC dc) {
            placeOn(dc, 3, -top, wide, high);
            PlayMetaFile(dc, metafile);
        });
    };
    const Picture whole = playAt(0);
    // The tops are 0, 37, 74 and 111; the last two rows are left out, since a band from 148
    // wouldn't fit.
    for (int top = 0; top + bandHeight <= height; top += bandHeight) {
        const Picture band = playAt(top);
        // Row 0 of the band corresponds to row top of the whole picture.
        EXPECT_TRUE(std::equal(band.begin(), band.begin() + bandHeight * width, whole.begin() + top * width)) << top;
    }
    DeleteMetaFile(metafile);
}

TEST(Metafiles, CallersFollowThePlayingAndGetTheirStateBack) {
    const HMETAFILE metafile = recordScene();
    const Picture clipped = draw([&](HDC dc) {
        const HPEN pen = CurrentPen(dc);
        const HFONT font = CurrentFont(dc);
        // This clip is the caller's own. Outside of it, the pixels must stay white although the
        // scene sets and restores clips.
        IntersectClipRect(dc, 0, 0, 100, 75);
        POINT last;
        int widest = 0;
        EnumMetaFile(dc, metafile, [&](HDC target, MetaHandles& handles, const MetaRecord& record) {
            EXPECT_TRUE(PlayMetaFileRecord(target, handles, record)) << std::hex << record.function;
            GetCurrentPositionEx(target, &last);
            // Looks at the pen after each record, which shows that the callback sees the objects
            // in use while the metafile plays.
            widest = std::max(widest, GetPenInfo(CurrentPen(target))->width);
            return true;
        });
        // The end of the curve in drawScene; the ellipse and the text drawn after it don't move
        // the position.
        EXPECT_EQ(last, (POINT{75, 120}));
        EXPECT_EQ(widest, 3);
        EXPECT_EQ(CurrentPen(dc), pen);
        EXPECT_EQ(CurrentFont(dc), font);
    });
    // The picture's own clips must never extend that of the caller.
    for (int y = 0; y < height; ++y)
        for (int x = y < 75 ? 100 : 0; x < width; ++x)
            ASSERT_EQ(clipped[size_t(y * width + x)] & 0xFFFFFF, 0xFFFFFFu) << x << ' ' << y;
    DeleteMetaFile(metafile);
}

// Small files of other programs that were displayed wrongly or took gigabytes of memory.
TEST(Metafiles, ForeignOnesAreShownAsTheyAreMeant) {
    struct {
        const char* file;
        uint32_t color;
        int share; // percentage of the picture that is drawn on
    } cases[] = {{"wmf_fuzz/big_letters.wmf", 0, 12},
                 {"wmf_fuzz/six_fonts.wmf", 0, 13},
                 {"wmf_fuzz/placed_no_window.wmf", 0xFF0000, 45},
                 {"wmf_fuzz/empty_polygon.wmf", 0xFF0000, 50},
                 {"emf_fuzz/hatch.emf", 0xFF0000, 15},
                 {"emf_fuzz/mono2.emf", 0, 34},
                 {"emf_fuzz/noop.emf", 0xFF0000, 62},
                 {"emf_fuzz/rop_nop.emf", 0xFF0000, 62},
                 {"emf_fuzz/turned.emf", 0xFFFF00, 16},
                 {"emf_fuzz/turned_small.emf", 0x00FF00, 1},
                 {"emf_fuzz/small_device.emf", 0x729FCF, 97},
                 {"emf_fuzz/level_line.emf", 0x3465A4, 1}};
    // Measured once before all files, so the limit at the end applies to their sum.
    const size_t before = memoryInUse();
    for (const auto& [file, color, share] : cases) {
        const std::string path = std::string("platform/graphics/metafiles/fixtures/") + file;
        const std::string bytes = readTextFile(path).valueOr("");
        const std::span<const uint8_t> bits = asBytes(bytes);
        const Picture picture = draw([&](HDC dc) {
            // Keeps the drawing within 100 x 100 pixels, so a count of pixels divided by 100 is a
            // percentage.
            IntersectClipRect(dc, 0, 0, 100, 100);
            // The enhanced form is tried first; it gives null for old metafiles, which are then
            // loaded below.
            if (const HENHMETAFILE enhanced = SetEnhMetaFileBits(bits)) {
                PlayEnhMetaFile(dc, enhanced, {0, 0, 100, 100});
                DeleteEnhMetaFile(enhanced);
                return;
            }
            const HMETAFILE old = SetMetaFileBitsEx(bits);
            EXPECT_TRUE(old) << file;
            placeOn(dc, 0, 0, 100, 100);
            PlayMetaFile(dc, old);
            DeleteMetaFile(old);
        });
        const auto count = std::ranges::count_if(picture, [&](uint32_t pixel) { return (pixel & 0xFFFFFF) == color; });
        EXPECT_NEAR(double(count) / 100, share, 1) << file;
    }
    // 100 << 20 bytes are 100 MiB.
    EXPECT_LT(memoryInUse(), before + (100 << 20));
}

TEST(Metafiles, DamagedOnesShowWhatIsWhole) {
    const HMETAFILE metafile = recordScene();
    const auto bits = GetMetaFileBitsEx(metafile);
    DeleteMetaFile(metafile);
    // The header takes 18 bytes: 17 cut it short, and 20 leave only the start of a record after
    // it.
    for (size_t size : {size_t(0), size_t(17), size_t(20)})
        EXPECT_EQ(SetMetaFileBitsEx(std::span(bits).first(size)), nullptr) << size;
    // The bytes of an old metafile have no enhanced header.
    EXPECT_EQ(SetEnhMetaFileBits(bits), nullptr);
    // A shortened file must still load and play the records that are whole.
    const HMETAFILE half = SetMetaFileBitsEx(std::span(bits).first(bits.size() / 2 + 1));
    const Picture begun = draw([&](HDC dc) {
        placeOn(dc, 0, 0, width, height);
        PlayMetaFile(dc, half);
    });
    // Pixel (20, 20) lies within the scene's first rectangle; the value is RGB(250, 220, 90).
    EXPECT_EQ(begun[20 * width + 20] & 0xFFFFFF, 0xFADC5Au); // the yellow rectangle
    DeleteMetaFile(half);

    // If no record sets the picture's size, the placement header determines it.
    const std::vector<uint8_t> placed = {
        0xD7, 0xCD, 0xC6, 0x9A, 0,    0, 0,  0, 0,   0, 100, 0, 50, 0, 0x60, 0, 0, 0, 0, 0, 0, 0, // 100 x 50
        1,    0,    9,    0,    0,    3, 19, 0, 0,   0, 0,   0, 7,  0, 0,    0, 0, 0,             // header
        7,    0,    0,    0,    0x1B, 4, 50, 0, 100, 0, 0,   0, 0,  0,                            // a rectangle
        3,    0,    0,    0,    0,    0};
    const HMETAFILE small = SetMetaFileBitsEx(placed);
    ASSERT_TRUE(small);
    const Picture picture = draw([&](HDC dc) {
        SelectObject(dc, GetStockBrush(StockBrush::Black));
        placeOn(dc, 0, 0, width, height);
        PlayMetaFile(dc, small);
    });
    // The rectangle fills the size given in the placement header, so it must cover the whole
    // bitmap and leave no pixel that isn't black.
    EXPECT_EQ(std::ranges::count_if(picture, [](uint32_t pixel) { return pixel & 0xFFFFFF; }), 0);
    DeleteMetaFile(small);
}
} // namespace
