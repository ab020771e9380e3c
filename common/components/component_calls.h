// Creates components by class identifier, and calls functions on other threads, which are identified by
// GetCurrentThreadId().
#pragma once

#include "platform/base/events.h"
#include "platform/base/thread.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)
extern "C" {

using KceFunction = intptr_t (*)(void* first, void* second);

int KceInitialize();   // calls are counted; returns the count
int KceUninitialize(); // returns 0 if this was the last call, or if there was none to undo

// Calls are counted for each thread. Returns 0 if KceInitialize() wasn't called.
int KceAttachThread();
int KceDetachThread(); // returns 0 if the thread wasn't attached

// Queues the call; the thread runs it when it handles messages or calls. Returns 0 if the thread has ended.
int KcePostCall(ThreadId thread, KceFunction function, void* first, void* second);
// Runs the call on the thread and waits for its result, which is also stored in *result. Incoming calls of the calling
// thread are handled meanwhile. If the call can't be run, it returns 0 and leaves *result unchanged.
intptr_t KceSendCall(ThreadId thread, KceFunction function, intptr_t* result, void* first, void* second);

// These functions handle the calls for the calling thread.
int KceHasPendingCalls();       // returns a value other than 0 if there are any
void KceProcessCalls(int wait); // if `wait` isn't 0, first sleeps until a call arrives or KceWakeThread() is called
void KceWakeThread();
// Handles calls until the event is signalled (result not 0) or the time is up (0).
int KceWaitForHandle(Event* handle, int milliseconds);

// `context` must be 1: in this process.
HRESULT KceCreateInstance(const CLSID& classId, IUnknown* outer, uint32_t context, const IID& interfaceId, void** out);

// For callers that load this library by name. They must set the first two fields; returns 0 if size or version don't
// match.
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
