// Writes a drawing with ten thousand shapes as a PDF file, compared to librsvg's program with the same picture as SVG.
// Both times include starting, reading and writing.
#include <benchmark/benchmark.h>

#include <fmt/format.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// A hundred columns and a hundred rows at a step of 10 fill 1000 by 1000 units, the size that
// svg() declares. Shapes of 8 leave a gap of 2 to their neighbours.
constexpr int columns = 100, shapes = 10'000, step = 10, size = 8;
// The product wraps at 32 bits, and its upper 24 bits become the colour, so neighbouring shapes
// differ strongly: 0 gives 0, and 1 gives 0x9E3779.
COLORREF colorOf(int i) { return uint32_t(i) * 2654435761U >> 8 & 0xFFFFFF; }

std::string metafile() {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    // The index is i % 3, as for the kind of shape: rectangles get the thin pen, ellipses the wide
    // one and triangles none. The list in svg() must keep this order.
    const CPen pens[] = {CreatePen(PS_SOLID, 1, 0), CreatePen(PS_SOLID, 2, 0), CreatePen(PS_NULL, 0, 0)};
    for (int i = 0; i < shapes; ++i) {
        // Shape 205 is in column 5 of row 2, so it starts at x = 50, y = 20.
        const int x = i % columns * step, y = i / columns * step;
        const CBrush brush = CreateSolidBrush(colorOf(i));
        SelectObject(dc, HBRUSH(brush));
        SelectObject(dc, HPEN(pens[i % 3]));
        if (i % 3 == 0)
            Rectangle(dc, x, y, x + size, y + size);
        else if (i % 3 == 1)
            Ellipse(dc, x, y, x + size, y + size);
        else
            Polygon(dc, std::vector<POINT>{{x, y + size}, {x + size / 2, y}, {x + size, y + size}});
        // GDI doesn't delete a brush that is still selected, and this one goes at the end of the
        // loop's turn.
        SelectObject(dc, GetStockBrush(StockBrush::Null));
    }
    // The same holds for the pens. This must happen before CloseEnhMetaFile, which ends the device
    // context.
    SelectObject(dc, GetStockPen(StockPen::Null));
    const Owned<HENHMETAFILE> drawing = CloseEnhMetaFile(dc);
    const std::vector<uint8_t> bytes = GetEnhMetaFileBits(drawing);
    return {bytes.begin(), bytes.end()};
}

std::string svg() {
    std::string text = "<svg xmlns='http://www.w3.org/2000/svg' width='1000' height='1000'>";
    const char* const pens[] = {"stroke='black'", "stroke='black' stroke-width='2'", "stroke='none'"};
    for (int i = 0; i < shapes; ++i) {
        const int x = i % columns * step, y = i / columns * step, half = size / 2;
        const std::string look = fmt::format("fill='#{:06x}' {}", colorOf(i), pens[i % 3]);
        if (i % 3 == 0)
            text += fmt::format("<rect x='{}' y='{}' width='{}' height='{}' {}/>", x, y, size, size, look);
        else if (i % 3 == 1)
            text += fmt::format("<circle cx='{}' cy='{}' r='{}' {}/>", x + half, y + half, half, look);
        else
            text += fmt::format("<path d='M{} {} L{} {} L{} {} Z' {}/>", x, y + size, x + half, y, x + size, y + size,
                                look);
    }
    return text + "</svg>";
}

// The braces in the program text take the path of the drawing, and the PDF's path follows at the
// end. For the rival this gives "rsvg-convert -f pdf", the SVG file, "-o" and the PDF file.
void run(benchmark::State& state, const std::string& program, const std::string& name, const std::string& picture) {
    const TestFolder folder;
    if (!replaceFile(folder.path + name, picture)) return state.SkipWithError("no room for the drawing");
    const std::string command =
        fmt::format("{} {}/drawing.pdf", fmt::format(fmt::runtime(program), folder.path + name), folder.path);
    // The drawing is already on disk here, so the time covers the program's run but not the making
    // of the picture.
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("no file was written");
}

void own(benchmark::State& state) {
    run(state, path::join(programFolder(), "../tools/filters") + " {}", "/drawing.emf", metafile());
}
void rival(benchmark::State& state) { run(state, "rsvg-convert -f pdf {} -o", "/drawing.svg", svg()); }

// The work happens in a child process, whose processor time isn't counted for this one, so only
// real time can be compared.
BENCHMARK(own)->Name("10,000 shapes as PDF, limit 1.0")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(rival)->Name("the same in rsvg-convert")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
