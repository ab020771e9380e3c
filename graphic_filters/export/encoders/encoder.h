// Compresses or encodes the data of a stream, which comes in pieces of any size.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

using PackedBytes = std::vector<uint8_t>;

class Encoder {
public:
    virtual ~Encoder() = default;
    // Both append the bytes that are complete to `out`.
    virtual void add(std::span<const uint8_t> data, PackedBytes& out) = 0;
    virtual void end(PackedBytes& out) = 0;
};
