// The body of a filter's exported function: what was thrown becomes a FilterResult, and the developers' notes tell it.
#pragma once

#include <new>

#include "graphic_filters/framework/filter_results.h"
#include "platform/base/exported.h"

// In a catch block. Only a lack of memory is told as one.
inline FilterResult resultOfException(const std::source_location& function = std::source_location::current()) noexcept {
    noteFailure(function);
    try {
        throw;
    } catch (const std::bad_alloc&) {
        return noMemory;
    } catch (...) {
        return unknownFailure;
    }
}

template <typename Work>
int exportedFilter(Work&& work, const std::source_location& function = std::source_location::current()) noexcept {
    try {
        return std::forward<Work>(work)();
    } catch (...) {
        return resultOfException(function);
    }
}
