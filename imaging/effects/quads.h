// The channels of a pixel as one vector.
#pragma once

#include <cstdint>
#include <cstring>

// Four numbers at once; a pixel of three channels leaves the last one unused.
using Quad = float __attribute__((vector_size(16)));

inline Quad load(const float* from) {
    Quad value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

// Reads 4 bytes.
inline Quad load(const uint8_t* from) {
    using Bytes = uint8_t __attribute__((vector_size(4)));
    Bytes bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return __builtin_convertvector(bytes, Quad);
}

// The nearest byte, within the limits.
inline uint8_t toByte(float value) { return uint8_t(value < 0 ? 0 : value > 255 ? 255 : int(value + 0.5f)); }
