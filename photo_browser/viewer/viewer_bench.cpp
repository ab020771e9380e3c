// Steps through photographs of 12 megapixels in a viewer of 1200 x 760. The next picture must be visible within 16 ms
// if it was loaded in advance, otherwise within 1.2 times of what the decoder alone needs for that size. Compare the
// minimum times, since other load on the machine disturbs several threads more than one.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/viewer/viewer_wnd.h"
#include "platform/desktop/memory_host.h"

namespace {
constexpr int count = 8;
constexpr SIZE place{1200, 760}, shown{971, 728}; // `shown`: size of the picture above the information bar

// Adds grain to soft shapes, so that the file is as complex as a real photograph.
void savePhotograph(const std::string& path, int number) {
    const HIMAGE image = KBLCreateImage(4000, 3000, 24);
    uint8_t* bits = KBLGetBits(image);
    const int rowBytes = KBLGetScanBytes(image);
    uint32_t grain = uint32_t(number) + 1;
    for (int y = 0; y < 3000; ++y)
        for (int x = 0; x < 4000 * 3; ++x) {
            grain = grain * 1664525 + 1013904223;
            const int shape = ((x / 3) ^ (y * 2)) >> 4 & 0x7F;
            bits[y * rowBytes + x] = uint8_t(64 + shape + int(grain >> 28));
        }
    KBLSaveImage(image, path.c_str(), jpegFormat, 0, 90, nullptr);
    KBLDeleteImage(image);
}

double least(const std::vector<double>& times) { return *std::ranges::min_element(times); }
void timed(benchmark::internal::Benchmark* test) {
    test->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(count)->Repetitions(12);
    test->ComputeStatistics("least", least)->ReportAggregatesOnly();
}

struct Folder {
    Folder() {
        for (int i = 0; i < count; ++i)
            savePhotograph(path(i), i);
    }
    std::string path(int i) const { return folder.path + "/" + std::to_string(i % count) + ".jpg"; }
    TestFolder folder;
};
const Folder& photographs() {
    static const Folder* all = new Folder;
    return *all;
}

struct Program {
    Program() {
        memoryHost();
        photographs();
        frame.Create({.x = 0, .y = 0, .cx = place.cx, .cy = place.cy, .style = WS_VISIBLE});
        viewer.Create(frame, 0, {0, 0, place.cx, place.cy});
        viewer.Attach(core.cache, context);
    }
    void wait() {
        for (MSG message; !viewer.GetShown() && GetMessage(&message); KpxCheckForEvents(0))
            DispatchMessage(message);
    }
    CoreWithCache core;
    TestProgram program;
    CAppContext context;
    CWnd frame;
    CViewerWnd viewer;
};

void decode(benchmark::State& state) { // for comparison
    photographs();
    int next = 0;
    for (auto _ : state)
        KBLDeleteImage(KblLoadImageAtLeast(photographs().path(next++).c_str(), shown.cx, shown.cy));
}
BENCHMARK(decode)->Apply(timed);

void showNext(benchmark::State& state) {
    Program program;
    int next = 0;
    for (auto _ : state) {
        program.viewer.ShowFile(photographs().path(next++));
        program.wait();
    }
}
BENCHMARK(showNext)->Apply(timed);

void showNextThatIsReady(benchmark::State& state) {
    Program program;
    int next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        program.viewer.Prefetch(photographs().path(next));
        for (; program.viewer.IsLoading(); KpxCheckForEvents(0))
            Sleep(1);
        state.ResumeTiming();
        program.viewer.ShowFile(photographs().path(next++));
        if (!program.viewer.GetShown()) state.SkipWithError("it wasn't ready");
    }
}
BENCHMARK(showNextThatIsReady)->Apply(timed);
} // namespace
