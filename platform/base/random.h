// The suite's own random numbers: 0 to 32767, in the same sequence on every machine, so that results can be repeated.
#pragma once

#include <cstdint>

class Random {
public:
    static constexpr int max = 32767;
    explicit Random(uint32_t seed = 1)
        : state(seed) {}
    void seed(uint32_t value) { state = value; }
    int next() {
        state = state * 214013u + 2531011u;
        return int(state >> 16 & 0x7FFF);
    }

private:
    uint32_t state;
};
