// Starts and stops the browser core, and delivers its results.
#pragma once

#include "browser_core/events.h"

#pragma GCC visibility push(default)
extern "C" {
// Calls are counted: each one needs a KpxDone(). The calling thread of the first one becomes the owner's thread.
// Returns 0 if the loader can't be started.
int KpxInit();
void KpxDone();

// Rescans changed folders and sends notifications, for at most this time (0: no limit). Returns 1 if the time ran out,
// or if it was called by a notification: it must be called again then.
int KpxCheckForEvents(int milliseconds);

// The major version is in the high word, the minor one in the low word. 0: unknown.
uint32_t KpxGetDllVersion(const char* path);
uint32_t KpxGetCOMCTL32Version();
}
#pragma GCC visibility pop
