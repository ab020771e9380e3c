// Compresses photographs as baseline JPEG. The colours have half the horizontal resolution of the brightness.
#pragma once

#include <array>

#include "graphic_filters/export/encoders/encoder.h"

class JpegEncoder : public Encoder {
public:
    // quality: from 60 to 100 (best).
    JpegEncoder(int width, int height, int quality);
    // Takes rows of red, green and blue bytes.
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    static constexpr int side = 8; // of a block, in pixels
    using Block = std::array<int, side * side>;
    struct Component {
        int quantization;
        int lastMean = 0;
    };

    void putHeader(PackedBytes& out);
    void putRows(int count, PackedBytes& out);
    void putBlock(Block& block, Component& component, PackedBytes& out);
    void putBits(uint32_t bits, int count, PackedBytes& out);

    const int width, height;
    std::array<std::array<uint8_t, side * side>, 2> quantization; // for brightness and colours
    std::array<Component, 3> components{{{0}, {1}, {1}}};
    std::vector<uint8_t> waiting; // the pixels of an incomplete row of blocks
    bool hasHeader = false;
    uint64_t held = 0;
    int heldBits = 0;
};
