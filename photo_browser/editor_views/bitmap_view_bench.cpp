// An editor that fills a screen of 1920 x 1080 with a photograph of 24 megapixels. Each step must be on the screen
// within 16 ms, and the time for undo mustn't depend on the size of unchanged pages. Opening a file is compared with
// decoding only as much of it as the screen needs, which is what viewers do.
#include <benchmark/benchmark.h>

#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "photo_browser/editor_views/test_editor.h"
#include "platform/base/test_folder.h"

namespace {
// Both run and undo numbers rest on this size: at 24 bits the photograph has 6000 * 3 = 18,000
// bytes a row and 72,000,000 in all.
constexpr int width = 6000, height = 4000;

OwnedImage photograph() { // noise over soft shapes
    OwnedImage image(KBLCreateImageFast(width, height, 24, 0));
    uint8_t* bits = KBLGetBits(image.get());
    uint32_t grain = 1;
    // The rows are filled as one run of bytes. That works because 18,000 is a multiple of 4, so
    // rows have no padding; another width could need KBLGetScanBytes().
    for (int i = 0; i < width * height * 3; ++i) {
        grain = grain * 1664525 + 1013904223;
        // The shapes change every 64 bytes and every 16 rows. The largest sum is 64 + 127 + 15 =
        // 206, so it never wraps around in a byte.
        bits[i] = uint8_t(64 + ((i >> 6 ^ i / (width * 48)) & 0x7F) + int(grain >> 28));
    }
    return image;
}

// The screen gets its size before the editor is created, and the first painting is pumped here, so
// none of this preparation is timed.
struct FullScreen {
    FullScreen() {
        memoryHost().screens.screen = memoryHost().screens.workArea = {0, 0, 1920, 1080};
        editor = std::make_unique<TestEditor>(1920, 1080);
        editor->view.OpenImage(photograph());
        memoryHost().pump();
    }
    std::unique_ptr<TestEditor> editor;
};

void zoom(benchmark::State& state, float first, float second) {
    const FullScreen screen;
    bool isFirst = false;
    for (auto _ : state) {
        // Alternates, beginning with the first factor. The same factor twice would let zoomTo()
        // return early, and nothing would be measured.
        screen.editor->view.SetZoom((isFirst = !isFirst) ? first : second);
        memoryHost().pump();
    }
}

void scroll(benchmark::State& state, float factor) {
    const FullScreen screen;
    screen.editor->view.SetZoom(factor);
    memoryHost().pump();
    int step = 0;
    for (auto _ : state) {
        // Of 40 steps, 20 go forward and 20 back, at most 20 * 23 = 460 pixels one way. Steps in
        // one direction only would end at the edge, where scrollTo() has nothing to do.
        const int way = ++step % 40 < 20 ? 23 : -23;
        screen.editor->view.ScrollBy({way, way});
        memoryHost().pump();
    }
}

void dragSelection(benchmark::State& state, float factor) {
    const FullScreen screen;
    screen.editor->view.SetZoom(factor);
    screen.editor->SelectTool(SelectionTool);
    memoryHost().moveTo(screen.editor->view, {100, 100});
    memoryHost().buttonDown();
    int step = 0;
    for (auto _ : state) {
        const int at = 800 + ++step % 200;
        memoryHost().moveTo(screen.editor->view, {at, at});
    }
    memoryHost().buttonUp();
}

// Only the small first page is changed. With 9 pages, eight others of 6000 x 1000 lie beside it,
// 144 MB that undo mustn't touch. Undo takes itself back when repeated, so one change is enough
// for any number of runs.
void undo(benchmark::State& state, int pages) {
    const FullScreen screen;
    OwnedImage document(KBLCreateImage(100, 100, 24));
    for (int page = 1; page < pages; ++page)
        KblAddPage(document.get(), KBLCreateImage(width, height / 4, 24), page);
    screen.editor->view.OpenImage(std::move(document));
    screen.editor->view.DoCommand(ViewCommand::Transform, 1);
    for (auto _ : state)
        screen.editor->view.DoCommand(ViewCommand::Undo);
}

const std::string& savedPhotograph() {
    static const auto* folder = new TestFolder;
    static const std::string path = [] {
        const std::string name = folder->path + "/photograph.jpg";
        KBLSaveImage(photograph().get(), name.c_str(), jpegFormat, 0, 90, nullptr);
        return name;
    }();
    return path;
}

void decodeForScreen(benchmark::State& state) { // for comparison
    // The first call writes the file, so it comes before the timed loop.
    savedPhotograph();
    for (auto _ : state)
        KBLDeleteImage(KblLoadImageAtLeast(savedPhotograph().c_str(), 1614, 1076));
}

void openFile(benchmark::State& state) {
    const FullScreen screen;
    savedPhotograph();
    for (auto _ : state) {
        // Only this call and the first painting are timed. UpdateWindow() paints at once, without
        // waiting for the message loop.
        screen.editor->view.OpenFile(savedPhotograph());
        UpdateWindow(screen.editor->view);
        state.PauseTiming();
        screen.editor->view.GetImage();      // waits until the whole file is read
        screen.editor->view.CloseDocument(); // otherwise the next run would reuse the pixels
        memoryHost().pump();
        state.ResumeTiming();
    }
}

// The arguments after the name go to the function behind its state. Real time is used because the
// processor time of this thread would leave out work done on others.
#define EDITOR_BENCH(function, name, ...)                                                                              \
    BENCHMARK_CAPTURE(function, name, __VA_ARGS__)->Unit(benchmark::kMillisecond)->UseRealTime()

EDITOR_BENCH(zoom, fitted_and_1to1_16ms, 0, 1);
EDITOR_BENCH(zoom, half_and_double_16ms, 0.5F, 2);
EDITOR_BENCH(zoom, fitted_and_half_16ms, 0, 0.5F);
EDITOR_BENCH(scroll, half_16ms, 0.5F);
EDITOR_BENCH(scroll, 1to1_16ms, 1);
EDITOR_BENCH(scroll, enlarged_16ms, 4);
EDITOR_BENCH(dragSelection, fitted_16ms, 0);
BENCHMARK(decodeForScreen)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(openFile)->Unit(benchmark::kMillisecond)->UseRealTime();
EDITOR_BENCH(undo, 1_page, 1);
EDITOR_BENCH(undo, 9_pages, 9);
} // namespace
