// LZW as PDF and TIFF files have it: codes get longer one code earlier than they must.
#pragma once

#include <array>
#include <cstddef>

#include "graphic_filters/export/encoders/bit_writer.h"

class LzwEncoder : public Encoder {
public:
    // After so many bytes the table begins anew; 0: only when it is full.
    explicit LzwEncoder(size_t blockBytes = 0)
        : blockBytes(blockBytes) {}
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    void clear(PackedBytes& out);
    void putPrefix(PackedBytes& out);

    const size_t blockBytes;
    size_t taken = 0; // of the block
    bool isEmpty = true;
    int prefix = -1;                    // the code of what was read last; -1: nothing waits
    uint32_t next;                      // the code that the next string gets
    std::array<uint32_t, 8192> strings; // prefix, byte and code of each; 0: free
    BitWriter bits;
};
