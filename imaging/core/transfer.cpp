/*
 * Cancels loads through a shared counter. Each transfer remembers its value at the start;
 * stopAll() raises it, so running loads notice the difference at their next check, while later
 * ones start with the new value. Saves skip this comparison.
 */
#include "imaging/core/transfer.h"

#include <atomic>

#include "imaging/core/errors.h"

namespace {
std::atomic<uint32_t> stops;
std::atomic<bool> stopsLocked;
} // namespace

Transfer::Transfer(Kind kind, const Progress& progress)
    : progress(progress)
    , stoppable(kind == load)
    , stopsBefore(stops) {
    if (kind == load) share.emplace();
}

void Transfer::check() const {
    if (stoppable && (stops != stopsBefore || progress.stop.stop_requested())) throw KxlError::stopped;
}

void Transfer::report(int done, int total) const {
    // The callbacks run before the check, so a stop requested inside them takes effect
    // immediately.
    if (progress.yield) progress.yield();
    if (progress.progress) progress.progress(done, total, progress.user);
    check();
}

bool Transfer::stopAll() {
    if (stopsLocked) return false;
    ++stops;
    return true;
}

void Transfer::lockStops(bool locked) { stopsLocked = locked; }
