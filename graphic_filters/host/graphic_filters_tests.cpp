/*
 * Tests reading, writing and settings through GetGraphicFilters(), and the parsing of format lists
 * directly. To judge an export, the same page is drawn twice, once into a PDF that another program
 * renders and once onto a canvas, and the pixels are compared. The other tests read small TIFF
 * files or broken ones and check pages, embedded sources and result codes. They need loadable
 * filter libraries.
 */
#include "common/graphic_filters.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "graphic_filters/host/filter_library.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/test_canvas.h"
#include "platform/graphics/text.h"

extern "C" GraphicFilters* GetGraphicFilters();

namespace {
// A relative path, so the tests depend on the working directory.
const std::string tiffs = "graphic_filters/import/tiffimport/fixtures/tiffimport_fuzz/";

// Draws the same content into a metafile and onto a canvas, so it must not depend on the kind of
// device context.
void drawPage(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    const CPen pen = CreatePen(PS_SOLID, 4, RGB(200, 30, 30));
    const CBrush yellow = CreateSolidBrush(RGB(250, 220, 90));
    SelectObject(dc, HPEN(pen));
    SelectObject(dc, HBRUSH(yellow));
    Rectangle(dc, 10, 10, 90, 60);
    SaveDC(dc);
    // Cuts the ellipse, which spans 100 to 180, at 140. The clipping lasts only until RestoreDC,
    // so the text and the bitmap are not affected.
    IntersectClipRect(dc, 100, 10, 140, 60);
    Ellipse(dc, 100, 10, 180, 60);
    RestoreDC(dc, -1);
    MoveToEx(dc, 10, 80);
    LineTo(dc, 180, 70);
    const CFont font = CreateFontIndirect({.lfHeight = -24, .lfFaceName = "Helvetica"});
    SelectObject(dc, HFONT(font));
    SetTextColor(dc, RGB(0, 90, 0));
    TextOut(dc, 10, 90, "Hamburg");
    const CBitmap bitmap = bitmapFromPixels(createPixels({2, 2, 24}));
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, HBITMAP(bitmap));
    SetPixel(source, 0, 0, RGB(0, 160, 0));
    SetPixel(source, 1, 0, RGB(160, 0, 160));
    StretchBlt(dc, 130, 90, 50, 40, source, 0, 0, 2, 2, SRCCOPY);
    DeleteDC(source);
    // Stock objects replace the pen, brush and font before the local ones go out of scope, as an
    // object should not be deleted while it is selected.
    SelectObject(dc, GetStockPen(StockPen::Null));
    SelectObject(dc, GetStockBrush(StockBrush::Null));
    SelectObject(dc, GetInterfaceFont());
}

// Counts the pixels that differ from another program's picture of the page by more than smooth edges.
int differences(HDC expected, const std::string& ppm, const SIZE& size) {
    std::ifstream in(ppm, std::ios::binary);
    std::string kind;
    int width = 0, height = 0, most = 0, different = 0;
    in >> kind >> width >> height >> most;
    // Skips the single whitespace character between the header and the binary pixels; without
    // this, each colour would be read one byte off.
    in.get();
    // If the picture is missing, the width stays 0 and the result is far above any tolerance, so
    // the comparison fails.
    if (width != size.cx || height != size.cy) return INT32_MAX;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const COLORREF color = GetPixel(expected, x, y);
            // The file stores red, green and blue in this order, and the declarations are
            // evaluated from left to right.
            const int red = in.get(), green = in.get(), blue = in.get();
            // Adds 1 if the three distances together exceed 200: white against a grey of 200 gives
            // 3 * 55 = 165 and is ignored, white against black gives 765 and counts.
            different += std::abs(red - GetRValue(color)) + std::abs(green - GetGValue(color)) +
                             std::abs(blue - GetBValue(color)) >
                         200;
        }
    return different;
}
} // namespace

TEST(GraphicFilters, writtenPagesLookTheSameElsewhere) {
    const TestFolder folder;
    constexpr SIZE size{192, 144};          // at 96 dpi
    // 5080 hundredths are 50.8 mm or 2 inches, as are 192 pixels at 96 dpi; 3810 are 1.5 inches,
    // as are 144 pixels.
    constexpr RECT frame{0, 0, 5080, 3810}; // the same size in hundredths of a millimetre
    const HDC recording = CreateEnhMetaFile(nullptr, &frame);
    drawPage(recording);
    std::vector<GraphicPage> pages;
    pages.push_back({CloseEnhMetaFile(recording), {0, 0, size.cx, size.cy}, 96, "Page"});
    const std::string file = folder.path + "/page.pdf", picture = folder.path + "/page";
    const auto written = GetGraphicFilters()->write(file, pages, {});
    ASSERT_TRUE(written) << written.error().text;
    // The resolution of 96 makes the rendered page 192 by 144 pixels, as differences() requires.
    // With -singlefile the name gets no page number, only ".ppm".
    const auto viewer = Process::start("/usr/bin/pdftoppm", {"-r", "96", "-singlefile", file, picture});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    const TestCanvas canvas(size.cx, size.cy);
    drawPage(canvas.dc);
    // Tolerates just under 3 percent of the 27648 pixels, since fonts and edges are rendered
    // differently.
    EXPECT_LT(differences(canvas.dc, picture + ".ppm", size), 800);
}

TEST(GraphicFilters, knowTheirFormats) {
    // Each extension gets an entry of its own, in lower case: two from the first definition, where
    // 0 means reading, and one from the second, where 1 means writing.
    const auto formats = formatsOf("PS Format,0,.PS.AI;Postscript File,1,.PS");
    ASSERT_EQ(formats.size(), 3u);
    EXPECT_EQ(formats[1].extension, ".ai");
    EXPECT_TRUE(formats[1].canRead && !formats[1].canWrite);
    EXPECT_EQ(formats[2].name, "Postscript File");
    EXPECT_TRUE(!formats[2].canRead && formats[2].canWrite);

    const auto all = GetGraphicFilters()->formats();
    for (const char* extension : {".emf", ".wmf", ".tif"})
        EXPECT_NE(std::ranges::find(all, extension, &GraphicFormat::extension), all.end()) << extension;
}

TEST(GraphicFilters, bothEndingsOfTiffFilesHaveSettings) {
    for (const char* extension : {".tif", ".TIFF"}) {
        // The key press is queued beforehand because editSettings() doesn't return until the
        // dialog is closed. Escape must then give a successful result that holds false.
        memoryHost().later([] { memoryHost().press(VK_ESCAPE); });
        const auto isAgreed = GetGraphicFilters()->editSettings(extension, nullptr);
        ASSERT_TRUE(isAgreed) << extension << isAgreed.error().text;
        EXPECT_FALSE(*isAgreed);
    }
}

TEST(GraphicFilters, readAllPagesOrSome) {
    GraphicFilters& filters = *GetGraphicFilters();
    const auto all = filters.read(tiffs + "pages.tif", {});
    ASSERT_TRUE(all) << all.error().text;
    ASSERT_EQ(all->pages.size(), 2u);
    // The first page is 21 points wide, and a point is 1/72 inch.
    EXPECT_EQ(all->pages[0].box.width(), 21 * all->pages[0].unitsPerInch / 72);
    // Page numbers start at 1, so this asks for the last of the two pages.
    const auto second = filters.read(tiffs + "pages.tif", {.pages = {2}});
    ASSERT_TRUE(second);
    EXPECT_EQ(second->pages.size(), 1u);
}

TEST(GraphicFilters, sourcesGoAlongWhenAsked) {
    struct Listener : DeviceDriver {
        std::vector<Operation> source;
        int perform(const Operation& operation) override {
            // Relies on the order of the enumerators: what belongs to a source lies between
            // BeginSource and EndSource.
            if (operation.element >= Element::BeginSource && operation.element <= Element::EndSource)
                source.push_back(operation);
            return 0;
        }
    };
    const auto player = loadModule("wmfimport");
    ASSERT_TRUE(player);
    auto* play = procAddress<decltype(ImportFile)>(*player, "ImportFile");
    for (const bool keeps : {false, true}) {
        const auto file = GetGraphicFilters()->read(tiffs + "pages.tif", {.keepsSource = keeps});
        ASSERT_TRUE(file);
        Listener listener;
        ASSERT_EQ(play(file->pages, listener, nullptr), 0);
        // The source comes once for the file, not once for each of its two pages: a beginning with
        // the kind, the bytes, and an end.
        ASSERT_EQ(listener.source.size(), keeps ? 3u : 0u);
        if (!keeps) continue;
        EXPECT_EQ(std::get<int>(listener.source[0].payload), int(SourceKind::Tiff));
        EXPECT_EQ(std::get<Bytes>(listener.source[1].payload), readFile(tiffs + "pages.tif").valueOr({}));
    }
}

TEST(GraphicFilters, sayWhyNothingWasRead) {
    GraphicFilters& filters = *GetGraphicFilters();
    const TestFolder folder;
    const auto put = [&](const char* name, const char* text) {
        EXPECT_TRUE(replaceFile(folder.path + name, text));
        return folder.path + name;
    };
    struct Case {
        std::string path;
        FilterProgress progress;
        int code;
    };
    // The failures arise in different places: the text file finds no filter, the metafile fails
    // without one, and the TIFF files fail or are cancelled within a filter. Equal causes must
    // still give equal codes.
    for (const Case& each : {Case{folder.path + "/missing.tif", {}, 7}, Case{put("/damaged.tif", "II*"), {}, 14},
                             Case{tiffs + "pages.tif", [](int) { return false; }, GraphicFilters::cancelled},
                             Case{put("/damaged.emf", "x"), {}, 14}, Case{put("/letter.txt", "x"), {}, 7}}) {
        const auto file = filters.read(each.path, {.progress = each.progress});
        ASSERT_FALSE(file) << each.path;
        EXPECT_EQ(file.error().code, each.code) << each.path;
        EXPECT_FALSE(file.error().text.empty());
    }
}
