// Imports PostScript files, compared to Ghostscript drawing them at the resolution of a screen.
#include <benchmark/benchmark.h>

#include <fmt/format.h>

#include "graphic_filters/framework/filter_interface.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// Text on many pages: 55 lines on each, 5,500 in all, plus the headings. The baselines go from 750
// down to 750 - 54 * 12 = 102, which is inside the bounding box.
std::string manual() {
    constexpr int pages = 100, lines = 55, lineHeight = 12;
    // The doubled percent signs reach the document as they are, because fmt gives a meaning only
    // to braces.
    std::string text = fmt::format("%!PS-Adobe-3.0\n%%BoundingBox: 0 0 595 842\n%%Pages: {}\n%%EndComments\n", pages);
    for (int page = 1; page <= pages; ++page) {
        text += fmt::format("%%Page: {0} {0}\n/Helvetica-Bold findfont 18 scalefont setfont\n", page);
        // Grey is set back to 0 after the bar, or the lines of text would be grey too.
        text += fmt::format("72 780 moveto (Chapter {}) show\n0.8 setgray 72 770 451 2 rectfill 0 setgray\n", page);
        text += "/Times-Roman findfont 10 scalefont setfont\n";
        for (int line = 0; line < lines; ++line)
            text += fmt::format("72 {} moveto (Line {} of page {}: whoever reads so far turns the page, and the next "
                                "one begins.) show\n",
                                750 - line * lineHeight, line, page);
        text += "showpage\n";
    }
    return text + "%%EOF\n";
}

std::string drawing() {
    // 100 columns and 100 rows, each 5 points apart, fill the bounding box of 500 by 500 points.
    constexpr int shapes = 10'000, columns = 100, step = 5;
    std::string text = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 500 500\n%%EndComments\n";
    for (int i = 0; i < shapes; ++i) {
        // Shape 250 is in column 50 of row 2, so it begins at 250, 10.
        const int x = i % columns * step, y = i / columns * step;
        // Column and row, divided by 100, are the red and green parts, which gives every shape a
        // colour of its own: shape 250 gets 0.50 0.02 0.5. Every third shape is stroked and the
        // others are filled, so both kinds of event occur.
        text += fmt::format("{:.2f} {:.2f} 0.5 setrgbcolor {} {} moveto {} {} lineto {} {} {} {} {} {} curveto "
                            "closepath {}\n",
                            i % columns / 100.0, i / columns / 100.0, x, y, x + 4, y, x + 4, y + 2, x + 2, y + 4, x,
                            y + 4, i % 3 == 0 ? "stroke" : "fill");
    }
    return text + "showpage\n%%EOF\n";
}

// A photograph as old programs write it: 24 million pixels in hexadecimal digits.
std::string photograph() {
    // A row has 18,000 bytes, written as 36,000 digits. With 4000 rows, the text has about 144
    // million characters.
    constexpr int width = 6000, height = 4000, rowBytes = width * 3;
    // fmt turns the doubled braces into the single ones of a PostScript procedure. The negative
    // height in the matrix puts the first row at the top.
    std::string text = fmt::format("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 600 400\n%%EndComments\n"
                                   "600 400 scale /row {2} string def\n{0} {1} 8 [{0} 0 0 -{1} 0 {1}]\n"
                                   "{{ currentfile row readhexstring pop }} false 3 colorimage\n",
                                   width, height, rowBytes);
    // The fixed start value makes the same picture in every run.
    uint32_t noise = 1;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < rowBytes; ++x) {
            // Unsigned arithmetic wraps around at 32 bits, which this generator relies on.
            noise = noise * 1664525 + 1013904223;
            // A slow gradient plus the upper three bits of the noise, 0 to 7. The sum can reach
            // 199 + 66 + 7 = 272, and the remainders below reduce it to a byte: 272 is written as
            // "10", which is 16.
            const size_t value = size_t(x / 90 + y / 60) + (noise >> 29);
            text += "0123456789abcdef"[value / 16 % 16];
            text += "0123456789abcdef"[value % 16];
        }
        text += '\n';
    }
    return text + "showpage\n%%EOF\n";
}

struct Document {
    explicit Document(const std::string& program) { isWritten = bool(replaceFile(path, program)); }
    const TestFolder folder;
    // Built from `folder`, which must therefore be declared first.
    const std::string path = folder.path + "/document.ps";
    bool isWritten = false;
};

void own(benchmark::State& state, std::string (*program)()) {
    // Written before the loop, so that only the import is measured.
    const Document document(program());
    for (auto _ : state) {
        // New in each round, so an import never adds to earlier pages. Freeing them is part of the
        // measured time.
        GR pages;
        if (ImportGR({.fileName = document.path}, pages) != 0) state.SkipWithError("no pages came");
    }
}
void rival(benchmark::State& state, std::string (*program)()) {
    const Document document(program());
    // At 72 dpi, a point becomes a pixel. Without -dBATCH and -dNOPAUSE, Ghostscript would wait
    // for input after a page and at the end. The output is discarded, so no disk is measured.
    const std::string command =
        "gs -q -dSAFER -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r72 -sOutputFile=/dev/null " + document.path;
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("nothing was drawn");
}

// The time is long enough for the system to provide the memory, which would otherwise dominate the result on some
// systems.
#define COMPARE(program, name, limit)                                                                                  \
    BENCHMARK_CAPTURE(own, program, program)                                                                           \
        ->Name(name ", limit " limit)                                                                                  \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->MinWarmUpTime(1)                                                                                             \
        ->MinTime(2)                                                                                                   \
        ->UseRealTime();                                                                                               \
    BENCHMARK_CAPTURE(rival, program, program)                                                                         \
        ->Name("the same drawn by Ghostscript")                                                                        \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->MinWarmUpTime(1)                                                                                             \
        ->MinTime(2)                                                                                                   \
        ->UseRealTime()
// Each of these lines registers two benchmarks of the same program, the import and then
// Ghostscript. The limit must be a string literal, because it is joined to the name: "a PostScript
// manual of 100 pages, limit 3.0".
COMPARE(manual, "a PostScript manual of 100 pages", "3.0");
COMPARE(drawing, "a PostScript drawing of 10,000 shapes", "3.0");
COMPARE(photograph, "a PostScript photograph of 24 megapixels", "1.5");
} // namespace
