// The compression of GIF pictures: codes of 3 to 12 bits in blocks of up to 255 bytes.
#pragma once

#include <functional>
#include <span>

#include "imaging/core/byte_stream.h"

// The blocks that make up the data of a picture or an extension.
class GifBlocks {
public:
    explicit GifBlocks(ByteStream& from)
        : from(from) {}

    int getByte() { // -1 at the end
        if (left == 0 && !nextBlock()) return -1;
        --left;
        return from.getByte();
    }
    std::vector<uint8_t> block(); // the next one or what is left of this; empty at the end
    void skip();                  // behind the end

private:
    bool nextBlock();
    ByteStream& from;
    int left = 0;
    bool ended = false;
};

// Files should have 2 to 8. Of larger ones every index still fits a byte.
constexpr int largestCodeSize = 11;
// The indices of the picture in their order, until the data ends or takes nothing more. False when the data is damaged.
bool unpackLzw(GifBlocks& from, int codeSize, const std::function<bool(std::span<const uint8_t>)>& take);

class LzwPacker {
public:
    LzwPacker(ByteStream& to, int codeSize); // 2 to 8: the bits of an index
    void put(std::span<const uint8_t> indices);
    void finish();

private:
    void output(int code);
    void flush();
    void reset();

    static constexpr int slots = 5021; // a prime above the number of codes
    struct Slot {
        int16_t code, prefix;
        uint8_t suffix;
    };
    ByteStream& to;
    const int codeSize;
    int width = 0, next = 0, prefix = -1;
    uint32_t bits = 0;
    int bitCount = 0;
    std::vector<Slot> table;
    std::vector<uint8_t> block;
};
