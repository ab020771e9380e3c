// Functions about the library itself.
#pragma once

#pragma GCC visibility push(default)

extern "C" int KBLUseVFW(); // returns 1: large pictures are drawn in pieces

#pragma GCC visibility pop
