// Packs codes of any length into bytes, beginning with the highest bit.
#pragma once

#include "graphic_filters/export/encoders/encoder.h"

class BitWriter {
public:
    void put(uint32_t bits, int count, PackedBytes& out) { // count: at most 32
        held = held << count | bits;
        for (free -= count; free <= 0; free += 8)
            out.push_back(uint8_t(held >> -free));
    }
    void fillByte(PackedBytes& out) { // pads the last byte with zeros
        if (free < 8) put(0, free, out);
    }

private:
    uint64_t held = 0;
    int free = 8; // in the next byte
};
