// Wraps the body of an exported function. An exception never leaves a library: exported() turns it into the function's
// failure value and logs what was thrown, so that a programming error isn't mistaken for a lack of memory.
#pragma once

#include <source_location>
#include <type_traits>
#include <utility>

#pragma GCC visibility push(default)
// To be called in a catch block: logs the current exception and the function that it ended.
void noteFailure(const std::source_location& function) noexcept;
#pragma GCC visibility pop

// The result of the work; if it throws, the given failure value (by default 0, null, false or "").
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
