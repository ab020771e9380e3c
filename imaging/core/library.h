// The library as a whole.
#pragma once

#pragma GCC visibility push(default)

extern "C" int KBLUseVFW(); // 1: large pictures are drawn in pieces, as on every screen here

#pragma GCC visibility pop
