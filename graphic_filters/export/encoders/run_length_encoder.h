// Stores equal bytes as a count and the byte, as PDF and TIFF files (PackBits) do.
#pragma once

#include "graphic_filters/export/encoders/encoder.h"

// Runs have at most 128 bytes and end with `data`.
void packRuns(std::span<const uint8_t> data, PackedBytes& out);

class PackBitsEncoder : public Encoder {
public:
    void add(std::span<const uint8_t> data, PackedBytes& out) override { packRuns(data, out); }
    void end(PackedBytes&) override {}
};

class RunLengthEncoder : public PackBitsEncoder {
public:
    void end(PackedBytes& out) override { out.push_back(128); }
};
