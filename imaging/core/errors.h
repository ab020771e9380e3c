// Error handling of the library: internal functions throw KxlError, and exported functions convert it to a result.
#pragma once

#include <new>
#include <type_traits>

#include "platform/base/exported.h"

enum class KxlError : int {
    none = 0,
    failed = -1,
    outOfMemory = -2,
    badArgument = -3,
    unexpected = -4,
    unsupported = -5,
    stopped = -6,
    cannotOpen = -100,
    read = -101,
    write = -102,
    wrongFormat = -103, // the data have another format; other readers may try
    damaged = -104      // the format is right, but the data are damaged; no other reader is tried
};

// Stores the last result of the thread, which can be examined in a debugger.
void SetLastResult(KxlError code);
KxlError lastResult();

// Calls work() and returns the KxlError that it threw, or KxlError::none. The result is also stored by SetLastResult().
template <typename Work>
KxlError errorOf(Work&& work, const std::source_location& function = std::source_location::current()) noexcept {
    KxlError error = KxlError::none;
    try {
        work();
    } catch (KxlError thrown) {
        error = thrown;
    } catch (const std::bad_alloc&) {
        error = KxlError::outOfMemory;
    } catch (...) {
        noteFailure(function);
        error = KxlError::unexpected;
    }
    SetLastResult(error);
    return error;
}

// The body of an exported function, like exported() of the platform layer: returns the value of work(), or 0, null or
// false if it threw an exception. The error is stored by SetLastResult().
template <typename Work>
auto kxlExported(Work&& work, const std::source_location& function = std::source_location::current()) noexcept
    -> std::invoke_result_t<Work> {
    using Value = std::invoke_result_t<Work>;
    if constexpr (std::is_void_v<Value>) {
        errorOf(work, function);
    } else {
        Value value{};
        errorOf([&] { value = work(); }, function);
        return value;
    }
}
