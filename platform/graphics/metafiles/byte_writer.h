// Writes little-endian numbers, at the end or at places that were reserved before.
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

// u8, u16, u32, add and fillTo append to `bytes`, while putU32 overwrites four bytes that must
// exist already, since it doesn't grow the vector. To fill in a number later, note size(), write a
// placeholder with u32 and call putU32 with the noted position.
class ByteWriter {
public:
    void u8(int value) { bytes.push_back(uint8_t(value)); }
    void u16(int value) {
        u8(value);
        u8(value >> 8);
    }
    void u32(uint32_t value) {
        const size_t at = bytes.size();
        bytes.resize(at + sizeof value);
        putU32(at, value);
    }
    void add(std::span<const uint8_t> more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
    void fillTo(size_t multiple) {
        while (bytes.size() % multiple)
            u8(0);
    }
    void putU32(size_t at, uint32_t value) { std::memcpy(bytes.data() + at, &value, sizeof value); }
    size_t size() const { return bytes.size(); }

    std::vector<uint8_t> bytes;
};
