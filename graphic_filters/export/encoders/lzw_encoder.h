// LZW as in PDF and TIFF files: the code length grows one code earlier than necessary.
#pragma once

#include <array>
#include <cstddef>

#include "graphic_filters/export/encoders/bit_writer.h"

class LzwEncoder : public Encoder {
public:
    // The table is cleared after this number of bytes; 0: only when it is full.
    explicit LzwEncoder(size_t blockBytes = 0)
        : blockBytes(blockBytes) {}
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    void clear(PackedBytes& out);
    void putPrefix(PackedBytes& out);

    const size_t blockBytes;
    size_t taken = 0; // bytes of the current block
    bool isEmpty = true;
    int prefix = -1;                    // the code of the string read last; -1: none
    uint32_t next;                      // the code of the next new string
    std::array<uint32_t, 8192> strings; // a hash table: prefix, byte and code of each string; 0: free
    BitWriter bits;
};
