// Equal bytes become a count and the byte. PDF and TIFF files (PackBits) code them alike.
#pragma once

#include "graphic_filters/export/encoders/encoder.h"

// Runs are at most 128 bytes long, and don't go on in the next call.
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
