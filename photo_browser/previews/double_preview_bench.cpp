// Measures the time from a slider's movement until the changed picture is visible, with a photograph of 24 megapixels
// in a dialog that fills a screen of 1920 x 1080. Each must take less than 50 ms.
#include <benchmark/benchmark.h>

#include "imaging/core/image_sources.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/processing.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/desktop/memory_host.h"

namespace {
// At 24 bits per pixel a row takes 6000 * 3 = 18000 bytes, a multiple of 4, so rows aligned to 4
// bytes have no gaps and photograph() can fill the pixels as one run of bytes.
constexpr int width = 6000, height = 4000;

HIMAGE photograph() { // grain on top of soft shapes
    const HIMAGE image = KBLCreateImageFast(width, height, 24, 0);
    uint8_t* bits = KBLGetBits(image);
    uint32_t grain = 1;
    for (int i = 0; i < width * height * 3; ++i) {
        grain = grain * 1664525 + 1013904223;
        // The sum stays within a byte: at most 64 + 127 + 15 = 206. The shapes change every 64
        // bytes and every 16 rows (width * 48 bytes); the top four bits of the generator give the
        // grain.
        bits[i] = uint8_t(64 + ((i >> 6 ^ i / (width * 48)) & 0x7F) + int(grain >> 28));
    }
    return image;
}

using Change = void (*)(HIMAGE image, int step);

void sliderStep(benchmark::State& state, Change change, PreviewFilter::Reach reach, float zoom) {
    memoryHost().screens.screen = memoryHost().screens.workArea = {0, 0, 1920, 1080};
    const TestProgram program;
    CWnd frame;
    frame.Create({.x = 0, .y = 0, .cx = 1920, .cy = 1080, .style = WS_VISIBLE});
    int step = 0;
    CDoublePreview preview;
    preview.Create(frame, {0, 0, 1920, 900}, "Benchmark", [&] {
        // The filter copies step because it runs in the background, while the enclosing function
        // reads the current value on the main thread.
        return PreviewFilter{reach, [change, step](HIMAGE part, float, const std::stop_token&) {
                                 const HIMAGE result = KBLCreateImageFrom(part, false);
                                 change(result, step);
                                 // Odd steps add 5 and even steps 15. If two steps in a row gave
                                 // the watched pixel the same colour, the loop below would not
                                 // end.
                                 IPLAddS(result, result, step % 2 ? 5 : 15); // makes each step visible
                                 return result;
                             }};
    });
    preview.SetImage(photograph());
    preview.SetZoom(zoom);
    const auto shown = [&] { return memoryHost().pixel(preview, {1440, 450}); };
    for (auto _ : state) {
        ++step;
        // Read before the request, as the wait ends at the first colour that differs from this
        // one.
        const COLORREF before = shown();
        preview.SetResult(0);
        while (shown() == before)
            memoryHost().pump();
    }
}

void colors(HIMAGE image, int step) { KblAIPBalanceImage(image, 1.1 + step % 10 * 0.01, 1, 0.9, 1.1, 0, 1, 1, 0, 0); }
void sharpen(HIMAGE image, int step) { KblAIPSharpen(image, 1 + step % 10 * 0.1, 0, 0.06); }

// Real time is needed because the filter works on another thread, which the CPU time of the main
// thread would leave out.
BENCHMARK_CAPTURE(sliderStep, colours_fitted_50ms, colors, PreviewFilter::Pixels, 0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(sliderStep, colours_1to1_50ms, colors, PreviewFilter::Pixels, 1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(sliderStep, sharpen_fitted_50ms, sharpen, PreviewFilter::Neighbours, 0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(sliderStep, sharpen_1to1_50ms, sharpen, PreviewFilter::Neighbours, 1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
} // namespace
