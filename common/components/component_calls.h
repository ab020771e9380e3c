// Components by class identifier, and calls between threads. A thread is named by GetCurrentThreadId().
#pragma once

#include "platform/base/events.h"
#include "platform/base/thread.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)
extern "C" {

using KceFunction = intptr_t (*)(void* first, void* second);

int KceInitialize();   // counted; how often it runs now
int KceUninitialize(); // 0 = it was the last one, or none was left

// 0 = KceInitialize was not called. Counted for each thread.
int KceAttachThread();
int KceDetachThread(); // 0 = the thread was not attached

// Runs later on that thread, when it takes messages or serves calls. 0 = the thread is gone.
int KcePostCall(ThreadId thread, KceFunction function, void* first, void* second);
// Runs there at once and waits for the result, which is also stored where it is asked for. The caller's own incoming
// calls are served meanwhile. A call that could not run gives 0 and leaves the stored value as it is.
intptr_t KceSendCall(ThreadId thread, KceFunction function, intptr_t* result, void* first, void* second);

// The calling thread's own calls.
int KceHasPendingCalls();       // not 0 = calls wait
void KceProcessCalls(int wait); // not 0: first sleeps until there is a call or KceWakeThread() was called
void KceWakeThread();
// Serves calls until the event is signalled (not 0) or the time is up (0).
int KceWaitForHandle(Event* handle, int milliseconds);

// The context must be 1: inside of this process.
HRESULT KceCreateInstance(const CLSID& classId, IUnknown* outer, uint32_t context, const IID& interfaceId, void** out);

// For who loads this library by name. The caller sets the first two fields; 0 = another size or version.
struct KceInterface {
    uint32_t cbSize = sizeof(KceInterface);
    uint32_t version = 0;
    decltype(&KceHasPendingCalls) hasPendingCalls = nullptr;
    decltype(&KceInitialize) initialize = nullptr;
    decltype(&KceUninitialize) uninitialize = nullptr;
    decltype(&KceCreateInstance) createInstance = nullptr;
    decltype(&KceAttachThread) attachThread = nullptr;
    decltype(&KceDetachThread) detachThread = nullptr;
    decltype(&KcePostCall) postCall = nullptr;
    decltype(&KceSendCall) sendCall = nullptr;
};
int KceGetInterface(KceInterface* table);
}
#pragma GCC visibility pop
