// The body of an exported function. No exception leaves a library: it ends here and becomes the function's failure.
#pragma once

#include <type_traits>
#include <utility>

// The value of the work, or the failure (0, null, false, "") when it threw.
template <typename Work, typename Value = std::invoke_result_t<Work>>
Value exported(Work&& work, std::type_identity_t<Value> failure = {}) noexcept {
    try {
        return std::forward<Work>(work)();
    } catch (...) {
        return failure;
    }
}

template <typename Work>
concept GivesNothing = std::is_void_v<std::invoke_result_t<Work>>;

template <GivesNothing Work>
void exported(Work&& work) noexcept {
    try {
        std::forward<Work>(work)();
    } catch (...) {
        // There is nothing to tell it with.
    }
}
