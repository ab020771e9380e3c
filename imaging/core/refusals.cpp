/*
 * Holds one reason per thread: a newer failure replaces it, a success leaves it, and taking it
 * empties the slot.
 */
#include "imaging/core/refusals.h"

#include <utility>

namespace {
thread_local std::optional<Error> last;
} // namespace

bool isDone(const Result<void>& result) {
    if (!result) last = result.error();
    return bool(result);
}

void throwRefused(KxlError error, const Error& reason) {
    last = reason;
    throw error;
}

std::optional<Error> KxlTakeRefusal() { return std::exchange(last, std::nullopt); }
