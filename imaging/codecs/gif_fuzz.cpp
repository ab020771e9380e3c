/*
 * Hands each input of libFuzzer to fuzzReader and returns its result.
 */
#include "imaging/core/fuzz_reader.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) { return fuzzReader(20, {data, size}); }
