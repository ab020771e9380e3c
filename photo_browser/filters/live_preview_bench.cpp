// Time from a slider step to the changed picture on the screen, for a photograph of 24 megapixels that is shown as a
// whole: at most 50 ms. Compared with a plain copy of its pixels.
#include <benchmark/benchmark.h>

#include <cstring>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/filters/filter_pages.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/classes/basic_controls.h"
#include "platform/desktop/memory_host.h"

using namespace KPX5Res_ids;

namespace {
// A row has 18000 bytes, a multiple of 4. The loops and the plain copy rely on rows without
// padding.
constexpr int width = 6000, height = 4000;

OwnedImage photograph() {
    OwnedImage image(KBLCreateImage(width, height, 24));
    uint8_t* bits = KBLGetBits(image.get());
    // A fixed start and arithmetic that wraps at 32 bits give the same grain in each run.
    uint32_t grain = 1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width * 3; ++x) {
            grain = grain * 1664525 + 1013904223;
            // The largest sum is 60 + 89 + 39 + 40 + 15 = 243, so no byte overflows. `x` counts
            // bytes, not pixels, and the fourth term makes squares of 512.
            bits[size_t(y) * width * 3 + size_t(x)] =
                uint8_t(60 + x / 200 + y / 100 + ((x ^ y) >> 9 & 1) * 40 + int(grain >> 28));
        }
    return image;
}

struct Program {
    // The comma calls memoryHost() before the page is made.
    explicit Program(int pageId)
        : page((memoryHost(), MakeFilterPage(pageId))) {
        frame.Create({.x = 0, .y = 0, .cx = 1000, .cy = 676, .style = WS_VISIBLE});
        preview.Create(frame, {12, 12, 988, 362}, "Dialogs\\Filter", [this] { return page->MakePreviewFilter(); });
        preview.SetImage(photograph().release());
        page->SetPreview(&preview);
        page->Create(frame);
        MoveWindow(*page, 0, 370, 840, 200, true);
        ShowWindow(*page, SW_SHOWNA);
        // Switched on last, when the picture, the preview and the visible page are in place.
        page->SetAutoPreview(true);
    }

    // Colours along a line through the result.
    std::vector<COLORREF> shown() {
        std::vector<COLORREF> colors;
        // 68 points, from 500 to 969. They are a sample, so comparing them costs little beside the
        // filter.
        for (int x = 500; x < 970; x += 7)
            colors.push_back(memoryHost().pixel(preview, {x, 188}));
        return colors;
    }

    // Like a drag with the mouse.
    void moveSlider(int control, int position) {
        // GetDlgItem looks at direct children, and the sliders lie one level deeper, in the parts
        // of the page. TBM_SETPOS sends no notification, so the scroll message has to follow by
        // hand.
        for (HWND part = GetWindow(*page, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
            if (const HWND slider = GetDlgItem(part, control)) {
                SendMessage(slider, TBM_SETPOS, 1, position);
                SendMessage(part, WM_HSCROLL, MAKEWPARAM(TB_THUMBTRACK, position), LPARAM(slider));
            }
    }

    void waitForChange(const std::vector<COLORREF>& before) {
        // GetMessage sleeps until there is work. The loop ends when a sampled colour differs, so a
        // step that changes none of them would keep it waiting.
        for (MSG message; shown() == before && GetMessage(&message);)
            DispatchMessage(message);
    }

    // Declared first and so destroyed last, after the windows and the page.
    TestProgram program;
    CWnd frame;
    CDoublePreview preview;
    std::unique_ptr<CFilterPage> page;
};

void slide(benchmark::State& state, int page, int control, int low, int high) {
    Program program(page);
    bool isHigh = false;
    // Alternates between the two positions, starting with the high one, so that each step moves
    // the slider. Building the program is outside the measured loop, but reading the colours is
    // inside.
    for (auto _ : state) {
        const std::vector<COLORREF> before = program.shown();
        program.moveSlider(control, (isHigh = !isHigh) ? high : low);
        program.waitForChange(before);
    }
}
// The first argument after the name labels the capture, the others go to slide(). Real time is
// needed because waiting for messages uses no processor time. The limit is part of the label and
// isn't checked here.
#define STEP(name, ...)                                                                                                \
    BENCHMARK_CAPTURE(slide, __VA_ARGS__)                                                                              \
        ->Name("a step of " name ", limit 50 ms")                                                                      \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->UseRealTime()                                                                                                \
        ->Iterations(20)
STEP("colours", colors, ColorPage, LightBrightness, 100, 160);
STEP("temperature", temperature, TemperaturePage, SourceTemp, 4000, 7000);
STEP("vignetting", vignetting, VignettingPage, VignettingGamma, 80, 130);
STEP("sepia", sepia, SepiaPage, SepiaAge, 20, 90);
STEP("emboss", emboss, EmbossPage, EmbossAmount, 60, 400);
STEP("oil painting", oil, OilifyPage, OilifyMaskSize, 4, 40);

void copy(benchmark::State& state) {
    // Both are filled beforehand, so the loop measures the copying of 72 million bytes and not the
    // first use of fresh memory.
    const OwnedImage from = photograph(), to = photograph();
    for (auto _ : state)
        std::memcpy(KBLGetBits(to.get()), KBLGetBits(from.get()), size_t(width) * height * 3);
}
BENCHMARK(copy)->Name("  plain copy of the picture")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
