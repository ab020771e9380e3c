// Loops that are compiled three times: for every 64-bit processor, and for those with vector registers of 32 and of 64
// bytes. The version is chosen when the library is loaded. All versions give the same results.
#pragma once

#if !defined(__x86_64__) || defined(__SANITIZE_ADDRESS__) ||                                                           \
    defined(__SANITIZE_THREAD__) // the sanitizers can't handle functions that are chosen at load time
#define VECTOR_LOOP
#else
#define VECTOR_LOOP __attribute__((target_clones("arch=x86-64-v4", "avx2", "default")))
#endif

// In bytes, of the widest registers; loops take twice as long on arrays that aren't aligned to it.
constexpr int registerSize = 64;
