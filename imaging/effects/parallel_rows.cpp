/*
 * Splits rows among threads and carries a stop request into them. StoppableEffects sets the token
 * of the current thread for its lifetime, and parallelRows() hands it to the workers, which check
 * it once before their range.
 */
#include "imaging/effects/parallel_rows.h"

#include <atomic>
#include <utility>

#include "imaging/core/errors.h"
#include "imaging/effects/stopping.h"
#include "platform/base/parallel.h"

namespace {
constexpr size_t worthThread = 1 << 18; // processing so many bytes takes about as long as starting a thread
std::atomic<int> fixed = 0;
thread_local std::stop_token stop;
} // namespace

StoppableEffects::StoppableEffects(std::stop_token token)
    : before(std::exchange(stop, std::move(token))) {}
// Restoring the former token allows nested scopes.
StoppableEffects::~StoppableEffects() { stop = before; }
bool StoppableEffects::AreStopped() { return stop.stop_requested(); }

void parallelRows(int count, size_t bytesPerRow, const std::function<void(int from, int to)>& work) {
    const size_t bytes = size_t(count) * bytesPerRow;
    inParallel(count, fixed > 0 ? fixed.load() : threadsFor(bytes + worthThread, worthThread),
               [&work, stop = stop](int from, int to) {
                   if (stop.stop_requested()) throw KxlError::stopped;
                   work(from, to);
               });
}

void fixThreads(int count) { fixed = count; }
