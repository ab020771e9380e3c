/*
 * Offers a C interface for creating components by class and for running functions on other
 * threads. Calls travel through the message queue of the target thread, which runs them when it
 * serves its queue; posting returns at once, sending waits for the answer. KceInitialize() has to
 * come before KceAttachThread(), which otherwise refuses. The first count is shared by all
 * threads, the second belongs to each thread.
 */
#include "common/components/component_calls.h"

#include <atomic>
#include <mutex>

#include "platform/base/exported.h"
#include "platform/base/message_queue.h"
#include "platform/objects/classes.h"

namespace {
std::atomic<int> started = 0;
thread_local int attached = 0;

// Registers the suite's modules that provide component classes, in the order in which they are searched.
void nameModules() {
    static std::once_flag once;
    std::call_once(once, [] {
        for (const char* module : {"Kmf5", "KTools5", "Ie5kmf3x"})
            addComponentModule(module);
    });
}

int countDown(std::atomic<int>& counter) {
    // A failed exchange loads the current value into `now`, so the loop tries again with it and
    // stops at 0. A count of 1 becomes 0, and a count of 0 stays there; both return 0.
    int now = counter;
    while (now > 0 && !counter.compare_exchange_weak(now, now - 1)) {
    }
    return now > 0 ? now - 1 : 0;
}
} // namespace

int KceInitialize() { return ++started; }
int KceUninitialize() { return countDown(started); }

int KceAttachThread() {
    return exported([&]() -> int {
        if (started == 0) return 0;
        MessageQueue::current();
        return ++attached;
    });
}

// Returns the count before the decrement, unlike KceUninitialize(): the last valid detach gives 1,
// the next one 0.
int KceDetachThread() { return attached > 0 ? attached-- : 0; }

int KcePostCall(ThreadId thread, KceFunction function, void* first, void* second) {
    return exported([&] {
        auto queue = MessageQueue::ofThread(thread);
        // Captured by value, because the call runs after this function has returned. What `first`
        // and `second` point to must live until then.
        return function && queue && queue->postCall([=] { function(first, second); });
    });
}

intptr_t KceSendCall(ThreadId thread, KceFunction function, intptr_t* result, void* first, void* second) {
    return exported([&]() -> intptr_t {
        auto queue = MessageQueue::ofThread(thread);
        intptr_t answer = 0;
        // Captures by reference are enough here, since the answer is awaited. A returned 0 may
        // also be the function's own answer; callers who must tell the difference preset *result
        // and see whether it changed.
        if (!function || !queue || !queue->sendCall([&] { answer = function(first, second); })) return 0;
        if (result) *result = answer;
        return answer;
    });
}

int KceHasPendingCalls() {
    return exported([&] { return MessageQueue::current().hasCalls(); });
}

void KceProcessCalls(int wait) {
    exported([&] {
        MessageQueue& queue = MessageQueue::current();
        // With `wait` 0 only the calls already queued are served, and the function doesn't sleep.
        if (wait) queue.waitForCalls();
        queue.serveCalls();
    });
}

void KceWakeThread() {
    exported([&] { MessageQueue::current().wake(); });
}

int KceWaitForHandle(Event* handle, int milliseconds) {
    return exported([&] { return handle && MessageQueue::current().waitServingCalls(*handle, milliseconds); });
}

HRESULT KceCreateInstance(const CLSID& classId, IUnknown* outer, uint32_t context, const IID& interfaceId, void** out) {
    return exported(
        [&]() -> HRESULT {
            // Checked first, so that *out can be cleared before anything else fails; the caller
            // then never finds an old pointer there after an error.
            if (!out) return E_POINTER;
            *out = nullptr;
            if (context != 1) return E_INVALIDARG;
            nameModules();
            return CoCreateInstance(classId, outer, interfaceId, out);
        },
        E_FAIL);
}

int KceGetInterface(KceInterface* table) {
    // A table of another size or version is left untouched. On success the two fields not named
    // below get their defaults, which are the values just checked.
    if (!table || table->cbSize != sizeof(KceInterface) || table->version != 0) return 0;
    *table = {.hasPendingCalls = KceHasPendingCalls,
              .initialize = KceInitialize,
              .uninitialize = KceUninitialize,
              .createInstance = KceCreateInstance,
              .attachThread = KceAttachThread,
              .detachThread = KceDetachThread,
              .postCall = KcePostCall,
              .sendCall = KceSendCall};
    return 1;
}
