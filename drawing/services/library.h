// Starting and stopping the drawing library. Hosts hold an object of CLSID_VnxLibraryLifetime instead of calling this.
#pragma once

#include "platform/base/thread.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)
extern "C" {
enum KmfInitFlags : uint32_t { KmfScreenDC = 1, KmfFlushClipboard = 2 };

// On the host's main thread. 0 = started, 1 = it was already; a failure stays the answer until KmfDone. Each call wants
// its KmfDone, failed ones too.
HRESULT KmfInit(uint32_t flags, intptr_t reserved, int32_t* error);
HRESULT KmfDone(uint32_t flags); // 1 while others still use the library

// Every other thread brackets its use of the library with these.
HRESULT KmfThreadInit(uint32_t flags);
HRESULT KmfThreadDone(uint32_t flags); // 1 = the thread was not initialised
// Or with these, to work with documents: not 0 = it may, and the value belongs to the second call.
int KmfImpersonateMainThread();
int KmfRevertImpersonation(int token);

// The platform that is asked for: a class in bits 16 to 19 and a level below.
int KmfVerifyVersion(uint32_t requirement);
int KmfVerifyVersionEqual(uint32_t requirement);
}
#pragma GCC visibility pop

bool isLibraryThread(); // the thread that started the library
