// The body of an exported function. No exception leaves a library: it ends here and becomes the function's failure, and
// the developers' notes tell what it was, since a fault of the program must not pass for a lack of memory.
#pragma once

#include <source_location>
#include <type_traits>
#include <utility>

#pragma GCC visibility push(default)
// In a catch block: writes what was thrown, and which function it has ended.
void noteFailure(const std::source_location& function) noexcept;
#pragma GCC visibility pop

// The value of the work, or the failure (0, null, false, "") when it threw.
template <typename Work, typename Value = std::invoke_result_t<Work>>
Value exported(Work&& work, std::type_identity_t<Value> failure = {},
               const std::source_location& function = std::source_location::current()) noexcept {
    try {
        return std::forward<Work>(work)();
    } catch (...) {
        noteFailure(function);
        return failure;
    }
}

template <typename Work>
concept GivesNothing = std::is_void_v<std::invoke_result_t<Work>>;

template <GivesNothing Work>
void exported(Work&& work, const std::source_location& function = std::source_location::current()) noexcept {
    try {
        std::forward<Work>(work)();
    } catch (...) {
        noteFailure(function);
    }
}
