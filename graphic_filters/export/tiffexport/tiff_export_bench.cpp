// Writes an A4 page with photographs, a text and shapes as an uncompressed TIFF file, compared to only drawing it.
#include <benchmark/benchmark.h>

#include <unistd.h>

#include <cstdio>

#include <fmt/format.h>

#include "graphic_filters/export/tiffexport/tiff_driver.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/text.h"

namespace {
constexpr int dotsPerInch = 300;
constexpr SIZE a4{2480, 3508};

// Fills a 24-bit picture with a gradient plus noise. The generator starts from a fixed seed, so
// each run gets the same pixels.
CBitmap photograph(int width, int height) {
    const Pixels pixels = createPixels({width, height, 24});
    uint32_t noise = 1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = pixels->row(y) + size_t(x) * 3;
            noise = noise * 1664525 + 1013904223;
            // For x = 300 and y = 0 the three parts are 10, 20 and 30, plus 0 to 7 from the top
            // three bits of the noise. Larger sums wrap at 256.
            for (int part = 0; part < 3; ++part)
                pixel[part] = uint8_t((x * (part + 1) + y * (3 - part)) / 30 + int(noise >> 29));
        }
    return bitmapFromPixels(pixels);
}

GraphicPage drawPage() {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr), source = CreateCompatibleDC(nullptr);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, a4.cx, a4.cy);
    // The page is drawn in units of 1/300 inch and recorded at 96 dots per inch: 2480 units become
    // 793 pixels.
    SetViewportExtEx(dc, a4.cx * 96 / dotsPerInch, a4.cy * 96 / dotsPerInch);
    SIZE photo{6000, 4000};
    const CBitmap bitmap = photograph(photo.cx, photo.cy);
    SelectObject(source, HBITMAP(bitmap));
    for (int top : {200, 1500})
        StretchBlt(dc, 200, top, 1800, 1200, source, 0, 0, photo.cx, photo.cy, SRCCOPY);
    DeleteDC(source);
    const CFont font = CreateFontIndirect({.lfHeight = -24, .lfFaceName = "Liberation Serif"});
    SelectObject(dc, HFONT(font));
    // Two columns of 30 lines each; the last one starts at 2750 + 29 * 24 = 3446, still above the
    // page's end at 3508.
    for (int line = 0; line < 60; ++line)
        TextOut(dc, 1000 * (line % 2) + 200, 2750 + line / 2 * 24,
                fmt::format("{}. What there is to say about these two photographs", line));
    // 20 columns and 100 rows of small shapes, rectangles and ellipses in turn, each with its own
    // brush.
    for (int i = 0; i < 2000; ++i) {
        const CBrush brush = CreateSolidBrush(RGB(i % 256, 255 - i % 200, 128));
        SelectObject(dc, HBRUSH(brush));
        const int x = 2050 + i % 20 * 20, y = 200 + i / 20 * 30;
        i % 2 ? Ellipse(dc, x, y, x + 30, y + 40) : Rectangle(dc, x, y, x + 15, y + 20);
        // Takes the brush out of the context before its destructor runs, as GDI can't delete an
        // object that is still selected.
        SelectObject(dc, GetStockBrush(StockBrush::Null));
    }
    return {CloseEnhMetaFile(dc), {0, 0, a4.cx, a4.cy}, dotsPerInch, {}};
}

// Drawn at the first call and then shared. The benchmarks call this before their loops, so
// recording the page isn't measured.
const GraphicPage& page() {
    static const GraphicPage drawn = drawPage();
    return drawn;
}

void write(benchmark::State& state, const std::string& file) {
    const std::span<const GraphicPage> pages(&page(), 1);
    const Profile profile = profileOf(TiffSettings{.pixels = PixelFormat::TrueColor,
                                                   .resolution = ResolutionMode::Own,
                                                   .dotsPerInchX = dotsPerInch,
                                                   .dotsPerInchY = dotsPerInch});
    for (auto _ : state) {
        state.PauseTiming();
        std::remove(file.c_str()); // not measured: deleting the previous file
        state.ResumeTiming();
        // A new driver for each round, so that its construction is measured too and nothing
        // carries over from the previous file.
        TiffDriver driver;
        if (exportPages({.fileName = file}, pages, driver, profile)) state.SkipWithError("no file was written");
    }
}

// Writes to memory, to measure the program without the disk.
void own(benchmark::State& state) {
    // The process number keeps runs at the same time from writing to the same file.
    const std::string file = fmt::format("/dev/shm/page-{}.tif", getpid());
    write(state, file);
    // The loop deletes just the file of the round before, so the last one is left to delete here.
    std::remove(file.c_str());
}
void ownOnDisk(benchmark::State& state) {
    const TestFolder folder;
    write(state, folder.path + "/page.tif");
}

void rival(benchmark::State& state) {
    const GraphicPage& drawn = page();
    for (auto _ : state) {
        const CBitmap bitmap = bitmapFromPixels(createPixels({a4.cx, a4.cy, 32, true}));
        const HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, HBITMAP(bitmap));
        // The bitmap is made white first, since the recorded page doesn't paint its paper.
        FillSolidRect(dc, {0, 0, a4.cx, a4.cy}, RGB(255, 255, 255));
        PlayEnhMetaFile(dc, drawn.picture, {0, 0, a4.cx, a4.cy});
        DeleteDC(dc);
    }
}

// Real time also counts waiting and work on other threads, which the processor time of this thread
// would leave out.
BENCHMARK(own)->Name("an A4 page as TIFF, limit 2.0")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ownOnDisk)->Name("the same until the disk has it")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(rival)->Name("the same page painted")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
