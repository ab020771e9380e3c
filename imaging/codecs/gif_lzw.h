// The compression of GIF pictures: codes of 3 to 12 bits in blocks of up to 255 bytes.
#pragma once

#include <functional>
#include <span>

#include "imaging/core/byte_stream.h"

// The sub-blocks that contain the data of a picture or an extension.
class GifBlocks {
public:
    explicit GifBlocks(ByteStream& from)
        : from(from) {}

    int getByte() { // -1 at the end
        if (left == 0 && !nextBlock()) return -1;
        --left;
        return from.getByte();
    }
    std::vector<uint8_t> block(); // the rest of the current sub-block, or the next one; empty at the end
    void skip();                  // moves the stream behind the last sub-block

private:
    bool nextBlock();
    ByteStream& from;
    int left = 0;
    bool ended = false;
};

// The format allows 2 to 8. Larger ones are accepted, since their indices are stored as bytes anyway.
constexpr int largestCodeSize = 11;
// Passes the indices of the picture to take(), until the data end or take() returns false. Returns false if the data
// are damaged.
bool unpackLzw(GifBlocks& from, int codeSize, const std::function<bool(std::span<const uint8_t>)>& take);

class LzwPacker {
public:
    LzwPacker(ByteStream& to, int codeSize); // codeSize: the bits of an index, 2 to 8
    void put(std::span<const uint8_t> indices);
    void finish();

private:
    void output(int code);
    void flush();
    void reset();

    static constexpr int slots = 5021; // a prime that is larger than the number of codes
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
