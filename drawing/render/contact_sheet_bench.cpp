// Benchmark: exports a page with a hundred photographs to PDF. For comparison ImageMagick creates a picture of the same
// photographs.
#include <benchmark/benchmark.h>

#include <cmath>

#include "common/drawing/files.h"
#include "common/drawing/printing.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/process.h"
#include "platform/base/test_folder.h"

namespace {
// Measures how long a page of a hundred photographs takes to become a PDF, next to montage joining
// the same JPEG files into one picture. The files are made once, at the first call of
// `photographs`, which both benchmarks make before their timed loops, so this work isn't measured.
// Inside the loops, one benchmark builds a fresh sheet and exports it, and the other starts a
// process and waits for it. Failures are reported through the benchmark's state.
constexpr int count = 100, columns = 10, cell = 18; // `cell` is in millimetres

struct Photographs {
    Photographs() {
        constexpr int width = 1500, height = 1000; // montage doesn't accept larger ones
        const OwnedImage image(KBLCreateImage(width, height, 24));
        uint8_t* row = KBLGetBits(image.get());
        // The sum lies between 128 - 60 and 128 + 60 + 22, so it fits into a byte without
        // wrapping.
        for (int y = 0; y < height; ++y, row += KBLGetScanBytes(image.get()))
            for (int x = 0; x < 3 * width; ++x)
                row[x] = uint8_t(128 + 60 * std::sin(x * 0.01) * std::cos(y * 0.013) + (x * 31 + y * 17) % 23);
        for (int i = 0; i < count; ++i) {
            paths.push_back(folder.path + "/" + std::to_string(i) + ".jpg");
            KBLSaveImage(image.get(), paths.back().c_str(), jpegFormat, 0, 90, nullptr);
        }
    }
    const TestFolder folder;
    std::vector<std::string> paths;
};
const Photographs& photographs() {
    static const Photographs made;
    return made;
}

void composed(benchmark::State& state) {
    const Photographs& from = photographs();
    for (auto _ : state) {
        const TestSheet sheet;
        const RECT& page = *sheet.data().GetPageRect();
        for (int i = 0; i < count; ++i) {
            // Coordinates are thousandths of a millimetre: after a margin of 10 mm, a cell begins
            // every 19 mm. Photograph 23 is in column 3 and row 2, thus 67 mm from the left and 48
            // mm from the top. It is 18 mm wide and 12.006 mm high, close to the 3:2 of the files.
            const int left = page.left + (10 + i % columns * (cell + 1)) * 1000;
            const int top = page.top + (10 + i / columns * (cell + 1)) * 1000;
            sheet.picture(from.paths[size_t(i)], {left, top, left + cell * 1000, top + cell * 667});
        }
        const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
        if (file->ExportPdf((from.folder.path + "/a.pdf").c_str(), {}) != S_OK)
            state.SkipWithError("nothing was written");
    }
}

void rival(benchmark::State& state) {
    const Photographs& from = photographs();
    std::vector<std::string> arguments = from.paths;
    // 18 mm at 150 pixels per 25 mm are 108 pixels.
    const std::string pixels = std::to_string(cell * 150 / 25);
    for (const std::string& argument : {std::string("-tile"), std::to_string(columns) + "x", std::string("-geometry"),
                                        pixels + "x" + pixels + "+6+6", from.folder.path + "/b.jpg"})
        arguments.push_back(argument);
    for (auto _ : state) {
        const auto process = Process::start("/usr/bin/montage", arguments);
        if (!process || !process->wait() || process->exitCode() != 0) state.SkipWithError("montage failed");
    }
}

BENCHMARK(composed)
    ->Name("a contact sheet of 100 photographs as PDF, limit 0.5")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK(rival)->Name("the same in montage")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
