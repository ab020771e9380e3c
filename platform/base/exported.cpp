/*
 * Turns the exception being handled into a debugging message with the function's name. It must be
 * called within a catch block: with nothing to rethrow, the bare throw ends the program.
 */
#include "platform/base/exported.h"

#include <cstdio>
#include <exception>

#include "platform/base/debug.h"

void noteFailure(const std::source_location& function) noexcept {
    const auto note = [&](const char* what) {
        char text[1000]; // std::string might find no memory
        std::snprintf(text, sizeof text, "%s failed: %s", function.function_name(), what);
        OutputDebugString(text);
    };
    try {
        throw;
    } catch (const std::exception& problem) {
        note(problem.what());
    } catch (...) {
        note("what was thrown is no exception");
    }
}
