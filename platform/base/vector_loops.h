// Loops that are compiled three times: for every 64-bit processor, and for those with registers of 32 and of 64 bytes,
// chosen when the library is loaded. All give the same results.
#pragma once

#if !defined(__x86_64__) || defined(__SANITIZE_ADDRESS__) ||                                                           \
    defined(__SANITIZE_THREAD__) // these can't watch the choice
#define VECTOR_LOOP
#else
#define VECTOR_LOOP __attribute__((target_clones("arch=x86-64-v4", "avx2", "default")))
#endif

constexpr int registerSize = 64; // of the widest; arrays that start between two of them take twice the time
