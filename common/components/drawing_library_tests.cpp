/*
 * Checks that a thread waiting for the turn still handles calls sent by the thread that has it.
 * The loader takes the turn twice, so both levels must be released before the owner gets its Call.
 */
#include "common/components/drawing_library.h"

#include <gtest/gtest.h>

#include "common/components/component_calls.h"

namespace {
TEST(DrawingLibrary, WhoWaitsForItsTurnServesTheOneWhoHasIt) {
    const ThreadId owner = GetCurrentThreadId();
    bool wasServed = false;
    Event hasTurn;
    const Thread loader("loader", [&](std::stop_token) {
        const DrawingLibrary::Call call;
        const DrawingLibrary::Call nested;
        hasTurn.set();
        Sleep(20); // gives the other thread time to begin waiting
        KceSendCall(
            owner, [](void* served, void*) -> intptr_t { return *static_cast<bool*>(served) = true; }, nullptr,
            &wasServed, nullptr);
    });
    // Without this, the owner could take the turn first and wouldn't have to wait.
    hasTurn.wait();
    const DrawingLibrary::Call call;
    EXPECT_TRUE(wasServed);
}
} // namespace
