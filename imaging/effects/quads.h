// Vector arithmetic with the channels of a pixel.
#pragma once

#include <cstdint>
#include <cstring>

// Four floats; pixels with three channels leave the last one unused.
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

// Rounds to a byte and limits the value to 0 to 255.
inline uint8_t toByte(float value) { return uint8_t(value < 0 ? 0 : value > 255 ? 255 : int(value + 0.5f)); }
