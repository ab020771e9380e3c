#include "imaging/core/load_budget.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

#include "imaging/core/errors.h"

namespace {
constexpr size_t budget = size_t(1) << 30;
constexpr size_t mostOfOne = size_t(4) << 30;
// A load that has memory may wait for a lock of a thread that waits here. To avoid a deadlock, exceeds the budget after
// this time.
constexpr std::chrono::seconds longestWait(5);

std::mutex mutex;
std::condition_variable released;
size_t taken = 0; // by all loads

thread_local int loads = 0; // nesting depth
thread_local size_t own = 0;
} // namespace

LoadShare::LoadShare() { ++loads; }

LoadShare::~LoadShare() {
    if (--loads > 0 || own == 0) return;
    {
        std::lock_guard guard(mutex);
        taken -= own;
        own = 0;
    }
    released.notify_all();
}

void LoadShare::take(size_t bytes) {
    if (loads == 0) return;
    if (own + bytes > mostOfOne) throw KxlError::outOfMemory;
    std::unique_lock guard(mutex);
    if (own == 0) released.wait_for(guard, longestWait, [&] { return taken == 0 || taken + bytes <= budget; });
    taken += bytes;
    own += bytes;
}
