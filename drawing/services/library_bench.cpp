// Benchmark: starting the library, which delays the start of its hosts.
#include "drawing/services/library.h"

#include <benchmark/benchmark.h>

namespace {
void startAndStop(benchmark::State& state) {
    for (auto _ : state) {
        KmfInit(KmfScreenDC, 0, nullptr);
        KmfDone(0);
    }
}
BENCHMARK(startAndStop)->Name("start and stop of the drawing library (limit 30 ms)")->Unit(benchmark::kMillisecond);
} // namespace
