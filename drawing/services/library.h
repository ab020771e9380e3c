// Starts and stops the drawing library. Hosts create an object of CLSID_VnxLibraryLifetime instead of calling these
// functions.
#pragma once

#include "platform/base/thread.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)
extern "C" {
enum KmfInitFlags : uint32_t { KmfScreenDC = 1, KmfFlushClipboard = 2 };

// To be called on the host's main thread. S_FALSE: it was started already. A failure is returned by all calls until
// KmfDone(). Each call needs a KmfDone(), even if it failed.
HRESULT KmfInit(uint32_t flags, intptr_t reserved, int32_t* error);
HRESULT KmfDone(uint32_t flags); // S_FALSE: the library is still in use

// Other threads must enclose their use of the library in these two.
HRESULT KmfThreadInit(uint32_t flags);
HRESULT KmfThreadDone(uint32_t flags); // S_FALSE: the thread wasn't initialised
// Or in these two, to work with documents. If the first one doesn't return 0, pass its result to the second one.
int KmfImpersonateMainThread();
int KmfRevertImpersonation(int token);

// Returns whether the platform meets the requirement: a family in bits 16 to 19, and a level in the lower bits.
int KmfVerifyVersion(uint32_t requirement);
int KmfVerifyVersionEqual(uint32_t requirement);
}
#pragma GCC visibility pop

bool isLibraryThread(); // whether this is the thread that started the library
