// The cost of message maps compared with a window procedure that uses a switch.
#include <benchmark/benchmark.h>

#include "platform/classes/wnd.h"
#include "platform/desktop/memory_host.h"

namespace {

constexpr UINT asked = WM_USER + 50;

LRESULT bare(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case asked: return LRESULT(wParam) + 1;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

struct Pane : CWnd {
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map = [] {
            MessageMap all;
            for (UINT i = 0; i < 100; ++i) // as many handlers as a large pane has
                all = MessageMap(all, commands(i, i, &Pane::OnCommandAny), on(WM_USER + i, &Pane::OnAsked));
            return all;
        }();
        return map;
    }
    void OnCommandAny() {}
    LRESULT OnAsked(WPARAM number) { return LRESULT(number) + 1; }
};

void send(benchmark::State& state, HWND window, UINT message) {
    WPARAM number = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(SendMessage(window, message, ++number));
}

void bareProcedure(benchmark::State& state) {
    memoryHost();
    RegisterClass({0, bare, nullptr, nullptr, "Bare"});
    HWND window = CreateWindowEx(0, "Bare", "", 0, 0, 0, 10, 10, nullptr, 0, nullptr);
    send(state, window, asked);
    DestroyWindow(window);
}
BENCHMARK(bareProcedure);

void handlerTable(benchmark::State& state) {
    memoryHost();
    Pane pane;
    pane.Create({.cx = 10, .cy = 10});
    send(state, pane, asked);
}
BENCHMARK(handlerTable);

void unhandled(benchmark::State& state) {
    memoryHost();
    Pane pane;
    pane.Create({.cx = 10, .cy = 10});
    send(state, pane, WM_APP);
}
BENCHMARK(unhandled);

} // namespace
