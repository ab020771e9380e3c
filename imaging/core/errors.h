// How the library reports failures: inside, a KxlError is thrown; at the exported functions it becomes a result.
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
    wrongFormat = -103, // the data is of another format: another reader may try
    damaged = -104      // the format is right, the data isn't: no other reader is asked
};

// The thread's last result, for the debugger.
void SetLastResult(KxlError code);
KxlError lastResult();

// Runs the work and gives the error that ended it, none otherwise. It becomes the last result.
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

// The body of an exported function, like exported() of the platform layer: its value, or 0, null or false when it
// threw. Why it threw stays as the last result.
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
