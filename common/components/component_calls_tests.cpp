/*
 * Lets a loader thread and its owner exchange calls in both directions, then checks the function
 * table and its refusals. The owner posts 100 requests and sends a stop; the loader collects them
 * and posts an answer for each, which the owner receives while it waits for the loader's end. The
 * counts of attaching and initializing are tested along the way.
 */
#include "common/components/component_calls.h"

#include <gtest/gtest.h>

#include <vector>

namespace {
// `asked` and `running` are changed only by calls on the loader thread, `answered` only on the
// owner's, so there is no lock.
struct Loader {
    ThreadId owner = 0;
    bool running = true;
    std::vector<int> asked, answered;
};

// Works like the browser's loader thread: requests arrive as calls, are processed when there are no further ones, and
// answers are sent back.
intptr_t enqueue(void* loader, void* request) {
    static_cast<Loader*>(loader)->asked.push_back(int(intptr_t(request)));
    // Runs on the loader thread, so it is the loader itself that is woken.
    if (!KceHasPendingCalls()) KceWakeThread();
    return 0;
}
intptr_t answer(void* loader, void* request) {
    static_cast<Loader*>(loader)->answered.push_back(int(intptr_t(request)));
    return 0;
}
intptr_t stop(void* loader, void*) {
    static_cast<Loader*>(loader)->running = false;
    return 42;
}

TEST(ComponentCalls, ALoaderThreadServesItsOwner) {
    // Refused with 0, as KceInitialize() hasn't been called yet.
    EXPECT_EQ(KceAttachThread(), 0);
    KceInitialize();
    ASSERT_NE(KceAttachThread(), 0);
    Loader loader{GetCurrentThreadId()};
    Thread thread("loader", [&](std::stop_token) {
        KceAttachThread();
        while (loader.running) {
            KceProcessCalls(1);
            // Taking the list out leaves an empty one, so no request is answered twice. stop()
            // merely clears the flag during KceProcessCalls(), so what was collected in that round
            // is still answered before the loop ends.
            for (int request : std::exchange(loader.asked, {}))
                KcePostCall(loader.owner, answer, &loader, reinterpret_cast<void*>(intptr_t(request)));
        }
        KceDetachThread();
    });
    for (intptr_t request = 1; request <= 100; ++request)
        EXPECT_TRUE(KcePostCall(thread.id(), enqueue, &loader, reinterpret_cast<void*>(request)));
    intptr_t result = -1;
    EXPECT_EQ(KceSendCall(thread.id(), stop, &result, &loader, nullptr), 42);
    EXPECT_EQ(result, 42);
    EXPECT_TRUE(KceWaitForHandle(&thread.ended(), 60'000)); // answers arrive while it waits
    // Serves answers that may still be queued when the wait ends.
    KceProcessCalls(0);
    ASSERT_EQ(loader.answered.size(), 100u);
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(loader.answered[size_t(i)], i + 1);

    // Any value other than 0 and 42 would do: it must survive a call to a thread that has ended.
    result = E_FAIL;
    EXPECT_EQ(KceSendCall(thread.id(), stop, &result, &loader, nullptr), 0);
    EXPECT_EQ(result, E_FAIL);
    EXPECT_EQ(KcePostCall(thread.id(), stop, &loader, nullptr), 0);
    EXPECT_NE(KceDetachThread(), 0);
    EXPECT_EQ(KceDetachThread(), 0);
    // The first call brings the count from 1 to 0, the second finds nothing to undo; both return
    // 0.
    EXPECT_EQ(KceUninitialize(), 0);
    EXPECT_EQ(KceUninitialize(), 0);
}

TEST(ComponentCalls, FillsItsTableAndRefusesUnknownClasses) {
    KceInterface table;
    ASSERT_TRUE(KceGetInterface(&table));
    // Starts as something other than null, so the check below proves that a failure clears it.
    void* object = &table;
    EXPECT_LT(table.createInstance(CLSID{1, 2, 3, {}}, nullptr, 1, IUnknown::iid, &object), 0);
    EXPECT_EQ(object, nullptr);
    EXPECT_LT(table.createInstance(CLSID{}, nullptr, 1, IUnknown::iid, nullptr), 0);
    table.version = 1;
    EXPECT_FALSE(KceGetInterface(&table));
    EXPECT_FALSE(KceGetInterface(nullptr));
}
} // namespace
