#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/process.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/printing.h"
#include "platform/graphics/text.h"

namespace {
constexpr int width = 200, height = 150;

PrinterSettings smallPage(const std::string& file) {
    PrinterSettings settings;
    settings.outputFile = file;
    settings.resolution = 96;
    settings.paperWidth = 529; // 200 x 150 pixels
    settings.paperHeight = 397;
    return settings;
}

void drawPage(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    SelectObject(dc, CreatePen(PS_SOLID, 5, RGB(200, 30, 30)));
    SelectObject(dc, CreateSolidBrush(RGB(250, 220, 90)));
    Rectangle(dc, 10, 10, 90, 60);
    SelectObject(dc, GetStockPen(StockPen::Null));
    Ellipse(dc, 100, 10, 190, 60);
    FillSolidRect(dc, {20, 80, 60, 140}, RGB(0, 90, 200));
    // What mixes with the page: over a part of the drawing above, and partly clipped.
    SaveDC(dc);
    IntersectClipRect(dc, 0, 0, 120, 120);
    InvertRect(dc, {40, 40, 140, 130});
    RestoreDC(dc, -1);
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(source, 30, 30);
    SelectObject(source, bitmap);
    FillSolidRect(source, {0, 0, 30, 30}, RGB(0, 160, 0));
    FillSolidRect(source, {0, 0, 15, 30}, RGB(160, 0, 160));
    StretchBlt(dc, 190, 80, -60, 60, source, 0, 0, 30, 30, SRCCOPY); // mirrored
    DeleteDC(source);
    DeleteObject(bitmap);
}

Result<void> print(const PrinterSettings& settings, const std::vector<std::function<void(HDC)>>& pages) {
    const HDC dc = CreatePrinterDC(settings);
    auto done = StartDoc(dc, "Test");
    for (const auto& page : pages) {
        if (done) done = StartPage(dc);
        if (done) page(dc);
        if (done) done = EndPage(dc);
    }
    if (done) done = EndDoc(dc);
    DeleteDC(dc);
    return done;
}

TEST(Printing, APageLooksAsItDoesOnABitmap) {
    const TestFolder folder;
    const std::string file = folder.path + "/page.pdf", picture = folder.path + "/page";
    ASSERT_TRUE(print(smallPage(file), {drawPage}));
    const auto viewer = Process::start("/usr/bin/pdftoppm", {"-r", "96", "-singlefile", file, picture});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    std::ifstream in(picture + ".ppm", std::ios::binary);
    std::string kind;
    int wide = 0, high = 0, most = 0;
    in >> kind >> wide >> high >> most;
    in.get();
    ASSERT_EQ(wide, width);
    ASSERT_EQ(high, height);

    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, width, height);
    SelectObject(dc, bitmap);
    FillSolidRect(dc, {0, 0, width, height}, RGB(255, 255, 255));
    drawPage(dc);
    int different = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const COLORREF expected = GetPixel(dc, x, y);
            const int red = in.get(), green = in.get(), blue = in.get();
            const int distance = std::abs(red - GetRValue(expected)) + std::abs(green - GetGValue(expected)) +
                                 std::abs(blue - GetBValue(expected));
            different += distance > 150; // the viewer smooths edges
        }
    EXPECT_LT(different, 150);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST(Printing, AFileHoldsAllCopies) {
    const TestFolder folder;
    PrinterSettings settings = smallPage(folder.path + "/page.pdf");
    settings.copies = 3;
    ASSERT_TRUE(print(settings, {drawPage, drawPage}));
    EXPECT_NE(readTextFile(settings.outputFile).valueOr({}).find("/Count 6"), std::string::npos);
}

TEST(Printing, DashesOfGeometricPensKeepTheirLengths) {
    const TestFolder folder;
    PrinterSettings fine = smallPage(folder.path + "/page.pdf");
    fine.resolution = 300;
    const auto drawLine = [](HDC dc) {
        const DWORD dashes[] = {30, 30};
        const HPEN pen = ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 1, 0, dashes);
        SelectObject(dc, pen);
        const POINT line[] = {{0, 100}, {600, 100}};
        Polyline(dc, line);
        SelectObject(dc, GetStockPen(StockPen::Black));
        DeleteObject(pen);
    };
    ASSERT_TRUE(print(fine, {drawLine}));
    const auto viewer = Process::start("/usr/bin/pdftoppm",
                                       {"-r", "300", "-gray", "-singlefile", fine.outputFile, folder.path + "/page"});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    std::ifstream in(folder.path + "/page.pgm", std::ios::binary);
    std::string kind;
    int wide = 0, high = 0, most = 0;
    in >> kind >> wide >> high >> most;
    ASSERT_GT(high, 101);
    std::vector<char> row(size_t(wide), 0);
    in.ignore(1 + 100 * wide);
    in.read(row.data(), wide);
    int dashes = 0;
    for (int x = 1; x < std::min(wide, 600); ++x)
        dashes += uint8_t(row[size_t(x)]) < 200 && uint8_t(row[size_t(x) - 1]) >= 200;
    EXPECT_NEAR(dashes, 9, 1);
}

TEST(Printing, TellsWhatWentWrongAndKeepsOldFiles) {
    const TestFolder folder;
    const std::string file = folder.path + "/kept.pdf";
    std::ofstream(file) << "old";
    const HDC dc = CreatePrinterDC(smallPage(file));
    ASSERT_TRUE(dc);
    EXPECT_FALSE(StartPage(dc));
    EXPECT_FALSE(EndDoc(dc));
    EXPECT_TRUE(StartDoc(dc, "Test"));
    EXPECT_FALSE(EndPage(dc));
    EXPECT_TRUE(StartPage(dc));
    drawPage(dc);
    AbortDoc(dc);
    EXPECT_EQ(readTextFile(file).valueOr(""), "old");
    DeleteDC(dc);

    ASSERT_TRUE(print(smallPage(file), {drawPage, drawPage}));
    const std::string written = readTextFile(file).valueOr("");
    EXPECT_TRUE(written.starts_with("%PDF"));
    EXPECT_NE(written.find("/Count 2"), std::string::npos);
    EXPECT_FALSE(print(smallPage(folder.path + "/missing/page.pdf"), {drawPage}));

    PrinterSettings unknown;
    unknown.printer = "no such printer";
    EXPECT_EQ(CreatePrinterDC(unknown), nullptr);
}
} // namespace
