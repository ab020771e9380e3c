// Starting, stopping and pumping the browser core.
#pragma once

#include "browser_core/events.h"

#pragma GCC visibility push(default)
extern "C" {
// Counted. The first call makes the calling thread the owner; 0 = the loader could not be started.
int KpxInit();
void KpxDone();

// Looks after changed folders, then tells what is ready, for at most so many milliseconds (0: all there is). 1 = the
// time ran out, or a notice called it: there may be more.
int KpxCheckForEvents(int milliseconds);

// Major version in the high word, minor in the low one; 0 = unknown.
uint32_t KpxGetDllVersion(const char* path);
uint32_t KpxGetCOMCTL32Version();
}
#pragma GCC visibility pop
