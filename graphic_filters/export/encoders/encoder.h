// Packs the data of a stream, which come in pieces of any size.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

using PackedBytes = std::vector<uint8_t>;

class Encoder {
public:
    virtual ~Encoder() = default;
    // Both put what is ready behind the bytes that are there.
    virtual void add(std::span<const uint8_t> data, PackedBytes& out) = 0;
    virtual void end(PackedBytes& out) = 0;
};
