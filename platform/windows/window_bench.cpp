// The cost of windows, compared with the plain work that they do: calling a function, writing pixels.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <memory>

#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"

namespace {

LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_APP) return LRESULT(wParam) + 1;
    if (message != WM_PAINT) return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    HDC dc = BeginPaint(window, &paint);
    FillSolidRect(dc, paint.rcPaint, RGB(40, 50, 60));
    EndPaint(window, paint);
    return 0;
}

HWND makeWindow(RECT place, DWORD style = WS_VISIBLE, HWND parent = nullptr) {
    memoryHost();
    RegisterClass({0, procedure, nullptr, nullptr, "BenchWindow"});
    return CreateWindowEx(0, "BenchWindow", "", style, place.left, place.top, place.width(), place.height(), parent, 0,
                          nullptr);
}

void sendMessage(benchmark::State& state) {
    HWND window = makeWindow({0, 0, 100, 100});
    for (auto _ : state)
        benchmark::DoNotOptimize(SendMessage(window, WM_APP, 1, 2));
    DestroyWindow(window);
}
BENCHMARK(sendMessage);

void lockedCall(benchmark::State& state) { // rival: a counted object behind a lock, and a call through a pointer
    std::mutex lock;
    auto object = std::make_shared<WNDPROC>(procedure);
    for (auto _ : state) {
        std::shared_ptr<WNDPROC> kept;
        {
            std::lock_guard guard(lock);
            kept = object;
        }
        benchmark::DoNotOptimize((*kept)(nullptr, WM_APP, 1, 2));
    }
}
BENCHMARK(lockedCall);

// A small drawing outside of a paint message, as when a button is highlighted.
void smallDrawing(benchmark::State& state) {
    HWND window = makeWindow({0, 0, 800, 600});
    memoryHost().pump();
    for (auto _ : state) {
        HDC dc = GetDC(window);
        FillSolidRect(dc, {10, 10, 30, 30}, RGB(1, 2, 3));
        ReleaseDC(window, dc);
    }
    DestroyWindow(window);
}
BENCHMARK(smallDrawing);

// Repaints a frame with many panes until it is on the screen.
void repaintFrame(benchmark::State& state) {
    HWND frame = makeWindow({0, 0, 1280, 800}, WS_VISIBLE | WS_CLIPCHILDREN);
    for (int i = 0; i < 100; ++i)
        makeWindow({i % 10 * 128, i / 10 * 80, i % 10 * 128 + 120, i / 10 * 80 + 72}, WS_CHILD | WS_VISIBLE, frame);
    memoryHost().pump();
    for (auto _ : state) {
        RedrawWindow(frame, nullptr, true, false);
        memoryHost().pump();
    }
    DestroyWindow(frame);
}
BENCHMARK(repaintFrame)->Unit(benchmark::kMicrosecond);

void fillAndCopy(benchmark::State& state) { // rival: the same pixels filled and copied once
    std::vector<uint32_t> from(1280 * 800), to(from.size());
    for (auto _ : state) {
        std::ranges::fill(from, 0x28323C);
        benchmark::DoNotOptimize(from.data());
        std::ranges::copy(from, to.begin());
        benchmark::DoNotOptimize(to.data());
    }
}
BENCHMARK(fillAndCopy)->Unit(benchmark::kMicrosecond);

} // namespace
