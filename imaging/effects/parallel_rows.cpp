#include "imaging/effects/parallel_rows.h"

#include <atomic>

#include "platform/base/parallel.h"

namespace {
constexpr size_t worthThread = 1 << 18; // bytes that take about as long as starting a thread
std::atomic<int> fixed = 0;
} // namespace

void parallelRows(int count, size_t bytesPerRow, const std::function<void(int from, int to)>& work) {
    const size_t bytes = size_t(count) * bytesPerRow;
    inParallel(count, fixed > 0 ? fixed.load() : threadsFor(bytes + worthThread, worthThread), work);
}

void fixThreads(int count) { fixed = count; }
