// For the exported functions of filters: exceptions are logged by noteFailure() and returned as a FilterResult.
#pragma once

#include <new>

#include "graphic_filters/framework/filter_results.h"
#include "platform/base/exported.h"

// To be called in a catch block. Returns noMemory or unknownFailure.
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
